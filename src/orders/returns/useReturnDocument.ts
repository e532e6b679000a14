import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import type { Member } from '@/api/members'
import { type ClientPointRule, getClientOrdersAvailableBalance } from '@/api/register'
import type { Id } from '@/api/replies'
import { neededAnswer, yesTo } from '@/core/base/backend/answer'
import { ITEM_TYPE } from '@/core/base/constants'
import { on } from '@/core/base/events'
import { latest } from '@/core/base/latest'
import { showText } from '@/core/base/messages'
import { money } from '@/core/base/money'
import type { AvailableBalanceInfo } from '@/core/trade/balance'
import { type FreeLine, type ReturnedLine, settledTotals, totalsOf } from '@/core/trade/returnGoods'
import type { RefundSettlement } from '@/core/trade/returnPayments'
import { returnRequest, type ReturnToSave } from '@/core/trade/returnRequest'
import { defaultAccountOf, useRetailCashierConfig } from '@/core/store/cashierConfig'
import { companySetting } from '@/core/store/companySettings'
import { defaultSaler, type DocumentSaler, signedInSaler } from '@/terms/defaultSaler'
import { memberRecord, tellNoMember } from '@/terms/memberRecord'
import { sortAccountList } from '@/widgets/lists/useSortedAccountList'

/** What both editors know besides their goods: the member, who is credited, and how the return is settled. */
export function useReturnDocument({
  lines,
  storehouse,
  clientId
}: {
  /** The goods that come back and those that are taken. */
  lines: () => readonly (FreeLine | ReturnedLine)[]
  /** Where they come back to, and are taken from. */
  storehouse: () => ReturnToSave['storehouse'] | null | undefined
  /** 0 or nothing: a walk-in customer. */
  clientId: () => Id | undefined
}) {
  const ofType = (wanted: number) => computed(() => totalsOf(lines().filter(({ type }) => type === wanted)))
  const refundSummary = ofType(ITEM_TYPE.REFUND)
  const exchangeGoodsSummary = ofType(ITEM_TYPE.SALE)
  const summary = computed(() => settledTotals(refundSummary.value, exchangeGoodsSummary.value))

  /** With the balance as screens show it; null for nobody, without an id for a walk-in customer. */
  const clientDetail = shallowRef<Partial<Member> | null>(null)
  const clientPointRule = shallowRef<Partial<ClientPointRule>>({})
  const orderDetail = shallowRef<Partial<DocumentSaler>>({})
  const refundParams = shallowRef<RefundSettlement>({ refundAccountList: [], reasonType: 5, remark: '' })
  const availableBalanceInfo = shallowRef<AvailableBalanceInfo>({})
  const printAfterRefund = ref(false)
  const rechargeVisible = ref(false)
  const newestMember = latest()
  const record = neededAnswer('会员信息', '本单不会带出会员的余额、积分规则和销售员。')
  /** False while the record of whoever is chosen is still to come. */
  const isMemberKnown = ref(false)
  const newestBalance = latest()

  const applyDefaultSaler = () => void (orderDetail.value = defaultSaler('return', clientDetail.value ?? {}))

  /** False when another member was chosen meanwhile. A failure leaves who was there. */
  async function loadMember(id: Id | undefined, { keepSaler = false } = {}) {
    const isNewest = newestMember()
    // Also when the member can't be loaded.
    if (!orderDetail.value.saler) applyDefaultSaler()
    if (id) {
      const { member, pointRule } = await memberRecord(id)
      if (!isNewest()) return false
      clientDetail.value = member
      clientPointRule.value = pointRule ?? {}
    } else {
      clientDetail.value = {}
      clientPointRule.value = {}
    }
    if (!keepSaler) applyDefaultSaler()
    isMemberKnown.value = true
    return true
  }

  /** False when that can't be had; whoever waits for it is told why. */
  async function getAvailableBalance(tell = (_message: string) => {}) {
    const isNewest = newestBalance()
    const amount = money(summary.value.trueAmount).toNumber()
    const request = getClientOrdersAvailableBalance({
      clientId: clientId() || '',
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
    const reply = await yesTo(request, '会员余额查询失败，请重试', tell)
    if (isNewest() && reply?.object) availableBalanceInfo.value = reply.object
    return Boolean(reply?.object)
  }

  /** The balance can pay more now, or less: what it could before says nothing. */
  async function recharged() {
    void loadMember(clientDetail.value?.id, { keepSaler: true }).catch(() => {})
    availableBalanceInfo.value = {}
    if (companySetting('clientBalanceUseRestrict')) await getAvailableBalance()
  }
  onScopeDispose(on('balancesChanged', () => void (clientDetail.value?.id && recharged())))

  /** Another warehouse of the same shop has the same accounts: what was typed beside them stays. */
  const storeId = computed(() => storehouse()?.storeId ?? undefined)
  const refundOptions = computed(() => sortAccountList({ storeId: storeId.value, clientId: clientId() }))
  /** The account that this cashier starts with; "" for none. */
  const defaultAccountId = computed(
    (): Id => defaultAccountOf(useRetailCashierConfig().getRetailCashierConfig())?.id ?? ''
  )

  return {
    summary,
    refundSummary,
    exchangeGoodsSummary,
    refundOptions,
    defaultAccountId,
    clientId,
    clientDetail,
    clientPointRule,
    orderDetail,
    refundParams,
    availableBalanceInfo,
    printAfterRefund,
    rechargeVisible,
    isMemberKnown,
    loadMember,
    /** To be called when the return opens for somebody: the settlement needs their record. */
    begin(known = () => {}) {
      isMemberKnown.value = false
      return record.ask(async () => isMemberKnown.value || loadMember(clientId() || undefined), known)
    },
    mayGoOn: record.mayGoOn,
    getAvailableBalance,
    /** Nobody is chosen any more. */
    clearMember() {
      newestMember()
      isMemberKnown.value = true
      clientDetail.value = null
      clientPointRule.value = {}
      orderDetail.value = signedInSaler()
    },
    reset() {
      newestMember()
      record.forget()
      isMemberKnown.value = false
      newestBalance()
      clientDetail.value = null
      clientPointRule.value = {}
      orderDetail.value = {}
      availableBalanceInfo.value = {}
      rechargeVisible.value = false
    },

    /** What the settlement popup is given, and what it tells. */
    settlement: computed(() => ({
      summary: summary.value,
      refundSummary: refundSummary.value,
      exchangeGoodsSummary: exchangeGoodsSummary.value,
      clientDetail: clientDetail.value,
      orderDetail: orderDetail.value,
      refundOptions: refundOptions.value,
      defaultAccountId: defaultAccountId.value,
      availableBalanceInfo: availableBalanceInfo.value,
      getAvailableBalance
    })),
    settlementEvents: {
      selectSaler(saler: DocumentSaler['saler'] | undefined, salerInfo: string) {
        orderDetail.value = saler ? { saler, salerInfo } : {}
      },
      updateRefundData: (settlement: RefundSettlement) => void (refundParams.value = settlement),
      printChange: (isOn: boolean) => void (printAfterRefund.value = isOn),
      recharge: () => void (rechargeVisible.value = true)
    },
    recharged,
    /** The most that the balance can pay, as it stands now. */
    async payableBalance() {
      await loadMember(clientId(), { keepSaler: true }).catch((error: unknown) => {
        tellNoMember(error)
        throw error
      })
      return refundParams.value.balanceUse?.calcBalance ?? clientDetail.value?.balance
    },

    /** The whole of it as it is sent; nothing, which is said, while it isn't known where the goods go. */
    request(own: Pick<ReturnToSave, 'header' | 'lines' | 'authCode' | 'document'>) {
      const chosen = storehouse()
      if (!chosen) return void showText('请选择仓库')
      return returnRequest({
        ...own,
        clientId: clientId() || 0,
        storehouse: chosen,
        summary: summary.value,
        settlement: refundParams.value,
        saler: orderDetail.value
      })
    }
  }
}
export type ReturnDocument = ReturnType<typeof useReturnDocument>
