import { onScopeDispose, shallowRef } from 'vue'
import { getTrade } from '@/api/members'
import type { Id } from '@/api/replies'
import { answerTo } from '@/core/base/answer'
import { emit } from '@/core/base/events'
import { setErrorAliLog } from '@/core/base/log'
import { perUser } from '@/core/base/storage'
import { currentUserId } from '@/core/store/userSettings'
import { newRecordId } from '@/core/base/recordId'
import { momentOf, sentList } from '@/payments/sentList'
import type { Sent } from '@/payments/sentNotes'
import { type TradeAnswer, WAIT } from '@/payments/trade'
import { announceAmount } from '@/payments/voice'
import { noteBalancesChanged } from '@/widgets/members/refreshBalance'

/** A recharge that was sent, as it stood then. */
export interface SentRecharge extends Sent {
  clientName?: string
  cellphone?: string | null
  /** For the popup that says it is done. */
  beforeAmount: string
  rechargeAmount: string
  giftAmount: string
  balance: string
  isOnline: boolean
  receiptSn?: string
}

/** The recharge popup of a screen. */
export interface OpenRecharge {
  isOnShow(record: string): boolean
  done(sent: SentRecharge): void
}
const popups = new Set<OpenRecharge>()
export function openRecharge(popup: OpenRecharge) {
  popups.add(popup)
  onScopeDispose(() => void popups.delete(popup))
}
/** Done after their popup was left: they are told one after the other, over whatever page is open. */
export const lateRecharges = shallowRef<SentRecharge[]>([])

export async function askTrade(tradeSn: string): Promise<TradeAnswer> {
  const reply = await answerTo(getTrade({ tradeSn }))
  if (!reply) return undefined
  if (Number(reply.statusCode) !== 1) return { statusCode: 1, object: { errorMsg: '获取交易状态失败' } }
  return { ...reply, object: reply.object?.salePayTradeVO }
}

function announce({ rechargeAmount, receiptSn, isOnline: isByPhone }: SentRecharge) {
  const note = (place: number, more?: object) => setErrorAliLog(`audioStart-${place}`, { receiptSn, ...more })
  note(13)
  if (!isByPhone) return note(18)
  note(14)
  note(15)
  announceAmount(rechargeAmount, {
    failed: (errorMsg) => note(16, { errorMsg }),
    silent: (why) => note(17, why)
  })
}

type OlderRecharge = Omit<SentRecharge, keyof Sent> & Pick<SentRecharge, 'time' | 'tradeSn'> & { clientId: Id }
const older = perUser<OlderRecharge[]>('sentRecharges')

export const sentRecharges = sentList<SentRecharge>('recharge', {
  word: '充值',
  nameOf: ({ clientName = '' }) => `${clientName}充值`,
  askTrade,
  paid(sent) {
    announce(sent)
    noteBalancesChanged()
    const popup = [...popups].find(({ isOnShow }) => isOnShow(sent.record))
    if (popup) return popup.done(sent)
    lateRecharges.value = [...lateRecharges.value, sent]
    emit('balancesChanged')
  },
  question(sent, end) {
    // Whoever hasn't confirmed in that time won't.
    if (end === 'waiting' && Date.now() - sent.time > WAIT * 1000) return undefined
    const buttons = { confirmButtonText: '重新充值', cancelButtonText: '先去核对' }
    const moment = momentOf(sent)
    return sent.tradeSn
      ? {
          title: '顾客可能仍在付款',
          message: `${moment}尚未得到结果，请先与顾客确认是否已付款。确定重新充值吗？`,
          ...buttons
        }
      : {
          title: '上次充值没有收到结果',
          message: `${moment}没有收到结果${sent.words ? `（${sent.words}）` : ''}，可能已经入账。请先在会员的“充值消费”中核对，确定没有入账再继续，以免重复充值。`,
          ...buttons
        }
  },
  other: (_sent, receipt) => ({
    title: '上一次充值已经成功',
    message: `${receipt}已经入账。当前这一笔还没有充值，是否继续？`,
    confirmButtonText: '继续充值',
    cancelButtonText: '取消'
  }),
  takeOver() {
    const held = older.take(currentUserId())
    const recharges = Array.isArray(held) ? held : []
    return recharges.map(({ clientId, ...sent }) => ({
      ...sent,
      record: newRecordId(),
      about: [String(clientId)],
      amount: sent.rechargeAmount
    }))
  }
})
