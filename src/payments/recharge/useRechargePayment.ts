import { debounce } from 'es-toolkit'
import { nextTick, ref, shallowRef } from 'vue'
import { type RechargeRequest, saveFastReceipt } from '@/api/members'
import { outcomeOf } from '@/core/base/answer'
import { showAlert, showFail } from '@/core/base/messages'
import { moneyText, sum } from '@/core/base/money'
import type { ServerReply } from '@/core/base/reply'
import { methodTraits } from '@/core/trade/paymentKinds'
import type { PayAmountLine } from '@/core/trade/payments'
import { type PhoneReply, usePhonePayment } from '@/payments/phonePayment'
import { newRecordId } from '@/core/base/recordId'
import { tellUser } from '@/payments/sentList'
import { PHONE_REFUSED } from '@/payments/trade'
import { askTrade, openRecharge, type SentRecharge, sentRecharges } from './sentRecharges'
import type { RechargedMember, RechargeForm } from './useRechargeForm'

const REPLY_LOST = '没有收到充值结果，这笔充值可能已经入账。请先在会员的“充值消费”中核对，再决定是否重新充值。'

const isOnline = (line?: PayAmountLine) => methodTraits(line?.payType).isByPhone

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
  let record = newRecordId()
  openRecharge({
    isOnShow: (sent) => sent === record,
    done(sent) {
      record = newRecordId()
      close()
      phone.close()
      confirmPopupVisible.value = false
      done.value = sent
      successPopupVisible.value = true
      form.resetRechargeForm()
      recharged(sent.balance)
    }
  })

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
  function begin() {
    const { id: clientId = '', clientName, cellphone, balance } = client()
    const { rechargeAmount, promotionalAmount } = form.rechargeForm
    return sentRecharges.begin({
      record,
      about: [String(clientId)],
      amount: moneyText(rechargeAmount),
      clientName,
      cellphone,
      beforeAmount: moneyText(balance),
      rechargeAmount: moneyText(rechargeAmount),
      giftAmount: moneyText(promotionalAmount),
      balance: moneyText(sum([balance, rechargeAmount, promotionalAmount])),
      isOnline: isOnline(form.payLines.payAmountList.value[0])
    })
  }

  /** False when this member's last recharge has gone through after all, or may have and the cashier wants to look first. */
  const mayRecharge = () => sentRecharges.mayBeSent({ record, about: [String(client().id ?? '')] })

  const refuse = (sent: SentRecharge, { content }: ServerReply) => {
    sentRecharges.forget(sent)
    showFail(content || '充值失败')
  }

  async function book() {
    const fields = request()
    const sent = begin()
    const { reply, words } = await outcomeOf(saveFastReceipt(fields))
    if (!reply) {
      confirmPopupVisible.value = false
      return tellUser(sent, sentRecharges.unanswered(sent, REPLY_LOST, words))
    }
    if (Number(reply.statusCode) !== 1) return refuse(sent, reply)
    const { receiptSn = '', state } = reply.object?.fastReceiptVO ?? {}
    if (Number(state) === 2) return sentRecharges.finish(sentRecharges.know(sent, { receiptSn, ordersSn: receiptSn }))
    sentRecharges.forget(sent)
    confirmPopupVisible.value = false
    close()
    showAlert(`充值单${receiptSn}已保存，但还没有完成入账。请在会员的“充值消费”中查看，不要重复充值。`)
  }

  async function sendWithCode(sent: SentRecharge, fields: RechargeRequest): Promise<PhoneReply> {
    const { reply, words } = await outcomeOf(saveFastReceipt(fields))
    if (!reply) return { kind: 'unknown', message: sentRecharges.unanswered(sent, REPLY_LOST, words) }
    if (Number(reply.statusCode) !== 1) {
      refuse(sent, reply)
      return { kind: 'refused', message: reply.content || '充值失败', isTold: true }
    }
    const { fastReceiptVO, salePayTradeVO: trade } = reply.object ?? {}
    const { receiptSn = '', state } = fastReceiptVO ?? {}
    sentRecharges.know(sent, { receiptSn, ordersSn: receiptSn, tradeSn: trade?.tradeSn })
    if (trade?.tradeStatus === 'success' || Number(state) === 2) return { kind: 'paid' }
    if (trade?.tradeStatus === 'wait' && trade.tradeSn) return { kind: 'waiting', tradeSn: trade.tradeSn }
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
    submitRecharge: debounce(
      () =>
        alone(async () => {
          if (!isOpen()) return
          const reason = form.whatIsWrong()
          if (reason) return showFail(reason)
          if (!(await form.mayGoOn()) || !isOpen()) return
          // Where the cashier doesn't want to be asked, it agrees as often as it opens.
          confirmPopupVisible.value = false
          await nextTick()
          confirmPopupVisible.value = true
        }),
      100
    ),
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
        const fields = request(code)
        const sent = begin()
        // Closing the popup lets the cashier go on; what it has begun is followed to its end.
        void phone.pay({
          send: () => sendWithCode(sent, fields),
          ask: askTrade,
          paid: () => sentRecharges.finish(sent),
          givenUp: () => sentRecharges.forget(sent)
        })
      }),
    /** Another recharge begins. One that still runs ends by itself. */
    startAnew() {
      record = newRecordId()
      phone.close()
    }
  }
}
