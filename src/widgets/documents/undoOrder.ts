import {
  cancelCouponUser,
  deleteReceipt,
  getDestroyReceiptableData,
  type destroyRejectWholesaleOrder,
  type destroyWholesaleOrder
} from '@/api/documents'
import type { Id, ServerReply } from '@/api/replies'
import { outcomeOf } from '@/core/base/backend/answer'
import { setErrorAliLog } from '@/core/base/log'
import { confirmed, showAlert, showFail, showMask, showSuccess } from '@/core/base/messages'
import { messageOf } from '@/core/base/text'
import { noteBack } from '@/devices/rfid/soldTags'
import { tellBalancesChanged } from '../members/refreshBalance'
import { undoLostText } from './revokeOrder'

/** What the user wants undone along with a sale or a return. */
export interface UndoChoices {
  /** The vouchers that paid for it are given back. */
  refundPlatformCoupon?: true
  /** Coupons that it earned lose their value. */
  voidCouponGift?: true
  /** Cashback that it earned is taken back. */
  recoverCashback?: true
}

export interface RevokeOptions extends UndoChoices {
  /** What that takes. */
  precursor: {
    couponCodeList: string[]
    receiptSn: string
    consumeBackBalanceStatus: number | null
    clientId: Id
  }
}

type Ask = (message: string) => Promise<boolean>

/** A step without an answer: it may have been done all the same. */
class StepUnanswered extends Error {}
async function replyTo<Reply extends ServerReply>(request: Promise<Reply>) {
  const { reply, words } = await outcomeOf(request)
  if (!reply) throw new StepUnanswered(words)
  return reply
}

/**
 * Whether the backend has done it; nothing when nobody knows. A refusal is told; a request that failed has told the
 * user, and goes into the log.
 */
async function step(name: string, facts: object, failure: string, work: () => Promise<boolean>) {
  try {
    return await work()
  } catch (error) {
    setErrorAliLog(`saleOrderDestroyPrecursors-${name}`, { error: messageOf(error) || failure, ...facts })
    return error instanceof StepUnanswered ? undefined : false
  }
}
function isDone({ statusCode, content }: ServerReply, failure: string) {
  if (statusCode !== 1) showFail(content || failure)
  return statusCode === 1
}

const voidCoupons = (couponCodeList: string[]) => {
  const failure = '作废赠送优惠券失败'
  return step('cancelCouponUser', { couponCodeList }, failure, async () =>
    isDone(await replyTo(cancelCouponUser({ couponCodeList })), failure)
  )
}

const takeBackCashback = (businessSn: string, oppositeSideId: Id, ask: Ask) =>
  step('recoverCashback', { businessSn }, '收回返现失败', async () => {
    const reply = await getDestroyReceiptableData({ businessSn, oppositeSideId })
    // Some of it has been paid back to the customer already.
    const isRefunded = reply.statusCode === 8010
    if (isRefunded && !(await ask(reply.content || '存在关联退款明细，是否继续撤销收款？'))) return false
    if (!isRefunded && !isDone(reply, '获取收款数据失败')) return false
    const withdrawal = await replyTo(deleteReceipt({ ...reply.object, businessSn }))
    return isDone(withdrawal, isRefunded ? '撤销关联收款失败' : '收回返现失败')
  })

/** Takes back what a document has earned, as far as that is wanted, before the document itself is undone. */
export async function saleOrderDestroyPrecursors(
  { voidCouponGift, recoverCashback, precursor }: RevokeOptions,
  ask: Ask
) {
  const codes = precursor.couponCodeList.filter(Boolean)
  const receiptSn = precursor.receiptSn.trim()
  const hasCoupons = Boolean(voidCouponGift && codes.length)
  const hasCashback = Boolean(recoverCashback && precursor.consumeBackBalanceStatus === 1 && receiptSn)
  const [coupons, cashback] = await Promise.all([
    hasCoupons && voidCoupons(codes),
    hasCashback && takeBackCashback(receiptSn, precursor.clientId, ask)
  ])
  const which = (isCoupons: unknown, isCashback: unknown) =>
    [isCoupons && '赠送的优惠券已作废', isCashback && '返现已收回'].filter(Boolean).join('，')
  return {
    ok: coupons === hasCoupons && cashback === hasCashback,
    consumeRebatePrecursorSucceeded: Boolean(coupons || cashback),
    takenBack: which(coupons, cashback),
    perhaps: which(coupons === undefined, cashback === undefined).replaceAll('已', '可能已')
  }
}

/** Nothing where a refusal has said all there is to say. */
function stoppedText({ takenBack, perhaps }: { takenBack: string; perhaps: string }) {
  if (!takenBack && !perhaps) return ''
  const done = takenBack ? `单据未撤销，但本单${takenBack}，请注意。` : '单据未撤销。'
  return perhaps ? `${done}没有收到结果，${perhaps}。请先核对，再决定是否重新撤销。` : done
}

export const buildRevokeFailMessage = (content = '', precursorSucceeded = false) =>
  `${content || '单据撤销失败!'}${precursorSucceeded ? ' 本单据发放的消费返利已撤销成功，请注意。' : ''}`

let isRunning = false

/**
 * Undoes a sale or a return, and says what became of it; true once it is undone. After any other end, `reload` brings
 * what is on show up to date: some of it may have been undone.
 */
export async function undoOrder(
  destroy: typeof destroyWholesaleOrder | typeof destroyRejectWholesaleOrder,
  ordersSn: string,
  options: RevokeOptions,
  reload: () => Promise<unknown>
) {
  if (isRunning) return false
  isRunning = true
  let liftMask = showMask('处理中...')
  const ask: Ask = async (message) => {
    liftMask()
    const agreed = await confirmed({ title: '提示', message, confirmButtonText: '继续' })
    liftMask = showMask('处理中...')
    return agreed
  }
  let message = ''
  try {
    const { ok, consumeRebatePrecursorSucceeded, ...ends } = await saleOrderDestroyPrecursors(options, ask)
    if (ok) {
      const { refundPlatformCoupon } = options
      const undo = destroy({ ordersSn }, refundPlatformCoupon ? { refundPlatformCoupon } : {})
      const { reply, words } = await outcomeOf(undo)
      if (reply?.statusCode === 1) {
        noteBack([ordersSn])
        showSuccess('单据撤销成功')
        return true
      }
      message = buildRevokeFailMessage(reply ? reply.content : undoLostText(words), consumeRebatePrecursorSucceeded)
    } else message = stoppedText(ends)
    await reload().catch(() => {})
  } finally {
    isRunning = false
    liftMask()
    // What was paid by a balance is back there, or may be; cashback is taken from it even where the document stays.
    tellBalancesChanged()
  }
  if (message) showAlert(message)
  return false
}
