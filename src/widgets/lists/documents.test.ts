import { expect, test, vi } from 'vitest'
import { showAlert, showFail, showSuccess, showText } from '@/core/base/messages'
import { revokeOrder } from './revokeOrder'
import { useOrderPagedList } from './useOrderPagedList'

vi.mock('@/core/base/messages')

test('an undone document is reported before the screen goes on; a refusal stops there', async () => {
  const undone = vi.fn()
  await revokeOrder(async () => ({ statusCode: 0, content: '' }), { orderNo: '1' }, undone)
  expect(showAlert).toHaveBeenCalledWith('单据撤销失败!')
  await revokeOrder(() => Promise.reject(new Error('no network')), { orderNo: '1' }, undone)
  expect(undone).not.toHaveBeenCalled()
  await revokeOrder(async () => ({ statusCode: 1 }), { orderNo: '1' }, undone)
  expect(showSuccess).toHaveBeenCalledWith('单据撤销成功')
  expect(undone).toHaveBeenCalledTimes(1)
})

test('filters are read anew for each load, and a merchant order number that finds nothing is worth a word', async () => {
  const filters: { sidx: string; sord: string; transactionSn?: string } = { sidx: 'businessTime', sord: 'desc' }
  const ask = vi.fn(async (_query: object, _body: object) => ({ page: 1, total: 0, records: 0, rows: [] }))
  const { restartList } = useOrderPagedList(ask, { sidx: 'quantity' }, filters)
  await restartList()
  expect(showText).not.toHaveBeenCalled()
  filters.transactionSn = '42'
  await restartList()
  expect(ask).toHaveBeenLastCalledWith({ page: 1, sidx: 'quantity', sord: 'desc' }, filters)
  expect(showText).toHaveBeenCalledExactlyOnceWith('没有此商家订单号的数据。')
})

test('a refused page says why, and can be asked for again', async () => {
  const reply = { page: 1, total: 1, records: 1, rows: ['LS1'] }
  const ask = vi.fn(async () => reply).mockResolvedValueOnce({ statusCode: 0, content: '没有权限' } as never)
  const { getList, tableOption } = useOrderPagedList(ask)
  await getList()
  expect(showFail).toHaveBeenCalledExactlyOnceWith('没有权限')
  expect(tableOption).toMatchObject({ list: [], fail: true })
  await getList()
  expect(tableOption).toMatchObject({ list: ['LS1'], fail: false })
})
