import { computed, shallowRef, watch } from 'vue'
import { getApplyCoupon, getClientList, type Coupon, type Member } from '@/api/members'
import { getClient } from '@/api/register'
import type { Id } from '@/api/replies'
import { queryUserConfigs } from '@/api/session'
import { isSameId } from '@/core/base/ids'
import { latest } from '@/core/base/latest'
import { confirmed, showMask } from '@/core/base/messages'
import { fromJson } from '@/core/base/text'
import { heldBalance } from '@/core/trade/memberFigures'
import { appStore } from '@/core/store'
import { companySetting } from '@/core/store/companySettings'
import { saveUserSetting, userSetting } from '@/core/store/userSettings'
import type { Cart } from './cart'
import type { CartPrices } from './cartPrices'
import { type Customer, NO_MEMBER, WALK_IN } from './customer'
import { defaultSaler, type DocumentSaler, saveLastSaler } from './defaultSaler'
import type { Header } from './orderDetail'
import type { Panels } from './panels'

type LastClient = Partial<Member> & { val?: Id }

const LAST_CLIENT = 'lastSaleOrder.client'

/** Who the sale is for, whose prices and coupons it gets, and who has sold it. */
export function useMember({
  customer,
  header,
  panels,
  cart,
  cartPrices
}: {
  customer: Customer
  header: Header
  panels: Panels
  cart: Cart
  cartPrices: CartPrices
}) {
  const { clientDetail, clientText, clientPointRule, pointsCashOutRule } = customer
  /** What the member may use in this shop. */
  const couponList = shallowRef<Coupon[]>([])
  /** The goods panel shows what this one is good for. */
  const currentCheckCoupon = shallowRef<Partial<Coupon>>({})
  const newestChoice = latest()
  const newestLoad = latest()
  const newestCoupons = latest()

  /** Loads a member; without an id there is none. A failure, or a newer load, leaves who was there. */
  async function getClientDetailInfo(id: Id | undefined) {
    const isNewest = newestLoad()
    if (!id) {
      clientDetail.value = {}
      clientPointRule.value = pointsCashOutRule.value = null
      return
    }
    const { objClient, paidMember, clientPointRule: rule, clientItemPointAsAmount, content } = await getClient({ id })
    if (!isNewest()) return
    if (!objClient?.id) throw new Error(content)
    const balance = heldBalance(objClient.balance)
    clientDetail.value = { ...objClient, paidMember: paidMember ?? null, balance }
    clientPointRule.value = rule ?? null
    pointsCashOutRule.value = clientItemPointAsAmount ?? null
  }

  function applyDefaultSaler() {
    const { saler, salerInfo } = defaultSaler('sale', clientDetail.value)
    header.update({ saler, ...(salerInfo && !header.orderDetail.value.salerInfo && { salerInfo }) })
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

  async function applyClient(member: { id?: Id }, text: string, isNewest: () => boolean) {
    clientText.value = text
    await getClientDetailInfo(member.id).catch(() => {})
    if (!isNewest()) return
    applyDefaultSaler()
    await refresh(true)
  }

  async function lastClient() {
    const held = userSetting<LastClient>(LAST_CLIENT)
    if (held) return held
    const { object } = await queryUserConfigs({ device: 3 })
    return fromJson<LastClient>(object?.find(({ configKey }) => configKey === LAST_CLIENT)?.configValue)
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

  /** Whom the company lets a sale start with. */
  async function defaultClient(): Promise<{ member: { id?: Id }; text: string } | undefined> {
    switch (companySetting('orderDefaultClient')) {
      case '':
        return { member: {}, text: NO_MEMBER }
      case 'anonymous':
        return { member: {}, text: WALK_IN }
      case 'first': {
        const query = { page: 1, status: 1 as const, clientItem: '', likeSearchKey: '' }
        const reply = await getClientList(query).catch(() => undefined)
        return { member: reply?.object?.optionList?.[0] ?? {}, text: NO_MEMBER }
      }
      case 'last': {
        const last = await lastClient().catch(() => undefined)
        const id = last?.id ?? last?.val
        return { member: { id }, text: last && !id ? walkInIfAllowed() : NO_MEMBER }
      }
    }
  }

  return {
    couponList,
    currentCheckCoupon,
    loadApplyCoupons,
    getClientDetailInfo,
    /** The same member anew, after money has moved. */
    refreshClientInfo: async () => {
      const { id } = clientDetail.value
      if (id) await getClientDetailInfo(id)
    },

    /** Somebody chosen meanwhile stays, also while what it waits for is still on its way. */
    async applyDefaultClient(isReady?: Promise<unknown>) {
      const isNewest = newestChoice()
      await isReady
      if (!isNewest()) return
      const found = await defaultClient()
      if (found && isNewest()) await applyClient(found.member, found.text, isNewest)
    },

    /** A member, or an empty record for a walk-in customer; nothing for nobody. The cart's prices follow if wanted. */
    async setClientDetail(target?: { id?: Id }) {
      if (!panels.mayChange()) return
      const isNewest = newestChoice()
      const before = clientDetail.value.id
      const close = target?.id ? showMask('加载中...', 10_000) : () => {}
      const isLoaded = await getClientDetailInfo(target?.id).then(
        () => true,
        () => false
      )
      // The question that follows has to be tapped.
      close()
      if (!isNewest()) return
      // Points that a held order has brought are its member's.
      if (!isSameId(before, clientDetail.value.id)) header.update({ score: 0, scoreAmount: 0 })
      if (!target?.id) clientText.value = target ? WALK_IN : NO_MEMBER
      if (isLoaded) applyDefaultSaler()
      const message = '是否刷新已选商品的价格、折扣等信息？'
      const reprice = cart.isEmpty.value || (await confirmed({ title: '已更改了会员', message }))
      if (isNewest()) await refresh(reprice)
    },

    /** Whom a held order belongs to; without an id, a walk-in customer. */
    async takeClient(id: Id | undefined) {
      newestChoice()
      clientText.value = id ? NO_MEMBER : WALK_IN
      await getClientDetailInfo(id)
      void loadApplyCoupons().catch(() => {})
    },

    /** The next sale may start with them. */
    saveLastClient: (client: Partial<Member>) =>
      saveUserSetting({ configKey: LAST_CLIENT, configValue: JSON.stringify(client), device: 3 }),

    saveLastSaler: (order: DocumentSaler) => saveLastSaler('sale', order),

    /** Only one that the member may use can be picked. */
    changeCoupon({ couponCode }: Partial<Coupon>) {
      currentCheckCoupon.value = couponList.value.find((coupon) => coupon.couponCode === couponCode) ?? {}
    },
    isCouponPicked: computed(() => Boolean(currentCheckCoupon.value.couponCode))
  }
}
export type SaleMember = ReturnType<typeof useMember>
