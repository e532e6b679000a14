import { debounce } from 'es-toolkit'
import { computed, reactive, ref, shallowRef } from 'vue'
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

/** What an offer brings: the amount that the shop adds, and switches for what comes besides. */
interface Gifts {
  offerId: Id
  amount: Amount
  giftPoint: number
  giftCoupon: number
}
/** What hands have set. All else follows from it and from the offers. */
interface ByHand {
  rechargeAmount?: string
  promotionalAmount?: string
  /** Picked from the list: it holds for less than its amount, too, until another one is reached. */
  offerId?: Id
  /** What somebody has changed about an offer holds for that one. */
  gifts?: Gifts
}

/** How much the member pays in, what the shop adds to it, and who receives the money where. */
export function useRechargeForm({ client }: { client: () => RechargedMember }) {
  const byHand = shallowRef<ByHand>({})
  const set = (change: ByHand) => void (byHand.value = { ...byHand.value, ...change })
  const rechargeActivity = shallowRef<RechargeOffer[]>([])
  const reached = () => offerFor(rechargeActivity.value, Number(byHand.value.rechargeAmount || 0))
  const offer = computed(() => {
    const { offerId } = byHand.value
    return offerId === undefined ? reached() : rechargeActivity.value.find(({ id }) => isSameId(id, offerId))
  })
  const gifts = computed((): Gifts => {
    const { id = '', giftAmountStatus, giftAmount, giftScoreStatus = 0, giftCouponStatus = 0 } = offer.value ?? {}
    const changed = byHand.value.gifts
    if (changed && isSameId(changed.offerId, id)) return changed
    const amount = id ? money(giftAmountStatus ? giftAmount : 0).toNumber() : ''
    return { offerId: id, amount, giftPoint: giftScoreStatus, giftCoupon: giftCouponStatus }
  })
  const giftSwitch = (name: 'giftPoint' | 'giftCoupon') =>
    computed({ get: () => gifts.value[name], set: (isOn) => set({ gifts: { ...gifts.value, [name]: isOn } }) })
  const rechargeForm = reactive({
    rechargeAmount: computed(() => byHand.value.rechargeAmount ?? offer.value?.rechargeAmount ?? ''),
    /** What the shop adds, as a gift or as a discount. */
    promotionalAmount: computed(() => byHand.value.promotionalAmount ?? gifts.value.amount),
    paymentList: [] as PayingAccount[],
    /** Id of the chosen offer; "" for none chosen yet. */
    selectActivity: computed(() => gifts.value.offerId),
    giftPoint: giftSwitch('giftPoint'),
    giftCoupon: giftSwitch('giftCoupon'),
    businessUserId: currentUserId()
  })
  /** The field that was tapped last. */
  const currentInputKey = ref<AmountField | ''>('')
  const tapped = tappedAmount()
  const isChange = ref(false)
  /** What was set for an amount goes with it, unless that is only being corrected. */
  const settle = debounce((emptied?: ByHand) => {
    isChange.value = false
    if (byHand.value === emptied) byHand.value = {}
  }, PAUSE)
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
    tapped.tap()
  }

  /** The field that the next key goes to, unless it is an account's: after taps elsewhere, the amount. */
  const typedField = computed(() => currentInputKey.value || 'rechargeAmount')
  /** Nobody has typed the numbers that an offer fills in: the next key begins anew. */
  const isFilledIn = (field: AmountField) => byHand.value[field] === undefined && isGiven(rechargeForm[field])

  function resetRechargeForm() {
    isChange.value = false
    byHand.value = {}
    rechargeForm.paymentList = []
  }

  /** With its own amounts. */
  function setRechargeActivity(id: Id) {
    const isNone = isSameId(id, NO_OFFER.id)
    if (isNone) resetRechargeForm()
    byHand.value = { offerId: id, ...(isNone && { rechargeAmount: '' }) }
    if (isNone) setKeyboardInputKey('rechargeAmount')
  }

  function type(typed: string) {
    const field = typedField.value
    const before = String(rechargeForm[field])
    const text = typeOver(before, typed, tapped.isReplacedBy(typed, before) || isFilledIn(field))
    if (Number.isNaN(Number(text))) return
    if (Number(text) > HIGHEST) return showText('金额不能大于9999999999')
    if (/\.\d\d./.test(text)) return showText('最多输入两位小数')
    if (field === 'promotionalAmount')
      return set(text ? { [field]: text } : { [field]: undefined, gifts: { ...gifts.value, amount: '' } })
    set({ [field]: text })
    if (!rechargeActivity.value.length || offer.value === NO_OFFER) return
    if (!text || (reached() && reached() !== offer.value)) set({ offerId: undefined })
    isChange.value = true
    settle(text ? undefined : byHand.value)
  }

  return {
    rechargeForm,
    payLines,
    rechargeActivity,
    offer,
    enableGiftAmountRecord,
    typedField: computed(() => (payLines.currentInputKey.value < 0 ? typedField.value : undefined)),
    selectInput: computed(() => tapped.isUntouched.value || isFilledIn(typedField.value)),
    end: tapped.tap,
    currentInputValue: computed({
      get: () => String(rechargeForm[typedField.value] ?? ''),
      set: type
    }),
    isChange,
    onlinePayTipsVisible,
    /** For keys that turn out to be no amount. */
    remember() {
      const [before, field, putBackTap] = [byHand.value, currentInputKey.value, tapped.remember()]
      return () => {
        byHand.value = before
        currentInputKey.value = field
        putBackTap()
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
        ({ object }) => void (rechargeActivity.value = listOffers(object ?? []))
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
