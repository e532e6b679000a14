import { expect, test, vi } from 'vitest'
import { showAlert, showFail, showSuccess } from '@/core/base/messages'
import { revokeOrder } from './revokeOrder'
import { fromRows, usePagedList } from './usePagedList'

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

test('a refused page says why, and can be asked for again', async () => {
  const reply = { page: 1, total: 1, records: 1, rows: ['LS1'] }
  const ask = vi.fn(async () => reply).mockResolvedValueOnce({ statusCode: 0, content: '没有权限' } as never)
  const { getList, tableOption } = usePagedList(() => ask().then(fromRows))
  await getList()
  expect(showFail).toHaveBeenCalledExactlyOnceWith('没有权限')
  expect(tableOption).toMatchObject({ list: [], fail: true })
  await getList()
  expect(tableOption).toMatchObject({ list: ['LS1'], fail: false })
})
