import { onScopeDispose, shallowRef } from 'vue'
import { getTrade } from '@/api/members'
import { answerTo } from '@/core/base/backend/answer'
import { emit } from '@/core/base/events'
import { setErrorAliLog } from '@/core/base/log'
import { sentList } from '@/payments/sentList'
import type { Sent } from '@/payments/sentNotes'
import { WAIT } from '@/payments/trade'
import type { AskTrade } from '@/payments/tradeQuestions'
import { announceAmount } from '@/payments/voice'
import { noteBalancesChanged, tellBalancesChanged } from '@/widgets/members/refreshBalance'

/** A recharge that was sent, as it stood then. */
export interface SentRecharge extends Sent {
  clientName?: string
  cellphone?: string | null
  /** Amounts for the popup that says the recharge is done. */
  beforeAmount: string
  rechargeAmount: string
  giftAmount: string
  balance: string
  isOnline: boolean
  receiptSn?: string
}

/** The recharge popup of a screen. */
export interface OpenRecharge {
  isOnShow(recordId: string): boolean
  done(sent: SentRecharge): void
}
const popups = new Set<OpenRecharge>()
export function openRecharge(popup: OpenRecharge) {
  popups.add(popup)
  onScopeDispose(() => void popups.delete(popup))
}
/** Done after their popup was closed: they are told one after the other, over whatever page is open. */
export const lateRecharges = shallowRef<SentRecharge[]>([])

export const askTrade: AskTrade = async (tradeSn, extra) => {
  const reply = await answerTo(getTrade({ tradeSn }, extra))
  if (!reply) return undefined
  if (reply.statusCode !== 1) return { statusCode: 1, object: { errorMsg: '获取交易状态失败' } }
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

export const sentRecharges = sentList<SentRecharge>('recharge', {
  words: () => ({
    act: '充值',
    it: '这笔充值',
    end: '入账',
    place: '会员的“充值消费”',
    same: '这位会员可能已经充值'
  }),
  nameOf: ({ clientName = '' }) => `${clientName}充值`,
  askTrade,
  patience: WAIT * 1000,
  unanswered: tellBalancesChanged,
  paid(sent) {
    announce(sent)
    noteBalancesChanged()
    const popup = [...popups].find(({ isOnShow }) => isOnShow(sent.recordId))
    if (popup) return popup.done(sent)
    lateRecharges.value = [...lateRecharges.value, sent]
    emit('balancesChanged')
  }
})
