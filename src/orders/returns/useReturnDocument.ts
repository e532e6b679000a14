import { computed, ref, shallowRef } from 'vue'
import type { Member } from '@/api/members'
import { type ClientPointRule, getClient, getClientOrdersAvailableBalance } from '@/api/register'
import type { Id } from '@/api/replies'
import { latest } from '@/core/base/latest'
import { type Amount, money, moneyText } from '@/core/base/money'
import type { AvailableBalanceInfo } from '@/core/trade/balance'
import type { FreeLine, ReturnedLine } from '@/core/trade/returnGoods'
import type { RefundSettlement, ReturnSummary } from '@/core/trade/returnPayments'
import { defaultAccountOf, useRetailCashierConfig } from '@/core/store/cashierConfig'
import { companySetting } from '@/core/store/companySettings'
import { defaultSaler, type DocumentSaler, signedInSaler } from '@/sale/defaultSaler'

/** What the settlement popup of a return says when it is asked. */
export interface SettlementPopup {
  deductCapitalBalance: Amount
  deductGiftBalance: Amount
  enable: boolean
  calcBalance: Amount
}

/** What both editors know besides their goods: the member, who is credited, and how the return is settled. */
export function useReturnDocument({
  summary,
  lines
}: {
  summary: () => ReturnSummary
  /** Those that come back and those that are taken. */
  lines: () => readonly (FreeLine | ReturnedLine)[]
}) {
  /** Its balance as screens show it; null for nobody, without an id for a walk-in customer. */
  const clientDetail = shallowRef<Partial<Member> | null>(null)
  const clientPointRule = shallowRef<Partial<ClientPointRule>>({})
  const orderDetail = shallowRef<Partial<DocumentSaler>>({})
  const refundParams = shallowRef<RefundSettlement>({ refundAccountList: [], reasonType: 5, remark: '' })
  const availableBalanceInfo = shallowRef<AvailableBalanceInfo>({})
  const printAfterRefund = ref(false)
  const rechargeVisible = ref(false)
  const newestMember = latest()
  const newestBalance = latest()

  const applyDefaultSaler = () => void (orderDetail.value = defaultSaler('return', clientDetail.value ?? {}))

  /** False when another member was chosen meanwhile. A failure leaves who was there. */
  async function loadMember(id: Id | undefined, { keepSaler = false } = {}) {
    const isNewest = newestMember()
    if (id) {
      const { objClient, paidMember, clientPointRule: rule, content } = await getClient({ id })
      if (!isNewest()) return false
      if (!objClient?.id) throw new Error(content)
      const balance = moneyText(money(objClient.balance).neg())
      clientDetail.value = { ...objClient, paidMember: paidMember ?? null, balance }
      clientPointRule.value = rule ?? {}
    } else {
      clientDetail.value = {}
      clientPointRule.value = {}
    }
    if (!keepSaler) applyDefaultSaler()
    return true
  }

  async function getAvailableBalance() {
    const isNewest = newestBalance()
    const amount = money(summary().trueAmount).toNumber()
    const { statusCode, object } = await getClientOrdersAvailableBalance({
      clientId: clientDetail.value?.id ?? '',
      ordersGoodsList: lines().map(({ goodsSn, colorId, sizeId, truePrice, discount, type, quantity }) => ({
        goodsSn,
        colorId,
        sizeId,
        trueAmount: money(truePrice).times(quantity).toNumber(),
        discount: Number(discount),
        type,
        quantity
      })),
      ordersPromotionList: [],
      orders: { totalNeedAmount: amount, totalRealAmount: amount, otherCost: 0, wipeZero: 0, orderType: 2 }
    })
    if (isNewest() && statusCode === 1 && object) availableBalanceInfo.value = object
  }

  return {
    clientDetail,
    clientPointRule,
    orderDetail,
    refundParams,
    availableBalanceInfo,
    printAfterRefund,
    rechargeVisible,
    loadMember,
    getAvailableBalance,
    /** Nobody is chosen any more. */
    clearMember() {
      newestMember()
      clientDetail.value = null
      clientPointRule.value = {}
      orderDetail.value = signedInSaler()
    },
    reset() {
      newestMember()
      newestBalance()
      clientDetail.value = null
      clientPointRule.value = {}
      orderDetail.value = {}
      availableBalanceInfo.value = {}
      rechargeVisible.value = false
    },

    /** What the settlement popup tells. */
    settlementEvents: {
      selectSaler(saler: DocumentSaler['saler'] | undefined, salerInfo: string) {
        orderDetail.value = saler ? { saler, salerInfo } : {}
      },
      updateRefundData: (settlement: RefundSettlement) => void (refundParams.value = settlement),
      printChange: (isOn: boolean) => void (printAfterRefund.value = isOn),
      recharge: () => void (rechargeVisible.value = true)
    },
    /** After a recharge: the balance can pay more now. */
    async recharged() {
      void loadMember(clientDetail.value?.id, { keepSaler: true }).catch(() => {})
      if (companySetting('clientBalanceUseRestrict')) await getAvailableBalance().catch(() => {})
    },

    /** The most that the balance can pay. */
    payableBalance: (popup?: SettlementPopup | null) =>
      companySetting('clientBalanceUseRestrict') ? popup?.calcBalance : clientDetail.value?.balance,
    balanceUse: (popup?: SettlementPopup | null) =>
      companySetting('clientBalanceUseRestrict') && popup
        ? {
            capitalBalance: popup.deductCapitalBalance,
            giftBalance: popup.deductGiftBalance,
            noGiftBalanceStatus: popup.enable
          }
        : undefined,

    /** The account that this cashier starts with; "" for none. */
    defaultAccountId: computed((): Id => defaultAccountOf(useRetailCashierConfig().getRetailCashierConfig())?.id ?? '')
  }
}
export type ReturnDocument = ReturnType<typeof useReturnDocument>
