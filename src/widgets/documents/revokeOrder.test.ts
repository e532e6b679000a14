import { expect, test, vi } from 'vitest'
import { showAlert, showSuccess } from '@/core/base/messages'
import { revokeOrder } from './revokeOrder'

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
