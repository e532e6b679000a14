import { debounce } from 'es-toolkit'
import { nextTick, onScopeDispose, ref, shallowRef } from 'vue'
import { getTrade, type RechargeRequest, saveFastReceipt } from '@/api/members'
import type { Id } from '@/api/replies'
import { answerTo } from '@/core/base/answer'
import { SETTLEMENT_METHOD } from '@/core/base/constants'
import { setErrorAliLog } from '@/core/base/log'
import { confirmed, showAlert, showFail, showSuccess, whileBusy } from '@/core/base/messages'
import { moneyText, sum } from '@/core/base/money'
import type { ServerReply } from '@/core/base/reply'
import { dayjs } from '@/core/base/time'
import type { PayAmountLine } from '@/core/trade/payments'
import { type PhoneReply, usePhonePayment } from '@/sale/payment/phonePayment'
import { sentStore } from '@/sale/payment/sentStore'
import { readTrade } from '@/sale/payment/trade'
import { announceAmount } from '@/sale/payment/voice'
import { noteBalancesChanged } from './refreshBalance'
import type { RechargedMember, RechargeForm } from './useRechargeForm'

/** A recharge that was sent, as it stood then. */
export interface SentRecharge {
  time: number
  clientId: Id
  clientName?: string
  cellphone?: string | null
  /** For the popup that says it is done. */
  beforeAmount: string
  rechargeAmount: string
  giftAmount: string
  balance: string
  isOnline: boolean
  /** Of a customer who confirms on the phone: the trade can be asked about. */
  tradeSn?: string
  receiptSn?: string
}
const sentRecharges = sentStore<SentRecharge>('sentRecharges', ({ clientId }) => clientId)

const REPLY_LOST = '没有收到充值结果，这笔充值可能已经入账。请先在会员的“充值消费”中核对，再决定是否重新充值。'
const PHONE_REFUSED = '顾客付款失败，请重新扫描顾客的付款码。'
/** As long as a trade is waited for, in ms. */
const WAIT = 60_000

const isOnline = (line?: PayAmountLine) => line?.payType === SETTLEMENT_METHOD.ONLINE_PAY

async function askTrade(tradeSn: string) {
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

/** From 充值 to the new balance: a payment like that of a sale. A recharge is booked once, and ends once. */
export function useRechargePayment({
  form,
  client,
  isOpen,
  close,
  recharged
}: {
  form: RechargeForm
  client: () => RechargedMember
  isOpen: () => boolean
  close: () => void
  recharged: (balance: string) => void
}) {
  const phone = usePhonePayment()
  const confirmPopupVisible = ref(false)
  const submitting = ref(false)
  const successPopupVisible = ref(false)
  /** For the popup that offers its ticket. */
  const done = shallowRef<SentRecharge>()
  /** The recharge that the popup is open for. */
  let opening = {}
  const ended = new Set<number>()
  /** The screen around is closed: a payment that still runs can only send word. */
  let isGone = false
  onScopeDispose(() => void (isGone = true))

  function request(authCode = ''): RechargeRequest {
    const { rechargeAmount, promotionalAmount, paymentList, ...chosen } = form.rechargeForm
    return {
      accountId: paymentList[0]!.id,
      accountItem: 6,
      clientId: client().id ?? '',
      amount: rechargeAmount,
      [form.enableGiftAmountRecord.value ? 'giftAmount' : 'discountAmount']: promotionalAmount,
      remark: '',
      payReqParam: { authCode, payType: authCode ? '' : 'cash', channel: '', mchNo: null },
      recharge: true,
      rechargeId: chosen.selectActivity,
      giftScoreEnable: chosen.giftPoint,
      giftCouponEnable: chosen.giftCoupon,
      businessUserId: chosen.businessUserId
    }
  }

  /** Fixes what is being paid, before anything is sent. */
  function begin(): SentRecharge {
    const { id: clientId = '', clientName, cellphone, balance } = client()
    const { rechargeAmount, promotionalAmount } = form.rechargeForm
    const sent = {
      time: Date.now(),
      clientId,
      clientName,
      cellphone,
      beforeAmount: moneyText(balance),
      rechargeAmount: moneyText(rechargeAmount),
      giftAmount: moneyText(promotionalAmount),
      balance: moneyText(sum([balance, rechargeAmount, promotionalAmount])),
      isOnline: isOnline(form.payLines.payAmountList.value[0])
    }
    sentRecharges.note(sent)
    return sent
  }

  /** The money is there. A recharge begun since stays as it is. */
  function completeRecharge(sent: SentRecharge, isOnShow: boolean) {
    if (ended.has(sent.time)) return
    ended.add(sent.time)
    sentRecharges.forget(sent)
    announce(sent)
    noteBalancesChanged()
    if (!isGone && (isOnShow || !isOpen())) {
      close()
      phone.close()
      confirmPopupVisible.value = false
      done.value = sent
      successPopupVisible.value = true
      form.resetRechargeForm()
    } else showSuccess(`${sent.clientName ?? ''}充值成功：￥${sent.rechargeAmount}`, 3500)
    recharged(sent.balance)
  }

  /** False when this member's last recharge has gone through after all, or may have and the cashier wants to look first. */
  async function mayRecharge() {
    for (const sent of sentRecharges.of(client().id ?? '')) {
      const { tradeSn, rechargeAmount } = sent
      const what = `${dayjs(sent.time).format('HH:mm')} 充值￥${rechargeAmount}`
      const end = tradeSn ? readTrade(await whileBusy('请稍等...', () => askTrade(tradeSn))) : undefined
      if (end?.kind === 'paid') {
        completeRecharge(sent, true)
        showAlert(`上一次充值￥${rechargeAmount}已成功，无需重复充值。`)
        return false
      }
      const question = tradeSn
        ? { title: '顾客可能仍在付款', message: `${what}尚未得到结果，请先与顾客确认是否已付款。确定重新充值吗？` }
        : {
            title: '上次充值没有收到结果',
            message: `${what}没有收到结果，可能已经入账。请先在会员的“充值消费”中核对，确定没有入账再继续，以免重复充值。`
          }
      const isOver = tradeSn && (end || Date.now() - sent.time > WAIT)
      const buttons = { confirmButtonText: '重新充值', cancelButtonText: '先去核对' }
      if (!isOver && !(await confirmed({ ...question, ...buttons }))) return false
      sentRecharges.forget(sent)
    }
    return true
  }

  const refuse = (sent: SentRecharge, { content }: ServerReply) => {
    sentRecharges.forget(sent)
    showFail(content || '充值失败')
  }

  async function book() {
    const own = opening
    const fields = request()
    const sent = begin()
    const reply = await answerTo(saveFastReceipt(fields))
    if (!reply) {
      confirmPopupVisible.value = false
      return showAlert(REPLY_LOST)
    }
    if (Number(reply.statusCode) !== 1) return refuse(sent, reply)
    const { receiptSn = '', state } = reply.object?.fastReceiptVO ?? {}
    sent.receiptSn = receiptSn
    if (Number(state) === 2) return completeRecharge(sent, own === opening)
    sentRecharges.forget(sent)
    confirmPopupVisible.value = false
    close()
    showAlert(`充值单${receiptSn}已保存，但还没有完成入账。请在会员的“充值消费”中查看，不要重复充值。`)
  }

  async function sendWithCode(sent: SentRecharge, fields: RechargeRequest): Promise<PhoneReply> {
    const reply = await answerTo(saveFastReceipt(fields))
    if (!reply) return { kind: 'unknown', message: REPLY_LOST }
    if (Number(reply.statusCode) !== 1) {
      refuse(sent, reply)
      return { kind: 'refused', message: reply.content || '充值失败', isTold: true }
    }
    const { fastReceiptVO, salePayTradeVO: trade } = reply.object ?? {}
    sent.receiptSn = fastReceiptVO?.receiptSn ?? ''
    sent.tradeSn = trade?.tradeSn
    if (trade?.tradeStatus === 'success') return { kind: 'paid' }
    if (trade?.tradeStatus === 'wait' && trade.tradeSn) {
      sentRecharges.note(sent)
      return { kind: 'waiting', tradeSn: trade.tradeSn }
    }
    sentRecharges.forget(sent)
    return { kind: 'refused', message: trade?.errorMsg || PHONE_REFUSED }
  }

  /** One step at a time. */
  async function alone(work: () => Promise<unknown>) {
    if (submitting.value || phone.paying.value) return
    submitting.value = true
    try {
      await work()
    } finally {
      submitting.value = false
    }
  }

  return {
    phone: {
      ...phone,
      /** Whoever closes the popup while the customer pays is still told how that ends. */
      close: () => (phone.paying.value ? void (phone.scanPayPopupVisible.value = false) : phone.close())
    },
    confirmPopupVisible,
    submitting,
    successPopupVisible,
    done,
    /** 充值 */
    submitRecharge: debounce(async () => {
      if (submitting.value || phone.paying.value || !isOpen()) return
      const reason = form.whatIsWrong()
      if (reason) return showFail(reason)
      // Where the cashier doesn't want to be asked, it agrees as often as it opens.
      confirmPopupVisible.value = false
      await nextTick()
      confirmPopupVisible.value = true
    }, 100),
    /** The money is there, or will come by phone. */
    confirmSubmitRecharge: debounce(() => {
      const [line] = form.payLines.payAmountList.value
      if (!line || !isOpen() || !confirmPopupVisible.value) return
      if (!isOnline(line)) return void alone(async () => (await mayRecharge()) && book())
      confirmPopupVisible.value = false
      phone.open()
    }, 200),
    /** The popup over the form has a code. */
    scanPayCodeHandler: (code: string) =>
      alone(async () => {
        if (!phone.scanPayPopupVisible.value) return
        if (!(await mayRecharge())) return phone.close()
        const own = opening
        const fields = request(code)
        const sent = begin()
        // Closing the popup lets the cashier go on; what it has begun is followed to its end.
        void phone.pay({
          send: () => sendWithCode(sent, fields),
          ask: askTrade,
          paid: () => completeRecharge(sent, own === opening),
          givenUp: () => sentRecharges.forget(sent)
        })
      }),
    /** Another recharge begins. One that still runs ends by itself. */
    startAnew() {
      opening = {}
      phone.close()
    }
  }
}
