import { computed, shallowRef, watch } from 'vue'
import { getApplyCoupon, getClientList, type Coupon, type Member } from '@/api/members'
import type { Id } from '@/api/replies'
import { SILENT } from '@/api/rows'
import { queryUserConfigs } from '@/api/session'
import { isSameId } from '@/core/base/ids'
import { latest } from '@/core/base/latest'
import { showMask, showSpinnerAfter, showText } from '@/core/base/messages'
import { fromJson } from '@/core/base/text'
import { whenOnShow } from '@/core/base/pages/navigation'
import { appStore } from '@/core/store'
import { companySetting } from '@/core/store/companySettings'
import { includeAuthority } from '@/core/store/rights'
import { rememberSetting, userSetting } from '@/core/store/userSettings'
import type { Priced } from './bundles/priced'
import { NO_MEMBER, WALK_IN } from './customer'
import { defaultSaler, type DocumentSaler, saveLastSaler } from '@/terms/defaultSaler'
import { NOTHING_OF_MEMBER } from './header'
import { useMissingPrices } from './missingPrices'
import { memberRecord, type MemberRecord, tellNoMember } from '@/terms/memberRecord'
import { wantsNewPrices } from '@/terms/newPrices'
import { useNewDiscount } from './newDiscount'

type LastMember = Partial<Member> & { val?: Id }

const LAST_MEMBER = 'lastSaleOrder.client'

/** Who the sale is for, whose prices and coupons it gets, and who has sold it. */
export function useCustomerChoice(sale: Priced) {
  const { customer, header, panels, lookups, cart, cartPrices } = sale
  const newDiscount = useNewDiscount(sale)
  const areMissingPricesAccepted = useMissingPrices(sale)
  const { clientDetail, clientText } = customer
  /** What the member may use in this shop. */
  const couponList = shallowRef<Coupon[]>([])
  /** The goods panel shows what this one is good for. */
  const currentCheckCoupon = shallowRef<Partial<Coupon>>({})
  const newestChoice = latest()
  const newestLoad = latest()
  const newestCoupons = latest()

  /** Without a record it is nobody, or a walk-in customer. */
  function take(found?: MemberRecord) {
    clientDetail.value = found?.member ?? {}
    customer.clientPointRule.value = found?.pointRule ?? null
    customer.pointsCashOutRule.value = found?.cashOutRule ?? null
  }

  /** As the till has shared the sale by itself. */
  let ownShares: string | undefined
  /** Whoever was chosen by hand stays, with their shares; and whoever shares a sale that has begun. */
  function applyDefaultSaler() {
    const { salerInfo } = header.orderDetail.value
    if (salerInfo && (salerInfo !== ownShares || !cart.isEmpty.value)) return
    const credited = defaultSaler('sale', clientDetail.value)
    ownShares = credited.salerInfo
    header.update({ salerInfo: undefined, ...credited })
  }

  async function loadApplyCoupons() {
    const isNewest = newestCoupons()
    const clientId = clientDetail.value.id
    couponList.value = []
    currentCheckCoupon.value = {}
    if (!clientId) return
    const { storeId } = header.orderDetail.value.depot ?? {}
    const { statusCode, object } = await getApplyCoupon({
      clientId,
      supportDiscountCoupon: 1,
      supportExchangeCoupon: 1,
      ...(storeId != null && { storeId })
    })
    if (isNewest() && statusCode === 1) couponList.value = object ?? []
  }

  /** Coupons, prices and promotions of whoever has been chosen. */
  const refresh = (reprice: boolean) =>
    Promise.allSettled([loadApplyCoupons(), cartPrices.refreshCart({ reprice: reprice || !customer.hasMember.value })])

  /** Who were chosen and couldn't be loaded, which has been told. */
  let failures = 0
  /** Who buys is being asked for. Coupons, which the work may hand back, hold no sale up. */
  async function choose(work: (isNewest: () => boolean) => Promise<{ refreshed: Promise<unknown> } | undefined>) {
    const chosen = await lookups.track(work(newestChoice()))
    await chosen?.refreshed
  }

  async function lastMember() {
    const before = userSetting<LastMember>(LAST_MEMBER)
    if (before) return before
    const { object } = await queryUserConfigs({ device: 3 })
    return fromJson<LastMember>(object?.find(({ configKey }) => configKey === LAST_MEMBER)?.configValue)
  }
  // A sale that has begun for a walk-in customer needs another one when the company stops selling to them. That the
  // settings are gone, as after a sign-out, says nothing.
  watch(
    () => !appStore.state.user.companyConfigList || companySetting('orderIndividualTraveler'),
    (isAllowed) => {
      if (!isAllowed && clientText.value === WALK_IN) clientText.value = NO_MEMBER
    }
  )
  const walkInIfAllowed = () => (companySetting('orderIndividualTraveler') ? WALK_IN : NO_MEMBER)
  const mayChoose = () => includeAuthority('clientView')
  /** Who can't choose anybody couldn't sell. */
  const nobody = () => (mayChoose() ? NO_MEMBER : walkInIfAllowed())

  /** Whom the company lets a sale start with. */
  async function defaultMember(): Promise<{ member: { id?: Id }; text: string } | undefined> {
    switch (companySetting('orderDefaultClient')) {
      case '':
        return { member: {}, text: nobody() }
      case 'anonymous':
        return { member: {}, text: WALK_IN }
      case 'first': {
        const query = { page: 1, status: 1 as const, clientItem: '', likeSearchKey: '' }
        // Who may not see members isn't told so at each sale.
        const reply = await getClientList(query, mayChoose() ? undefined : SILENT).catch(() => undefined)
        return { member: reply?.object?.optionList?.[0] ?? {}, text: nobody() }
      }
      case 'last': {
        const last = await lastMember().catch(() => undefined)
        const id = last?.id ?? last?.val
        return { member: { id }, text: last && !id ? walkInIfAllowed() : nobody() }
      }
    }
  }

  async function renewRecord() {
    const { id } = clientDetail.value
    if (!id) return
    const isNewest = newestLoad()
    const found = await memberRecord(id)
    if (isNewest() && isSameId(clientDetail.value.id, id)) await newDiscount.renew(() => take(found))
  }
  let renewal: Promise<void> | undefined

  return {
    couponList,
    currentCheckCoupon,
    loadApplyCoupons,
    applyDefaultSaler,
    /** The same member anew: money has moved, or offers are worked out. */
    async refreshMember() {
      renewal = renewRecord()
      // Whoever goes on with the sale waits for the newest one, and for what its cashier is asked.
      for (let last; last !== renewal;) await (last = renewal)
    },

    /** Somebody chosen meanwhile stays. */
    applyDefaultClient: () =>
      choose(async (isNewest) => {
        const chosen = await defaultMember()
        const { id } = chosen?.member ?? {}
        const found = id ? await memberRecord(id).catch(() => undefined) : undefined
        if (!chosen || !isNewest()) return undefined
        clientText.value = chosen.text
        take(found)
        applyDefaultSaler()
        return { refreshed: refresh(true) }
      }),

    /**
     * A member, or an empty record for a walk-in customer; nothing for nobody. The cart's prices follow if wanted. Who
     * can't be loaded changes nothing.
     */
    async setClientDetail(target?: { id?: Id }) {
      if (!panels.mayChange()) return
      await choose(async (isNewest) => {
        const id = target?.id
        // What is scanned while the record is on its way is for this member, too.
        const wasEmpty = cart.isEmpty.value
        // The question that follows has to be tapped.
        const hideMask = showMask('加载中...', 10_000, { letsScansThrough: true })
        const [found] = await Promise.all([id ? memberRecord(id).catch(tellNoMember) : undefined, cartPrices.arrived()])
        hideMask()
        if (id && !found) failures++
        if ((id && !found) || !isNewest()) return undefined
        // Points and coupons that a held order has brought are its member's.
        if (!isSameId(clientDetail.value.id, id)) header.update(NOTHING_OF_MEMBER)
        if (!id) clientText.value = target ? WALK_IN : NO_MEMBER
        take(found)
        applyDefaultSaler()
        const isAsked = () => isNewest() && !cart.isEmpty.value
        const isAgreed = async () => (await whenOnShow('CashRegister')) && wantsNewPrices('已更改了会员', isAsked)
        const reprice = wasEmpty || cart.isEmpty.value || (await isAgreed())
        if (!isNewest()) return undefined
        if (reprice) cartPrices.forgetHandPrices()
        return { refreshed: refresh(reprice) }
      })
    },

    /** Whom a held order belongs to; without an id, a walk-in customer. */
    async takeMember(id: Id | undefined) {
      const isNewest = newestChoice()
      clientText.value = id ? NO_MEMBER : WALK_IN
      const found = id ? await memberRecord(id) : undefined
      if (!isNewest()) return
      take(found)
      void loadApplyCoupons().catch(() => {})
    },

    /**
     * What is sold, to whom and for how much is known. False when a member was chosen who can't be loaded, goods are still
     * to be chosen, or prices missing: then nobody wants the sale as it stands, and the cashier knows why.
     */
    async isSaleKnown({ mayAsk = (): boolean => true } = {}) {
      const before = failures
      const hideNotice = showSpinnerAfter(500, panels.busyWith.value || '请稍候')
      try {
        await cartPrices.allPriced()
      } finally {
        hideNotice()
      }
      const missing = lookups.whatIsMissing()
      if (missing) showText(missing)
      return failures === before && !missing && (!mayAsk() || areMissingPricesAccepted())
    },

    /** The next sale may start with this member. */
    saveLastMember: (client: Partial<Member>) =>
      rememberSetting({ configKey: LAST_MEMBER, configValue: JSON.stringify(client), device: 3 }),

    saveLastSaler: (order: DocumentSaler) => saveLastSaler('sale', order),

    /** Only one that the member may use can be picked. */
    changeCoupon({ couponCode }: Partial<Coupon>) {
      currentCheckCoupon.value = couponList.value.find((coupon) => coupon.couponCode === couponCode) ?? {}
    },
    isCouponPicked: computed(() => Boolean(currentCheckCoupon.value.couponCode))
  }
}
export type CustomerChoice = ReturnType<typeof useCustomerChoice>
