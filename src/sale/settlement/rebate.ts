import { debounce } from 'es-toolkit'
import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { type ConsumeBackResult, getConsumeBackResult } from '@/api/register'
import { accepted } from '@/core/base/backend/reply'
import { latest } from '@/core/base/latest'
import { setErrorAliLog } from '@/core/base/log'
import { isGiven, moneyText } from '@/core/base/money'
import { getListPictureUrl } from '@/core/base/pictures'
import { consumeBackRuleText } from '@/core/trade/rebates'
import { buildSaleParts } from '@/core/trade/saleRequest'
import type { CartLine, CartSku } from '@/core/trade/types'
import type { Balance } from './balance'
import type { Due } from './due'
import type { SaleRecord } from './saleRecord'

/** Goods that count for the money back. */
export interface RebateGoodsRow {
  id?: number | string
  name: string
  goodsSn: string
  spec: string
  quantity?: number
  amount: string
  imagine: string
}

const keyOf = (...parts: unknown[]) => parts.map((part) => part ?? '').join('-')
const pictureOf = (path?: string) => (path ? (getListPictureUrl(path) ?? '') : '')

/** What the sale will earn the member: money back, or coupons. */
export function useRebate({
  panels,
  cart,
  header,
  customer,
  balance,
  record
}: Due & { balance: Balance; record: SaleRecord }) {
  const result = shallowRef<ConsumeBackResult>({})
  /** The backend has yet to say what this order earns: it wasn't asked, hasn't answered, or has refused to. */
  let isAwaited = true
  const back = computed(() => result.value.consumeBackAmountResult)
  const gift = computed(() => result.value.consumeBackCouponResult)
  /** The cashier's answers; they stay from sale to sale. */
  const consumeRebateEnabled = ref(true)
  const consumeCouponGiftEnabled = ref(true)

  const rebateDetailPopupVisible = ref(false)
  const rebateDetailPopupType = ref<'rebate' | 'couponGift'>('rebate')

  const showRebateCashbackRow = computed(() => Boolean(back.value))
  const showRebateCouponGiftRow = computed(() => Boolean(gift.value))
  const previewRebateCashbackAmount = computed(() => {
    const { rebateAmount, cashbackAmount, consumeBackAmount } = result.value
    const amounts = back.value ? [back.value.consumeBackAmount] : [rebateAmount, cashbackAmount, consumeBackAmount]
    return amounts.find(isGiven) ?? null
  })
  const previewCouponGiftList = computed(() => gift.value?.couponList ?? [])

  const cartSkus = () => cart.cartList.value.flatMap((line) => line.skuList.map((sku) => ({ line, sku })))
  const specOf = (sku: CartSku | undefined, between: string) =>
    [sku?.colorName, sku?.sizeName].filter(Boolean).join(between)
  const rewarded = (): RebateGoodsRow[] => {
    const inCart = new Map(
      cartSkus().map((one): [string, { line: CartLine; sku: CartSku }] => [
        keyOf(one.line.goodsSn, one.sku.colorId, one.sku.sizeId),
        one
      ])
    )
    return (back.value?.wholesaleOrdersDtVOList ?? []).map((row) => {
      const { line, sku } = inCart.get(keyOf(row.goodsSn, row.colorId, row.sizeId)) ?? {}
      return {
        id: row.id,
        name: line?.name || row.goodName || '--',
        goodsSn: line?.goodsSn || row.goodsSn || '--',
        spec: specOf(sku, ' ') || row.specText || '--',
        quantity: row.quantity ?? sku?.quantity,
        amount: moneyText(row.actualPayment ?? sku?.trueAmount),
        imagine: pictureOf(line?.imagine || row.imagine)
      }
    })
  }
  const bought = (): RebateGoodsRow[] =>
    cartSkus()
      .filter(({ sku }) => !sku.isGift)
      .map(({ line, sku }) => ({
        name: line.name ?? '',
        goodsSn: line.goodsSn,
        spec: specOf(sku, '/'),
        quantity: sku.quantity,
        amount: moneyText(sku.trueAmount),
        imagine: pictureOf(line.imagine)
      }))

  const newest = latest()
  function clear() {
    newest()
    result.value = {}
    isAwaited = true
  }

  /** Nothing without a member, without a shop, or while prices have yet to be put right. */
  function question() {
    const { id, name, clientName } = customer.clientDetail.value
    const storeId = header.orderDetail.value.depot?.storeId
    if (!id || storeId == null) return undefined
    const { parts } = buildSaleParts('sale', record.saleRecord())
    if (!parts) return undefined
    const { order, goods, orderPromotions } = parts
    const { finalTotalAmount } = order
    const amounts = {
      totalNeedAmount: finalTotalAmount,
      totalRealAmount: finalTotalAmount,
      finalAmount: finalTotalAmount
    }
    const ordersUesBalance = record.ordersUesBalance()
    return {
      clientVO: { id: Number(id) },
      comStoreVO: { id: storeId },
      goods,
      order: { ...order, ...amounts, clientName: name || clientName || '' },
      orderPromotions,
      ...(ordersUesBalance?.balance && { ordersUesBalance })
    }
  }

  /** While no account is chosen, a preview on show stays: picking one asks anew. */
  const isWaiting = () =>
    !header.orderDetail.value.payment.length && (showRebateCashbackRow.value || showRebateCouponGiftRow.value)

  const ask = debounce(async () => {
    if (isWaiting()) return
    const body = question()
    if (!body) {
      clear()
      isAwaited = false
      return
    }
    const isNewest = newest()
    try {
      const { object } = accepted(await getConsumeBackResult(body))
      if (!isNewest()) return
      result.value = object ?? {}
      isAwaited = false
    } catch (error) {
      if (!isNewest()) return
      result.value = {}
      isAwaited = true
      setErrorAliLog('getConsumeBackResult', { error: String((error as Error)?.message ?? error) })
    }
  }, 300)
  onScopeDispose(ask.cancel)
  const fetchConsumeBackResult = () => void (isWaiting() || ask())
  watch([() => header.orderDetail.value.payment, balance.noUseGiftBalance], fetchConsumeBackResult)

  return {
    consumeRebateEnabled,
    consumeCouponGiftEnabled,
    showRebateCashbackRow,
    showRebateCouponGiftRow,
    rebateDetailPopupVisible,
    rebateDetailPopupType,
    previewRebateCashbackAmount,
    previewCouponGiftList,
    previewCouponRuleVO: computed(() => gift.value?.couponRuleVO ?? null),
    previewCouponGiftResultObj: computed(() => gift.value ?? null),
    previewCouponGiftInfo: computed(() => ({
      ruleHint: result.value.couponGiftInfo?.ruleHint || result.value.ruleHint || ''
    })),
    rebateCellCashbackHint: computed(() =>
      previewRebateCashbackAmount.value === null ? '' : `返现${moneyText(previewRebateCashbackAmount.value)}`
    ),
    rebateCellCouponCountHint: computed(() =>
      previewCouponGiftList.value.length ? `赠送${previewCouponGiftList.value.length}张` : ''
    ),
    rebateDetailConsumeAmountText: computed(() => {
      const counted = rebateDetailPopupType.value === 'rebate' ? back.value : gift.value
      return moneyText(
        isGiven(counted?.consumeAmount) ? counted.consumeAmount : cart.cartListAmount.value.totalTrueAmount
      )
    }),
    rebateDetailRebateRuleDesc: computed(
      () => (back.value && consumeBackRuleText(back.value.consumeBackPromotion, back.value)) || '--'
    ),
    rebatePopupGoodsList: computed(() =>
      rebateDetailPopupType.value === 'rebate' && rewarded().length ? rewarded() : bought()
    ),
    openRebateDetailPopup(mode: 'rebate' | 'couponGift') {
      rebateDetailPopupType.value = mode
      rebateDetailPopupVisible.value = true
    },
    /** The cashier's answers, as far as the sale earns anything. A member loses nothing where that isn't known yet. */
    rebateAnswers() {
      const mayEarn = isAwaited && panels.isFormShown.value && customer.hasMember.value
      return {
        ...((mayEarn || showRebateCashbackRow.value) && { consumeBackBalanceStatus: consumeRebateEnabled.value }),
        ...((mayEarn || showRebateCouponGiftRow.value) && { consumeBackCouponStatus: consumeCouponGiftEnabled.value })
      }
    },
    fetchConsumeBackResult,
    /** Another cart, another member: what was promised is void. */
    clear
  }
}
