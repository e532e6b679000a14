import { debounce } from 'es-toolkit'
import { computed, onScopeDispose, reactive, ref, shallowRef } from 'vue'
import type { SettlementAccount } from '@/api/company'
import { getMemberCardChargeConfigListByClientId, type Member } from '@/api/members'
import type { Id } from '@/api/replies'
import { neededAnswer } from '@/core/base/backend/answer'
import { accepted } from '@/core/base/backend/reply'
import { isSameId } from '@/core/base/ids'
import { showFail, showText } from '@/core/base/messages'
import { type Amount, isGiven, money } from '@/core/base/money'
import { appStore } from '@/core/store'
import { defaultAccountOf, useRetailCashierConfig } from '@/core/store/cashierConfig'
import { companySetting } from '@/core/store/companySettings'
import { mayOrTell } from '@/core/store/rights'
import { currentUserId } from '@/core/store/userSettings'
import { methodTraits } from '@/core/trade/paymentKinds'
import { paidAmount, type PayingAccount, typeOver } from '@/core/trade/payments'
import { usePayLines } from '@/payments/payLines'
import { tappedAmount } from '@/payments/tappedAmount'
import { listOffers, NO_OFFER, offerFor, type RechargeOffer } from './rechargeOffers'

/** The balance as screens show it: what the member holds is positive. */
export type RechargedMember = Partial<Pick<Member, 'id' | 'clientName' | 'cellphone' | 'balance'>>
export type AmountField = 'rechargeAmount' | 'promotionalAmount'

const HIGHEST = 9_999_999_999
/** How long an amount has to stand before it counts: the offer for it may still change what is given. */
const PAUSE = 500

const empty = () => ({
  rechargeAmount: '' as string | number,
  /** What the shop adds, as a gift or as a discount. */
  promotionalAmount: '' as Amount,
  paymentList: [] as PayingAccount[],
  /** Id of the chosen offer; "" for none chosen yet. */
  selectActivity: '' as Id,
  /** Switches for what an offer brings besides. */
  giftPoint: 0,
  giftCoupon: 0
})

/** How much the member pays in, what the shop adds to it, and who receives the money where. */
export function useRechargeForm({ client }: { client: () => RechargedMember }) {
  const rechargeForm = reactive({ ...empty(), businessUserId: currentUserId() })
  const rechargeActivity = shallowRef<RechargeOffer[]>([])
  const offer = computed(() => rechargeActivity.value.find(({ id }) => isSameId(id, rechargeForm.selectActivity)))
  /** The field that was tapped last. */
  const currentInputKey = ref<AmountField | ''>('')
  const tapped = tappedAmount()
  const isChange = ref(false)
  /** The offer was picked by hand: it holds for less than its amount, too. */
  let isPicked = false
  /** The offer that the amount no longer reaches. Corrected digit by digit, it comes back as somebody has changed it. */
  let dropped: { id: Id; isGiftFilledIn: boolean; giftPoint: number; giftCoupon: number } | undefined
  const onlinePayTipsVisible = ref(false)
  const offers = neededAnswer('充值活动', '继续充值将没有活动赠送的金额、积分和优惠券。')
  /** The second amount is a gift to the balance, otherwise a discount on what is paid in. */
  const enableGiftAmountRecord = computed(() => companySetting('discountAndGiftAmountState'))

  const payLines = usePayLines({
    accounts: () => rechargeForm.paymentList,
    toPay: () => ({ totalAmount: rechargeForm.rechargeAmount }),
    // An account that has just been chosen receives the amount, which may still have to be typed.
    isShown: () => false,
    exceedTips: '收款金额不能大于充值金额'
  })

  /** True when this cashier may change what offers bring. */
  const handleSwitchClick = () =>
    mayOrTell('clientFinanceManEdit', '暂无充值优惠修改权限，无法修改优惠信息。', showFail)

  function setKeyboardInputKey(field: AmountField | '') {
    if (field === 'promotionalAmount' && !handleSwitchClick()) return
    if (field) payLines.setKeyboardInputKey(-1)
    currentInputKey.value = field
    tapped.tap(Boolean(field))
  }

  /** The field that the next key goes to, unless it is an account's: after taps elsewhere, the amount. */
  const typedField = computed(() => currentInputKey.value || 'rechargeAmount')
  /** Nobody has typed the numbers that an offer fills in: the next key begins anew. */
  const isFilledIn = (field: AmountField) => typeof rechargeForm[field] === 'number'
  const isGiftTyped = () => isGiven(rechargeForm.promotionalAmount) && !isFilledIn('promotionalAmount')

  let pause: ReturnType<typeof setTimeout> | undefined
  function resetRechargeForm() {
    matchRechargeActivity.cancel()
    clearTimeout(pause)
    isChange.value = isPicked = false
    dropped = undefined
    Object.assign(rechargeForm, empty())
  }

  /** Keeps the amounts that were typed, or takes the offer's. */
  function setRechargeActivity(id: Id, keepAmount = false) {
    if (isSameId(id, NO_OFFER.id)) {
      resetRechargeForm()
      rechargeForm.selectActivity = NO_OFFER.id
      return setKeyboardInputKey('rechargeAmount')
    }
    rechargeForm.selectActivity = id
    const chosen = offer.value
    if (!chosen) return
    isPicked = !keepAmount
    if (!keepAmount) rechargeForm.rechargeAmount = chosen.rechargeAmount
    const before = keepAmount && isSameId(dropped?.id, id) ? dropped : undefined
    dropped = undefined
    if (!keepAmount || (!isGiftTyped() && before?.isGiftFilledIn !== false))
      rechargeForm.promotionalAmount = chosen.giftAmountStatus ? money(chosen.giftAmount).toNumber() : 0
    rechargeForm.giftPoint = before?.giftPoint ?? chosen.giftScoreStatus ?? 0
    rechargeForm.giftCoupon = before?.giftCoupon ?? chosen.giftCouponStatus ?? 0
  }

  /** The amount reaches no offer: what the till has filled in for one goes with it. */
  function dropOffer() {
    const { selectActivity: id, giftPoint, giftCoupon } = rechargeForm
    if (!offer.value || isPicked) return
    dropped = { id, isGiftFilledIn: isFilledIn('promotionalAmount'), giftPoint, giftCoupon }
    Object.assign(rechargeForm, { selectActivity: '', giftPoint: 0, giftCoupon: 0 })
    if (dropped.isGiftFilledIn) rechargeForm.promotionalAmount = ''
  }

  /** What somebody has changed about an offer stays while the amount still reaches no other. */
  function matchOffer(amount: Amount) {
    const match = offerFor(rechargeActivity.value, Number(amount))
    if (!match) dropOffer()
    else if (match !== offer.value) setRechargeActivity(match.id, true)
  }
  const matchRechargeActivity = debounce((amount: string) => {
    if (amount) return matchOffer(amount)
    isPicked = false
    dropped = undefined
    Object.assign(rechargeForm, { ...empty(), paymentList: rechargeForm.paymentList })
  }, 300)

  function type(typed: string) {
    const field = typedField.value
    const isSelected = tapped.isReplacedBy(typed) || isFilledIn(field)
    const text = typeOver(String(rechargeForm[field]), typed, isSelected)
    if (Number.isNaN(Number(text))) return
    if (Number(text) > HIGHEST) return showText('金额不能大于9999999999')
    if (/\.\d\d./.test(text)) return showText('最多输入两位小数')
    rechargeForm[field] = text
    if (field !== 'rechargeAmount' || !rechargeActivity.value.length || rechargeForm.selectActivity === NO_OFFER.id)
      return
    isChange.value = true
    clearTimeout(pause)
    pause = setTimeout(() => (isChange.value = false), PAUSE)
    matchRechargeActivity(text)
  }
  onScopeDispose(() => {
    clearTimeout(pause)
    matchRechargeActivity.cancel()
  })

  return {
    rechargeForm,
    payLines,
    rechargeActivity,
    offer,
    enableGiftAmountRecord,
    typedField: computed(() => (payLines.currentInputKey.value < 0 ? typedField.value : undefined)),
    isFilledIn,
    currentInputValue: computed({
      get: () => String(rechargeForm[typedField.value] ?? ''),
      set: type
    }),
    isChange,
    onlinePayTipsVisible,
    /** For keys that turn out to be no amount: with the offer, which may have followed them or come meanwhile. */
    remember() {
      const { paymentList: _, businessUserId: __, ...before } = rechargeForm
      const [field, picked, gone] = [currentInputKey.value, isPicked, dropped]
      const [offersThen, isJustTyped] = [rechargeActivity.value, isChange.value]
      const putBackTap = tapped.remember()
      return () => {
        putBackTap()
        matchRechargeActivity.cancel()
        Object.assign(rechargeForm, before)
        currentInputKey.value = field
        ;[isPicked, dropped] = [picked, gone]
        if (isJustTyped || rechargeActivity.value !== offersThen) matchOffer(before.rechargeAmount)
      }
    },
    handleSwitchClick,
    setKeyboardInputKey,
    setRechargeActivity,
    resetRechargeForm,

    /** The amount may have been typed by the time they come. */
    loadOffers() {
      rechargeForm.businessUserId = currentUserId()
      rechargeActivity.value = []
      return offers.ask(
        () => getMemberCardChargeConfigListByClientId({ clientId: client().id ?? '' }).then(accepted),
        ({ object }) => {
          rechargeActivity.value = listOffers(object ?? [])
          matchOffer(rechargeForm.rechargeAmount)
        }
      )
    },
    /** The offers are known, or the cashier does without. */
    mayGoOn: offers.mayGoOn,
    onChangeBusinessUser() {
      if (!mayOrTell('modifyBusinessUser', '没有修改业务员权限!', showFail))
        rechargeForm.businessUserId = currentUserId()
    },

    /** Where the money usually goes, as long as nothing is chosen. */
    preselect() {
      if (rechargeForm.paymentList.length) return
      const account = defaultAccountOf(useRetailCashierConfig().getRetailCashierConfig())
      if (!account || !methodTraits(account.settlementMethod).mayRecharge) return
      const { id, name, settlementMethod } = account
      rechargeForm.paymentList = [{ id, name, settlementMethod }]
    },
    paymentChange({ settlementMethod }: SettlementAccount) {
      if (!methodTraits(settlementMethod).isByPhone || appStore.state.lhpay.isOpenBarpay) return
      rechargeForm.paymentList = []
      onlinePayTipsVisible.value = true
    },
    /** The method of an account was switched. */
    cleanCheckStatus(id: Id) {
      rechargeForm.paymentList = rechargeForm.paymentList.filter((account) => !isSameId(account.id, id))
    },

    /** Why it can't be booked as it stands; nothing when it can. */
    whatIsWrong(): string | undefined {
      const { rechargeAmount, promotionalAmount, paymentList } = rechargeForm
      const amount = money(rechargeAmount)
      if (Number.isNaN(Number(rechargeAmount))) return '请输入正确的充值金额'
      if (Number.isNaN(Number(promotionalAmount))) return '请输入正确的赠送金额'
      if (!isGiven(rechargeAmount)) return '请输入充值金额'
      if (amount.lte(0)) return '充值金额必须大于0'
      if (money(promotionalAmount).lt(0)) return '赠送金额不能小于0'
      if (!paymentList.length) return '请选择收款方式'
      if (paidAmount(payLines.payAmountList.value).lt(amount)) return '收款金额不能小于充值金额'
      return isChange.value ? '充值活动信息变更，请确认后提交' : undefined
    }
  }
}
export type RechargeForm = ReturnType<typeof useRechargeForm>
