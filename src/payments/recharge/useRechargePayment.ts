import { debounce } from 'es-toolkit'
import { computed, nextTick, ref, shallowRef } from 'vue'
import { type RechargeRequest, saveFastReceipt } from '@/api/members'
import { showAlert, showFail } from '@/core/base/messages'
import { moneyText, sum } from '@/core/base/money'
import { methodTraits } from '@/core/trade/paymentKinds'
import type { PayAmountLine } from '@/core/trade/payments'
import { usePhonePayment } from '@/payments/phonePayment'
import { newRecordId } from '@/core/base/recordId'
import { tellBalancesChanged } from '@/widgets/members/refreshBalance'
import { openRecharge, type SentRecharge, sentRecharges } from './sentRecharges'
import type { RechargedMember, RechargeForm } from './useRechargeForm'

const isOnline = (line?: PayAmountLine) => methodTraits(line?.payType).isByPhone

/** Whoever recharges later than that means another one. */
const HOUR = 3600_000
const lostCodeOf = ({ id = '' }: RechargedMember) =>
  sentRecharges
    .all()
    .filter(({ time, about }) => Date.now() - time < HOUR && about.includes(String(id)))
    .find(({ isByPhone, isLost, tradeSn }) => isByPhone && isLost && !tradeSn)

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
  let recordId = newRecordId()
  openRecharge({
    isOnShow: (sent) => sent === recordId && isOpen(),
    done(sent) {
      recordId = newRecordId()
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

  /** What is being paid, as it stands now. */
  function present() {
    const { id: clientId = '', clientName, cellphone, balance } = client()
    const { rechargeAmount, promotionalAmount } = form.rechargeForm
    return {
      recordId,
      about: [String(clientId)],
      amount: moneyText(rechargeAmount),
      clientName,
      cellphone,
      beforeAmount: moneyText(balance),
      rechargeAmount: moneyText(rechargeAmount),
      giftAmount: moneyText(promotionalAmount),
      balance: moneyText(sum([balance, rechargeAmount, promotionalAmount])),
      isOnline: isOnline(form.payLines.payAmountList.value[0])
    }
  }

  /** False when this member's last recharge has gone through after all, or may have and the cashier wants to look first. */
  const mayRecharge = () => sentRecharges.mayBeSent({ recordId, about: [String(client().id ?? '')] })

  async function book() {
    phone.close()
    const fields = request()
    const sent = await sentRecharges.send(
      present(),
      () => saveFastReceipt(fields),
      ({ statusCode, object }) => {
        if (statusCode !== 1) return { end: 'refused' }
        const { receiptSn = '', state } = object?.fastReceiptVO ?? {}
        return { end: state === 2 ? 'booked' : 'done', known: { receiptSn, ordersSn: receiptSn } }
      },
      // Where the network was gone, it may be back once that is read.
      tellBalancesChanged
    )
    if (sent.end === 'refused') return showFail(sent.reply.content || '充值失败')
    if (sent.end === 'booked') return
    confirmPopupVisible.value = false
    if (sent.end === 'unknown') return
    close()
    showAlert(`充值单${sent.note.receiptSn}已保存，但还没有完成入账。请在会员的“充值消费”中查看，不要重复充值。`)
  }

  const payByPhone = (fields: RechargeRequest) =>
    sentRecharges.payByPhone(
      phone,
      present(),
      () => saveFastReceipt(fields),
      ({ statusCode, object }) => {
        if (statusCode !== 1) return { end: 'refused' }
        const { fastReceiptVO, salePayTradeVO: trade } = object ?? {}
        const { receiptSn = '', state } = fastReceiptVO ?? {}
        const known = { receiptSn, ordersSn: receiptSn, tradeSn: trade?.tradeSn }
        if (trade?.tradeStatus === 'success' || state === 2) return { end: 'booked', known }
        return { end: trade?.tradeStatus === 'wait' ? 'waiting' : 'refused', known }
      },
      ({ statusCode, content, object }) => {
        if (statusCode === 1) return { message: object?.salePayTradeVO?.errorMsg }
        showFail(content || '充值失败')
        return { message: content || '充值失败', isTold: true }
      }
    )

  /** The customer pays before the cashier's eyes. Once the popup is closed nobody waits for them any more. */
  const paying = computed(() => phone.paying.value && phone.scanPayPopupVisible.value)

  /** One step at a time. */
  async function alone(work: () => Promise<unknown>) {
    if (submitting.value || paying.value) return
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
      paying,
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
      // An earlier code, whose popup was closed, is followed without it.
      phone.close()
      phone.open()
    }, 200),
    /** The popup over the form has a code. */
    scanPayCodeHandler: (code: string) =>
      alone(async () => {
        if (!phone.scanPayPopupVisible.value) return
        if (!(await mayRecharge())) return phone.close()
        const fields = request(code)
        // Closing the popup lets the cashier go on; what it has begun is followed to its end.
        void payByPhone(fields)
      }),
    /**
     * Another recharge begins; one that still runs ends by itself. It's the same again for a member whose payment code had
     * no answer: once they pay otherwise, somebody has to look whether the phone has paid as well.
     */
    startAnew() {
      recordId = lostCodeOf(client())?.recordId ?? newRecordId()
      phone.close()
    }
  }
}
