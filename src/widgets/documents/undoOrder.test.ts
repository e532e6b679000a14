import { beforeEach, expect, test, vi } from 'vitest'
import * as api from '@/api/documents'
import { on } from '@/core/base/events'
import { confirmed, showAlert, showFail, showMask, showSuccess } from '@/core/base/messages'
import { undoOrder, type RevokeOptions } from './undoOrder'

vi.mock('@/core/base/messages')
vi.mock('@/core/base/log')
vi.mock('@/api/documents')

const precursor = { couponCodeList: ['FQ1'], receiptSn: ' FX1 ', consumeBackBalanceStatus: 1, clientId: 7 }
const all: RevokeOptions = { voidCouponGift: true, recoverCashback: true, precursor }
const yes = { statusCode: 1 }
const reload = vi.fn(async () => {})
const closeMask = vi.fn()
const undo = (options: RevokeOptions) => undoOrder(api.destroyWholesaleOrder, 'PF1', options, reload)

beforeEach(() => {
  vi.clearAllMocks()
  vi.mocked(showMask).mockReturnValue(closeMask)
  vi.mocked(api.cancelCouponUser).mockResolvedValue(yes)
  vi.mocked(api.getDestroyReceiptableData).mockResolvedValue({ ...yes, object: { version: 3 } })
  vi.mocked(api.deleteReceipt).mockResolvedValue(yes)
  vi.mocked(api.destroyWholesaleOrder).mockResolvedValue(yes)
})

test('only what was ticked is taken back, and before the document itself', async () => {
  expect(await undo({ refundPlatformCoupon: true, precursor })).toBe(true)
  expect(api.cancelCouponUser).not.toHaveBeenCalled()
  expect(api.getDestroyReceiptableData).not.toHaveBeenCalled()
  expect(api.destroyWholesaleOrder).toHaveBeenCalledWith({ ordersSn: 'PF1' }, { refundPlatformCoupon: true })

  expect(await undo(all)).toBe(true)
  expect(api.cancelCouponUser).toHaveBeenCalledWith({ couponCodeList: ['FQ1'] })
  expect(api.deleteReceipt).toHaveBeenCalledWith({ businessSn: 'FX1', version: 3 })
  // Its cashback was taken back before.
  expect(await undo({ ...all, precursor: { ...precursor, consumeBackBalanceStatus: 0 } })).toBe(true)
  expect(api.deleteReceipt).toHaveBeenCalledOnce()
  expect(showSuccess).toHaveBeenCalledTimes(3)
  expect(reload).not.toHaveBeenCalled()
})

test('what can’t be undone stays on show as it is now, and what was taken back already is named', async () => {
  vi.mocked(api.destroyWholesaleOrder).mockResolvedValueOnce({ statusCode: 0, content: '已有退货。' })
  const asksForBalance = vi.fn()
  const stopListening = on('balancesChanged', asksForBalance)
  expect(await undo(all)).toBe(false)
  stopListening()
  // The cashback is gone from it.
  expect(asksForBalance).toHaveBeenCalledOnce()
  expect(reload).toHaveBeenCalledTimes(1)
  expect(showAlert).toHaveBeenLastCalledWith('已有退货。 本单据发放的消费返利已撤销成功，请注意。')

  vi.mocked(api.deleteReceipt).mockResolvedValueOnce({ statusCode: 0 })
  expect(await undo(all)).toBe(false)
  expect(showFail).toHaveBeenCalledExactlyOnceWith('收回返现失败')
  expect(showAlert).toHaveBeenLastCalledWith('单据未撤销，但本单赠送的优惠券已作废，请注意。')
  expect(api.destroyWholesaleOrder).toHaveBeenCalledTimes(1)
  expect(reload).toHaveBeenCalledTimes(2)

  // Without an answer it may be undone.
  vi.mocked(api.destroyWholesaleOrder).mockRejectedValueOnce(new Error('no network'))
  expect(await undo({ precursor })).toBe(false)
  expect(reload).toHaveBeenCalledTimes(3)
  expect(showAlert).toHaveBeenLastCalledWith(expect.stringContaining('单据可能已经撤销'))
})

test('coupons and cashback that may be gone are named, and the document stays', async () => {
  vi.mocked(api.cancelCouponUser).mockRejectedValue(new Error('no network'))
  expect(await undo(all)).toBe(false)
  expect(showAlert).toHaveBeenLastCalledWith(expect.stringMatching(/本单返现已收回.*赠送的优惠券可能已作废/))
  vi.mocked(api.deleteReceipt).mockResolvedValue({ statusCode: 500 })
  expect(await undo(all)).toBe(false)
  expect(showAlert).toHaveBeenLastCalledWith(expect.stringContaining('赠送的优惠券可能已作废，返现可能已收回'))
  expect(api.destroyWholesaleOrder).not.toHaveBeenCalled()
})

test('spent cashback is only taken back after a yes, which no mask covers; a second undo doesn’t begin meanwhile', async () => {
  vi.mocked(api.getDestroyReceiptableData).mockResolvedValue({ statusCode: 8010, content: '已使用' })
  vi.mocked(confirmed).mockImplementationOnce(async () => {
    expect(closeMask).toHaveBeenCalledTimes(1)
    expect(await undo(all)).toBe(false)
    return false
  })
  expect(await undo({ recoverCashback: true, precursor })).toBe(false)
  expect(api.deleteReceipt).not.toHaveBeenCalled()
  expect(api.cancelCouponUser).not.toHaveBeenCalled()
  expect(showAlert).not.toHaveBeenCalled()

  vi.mocked(confirmed).mockResolvedValueOnce(true)
  expect(await undo({ recoverCashback: true, precursor })).toBe(true)
})
