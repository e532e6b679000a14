import { ref, shallowRef } from 'vue'
import { showText } from '@/core/base/messages'
import { findBoughtSku, isSamePromotion } from '@/core/trade/cart'
import { promotionRefusal } from '@/core/trade/promotionPicker'
import type { CartSku, SalesPromotionDTO } from '@/core/trade/types'
import type { Sale } from '@/sale/sale'

/** The cashier changes the promotion that a SKU of the cart takes part in, or takes it out of all. */
export function usePromotionChoice({ panels, cart, prices, cartPrices }: Sale) {
  const activitySelectPopupVisible = ref(false)
  const tempSkuInfo = shallowRef<CartSku>()

  function setSkuPromotion(sku: CartSku, promotion?: SalesPromotionDTO) {
    const refusal = promotionRefusal(sku, promotion)
    if (refusal) return showText(refusal)
    // What is ticked already changes nothing: a piece of a held order would lose what was taken off it.
    if (promotion ? isSamePromotion(promotion, sku.promotionActivity) : sku.promotionOptOut) return
    const chosen = { promotionActivity: promotion ?? {}, promotionOptOut: !promotion, isProvisional: true }
    // At the prices that are known, at once: the row then moves to its new group only once.
    cart.change((list) =>
      list.map((line) => {
        if (!line.skuList.includes(sku)) return line
        return {
          ...line,
          skuList: line.skuList.map((one) => (one === sku ? prices.repriced(line, { ...sku, ...chosen }) : one))
        }
      })
    )
    // Whoever settles asks again.
    cartPrices.updatePromotionListPrice([sku]).catch(() => {})
  }

  return {
    activitySelectPopupVisible,
    tempSkuInfo,
    openActivitySelectPopup(sku: CartSku) {
      if (!panels.mayChange('请先取消收银，再切换活动')) return
      tempSkuInfo.value = sku
      activitySelectPopupVisible.value = true
    },
    selectActivityAndClose(promotion?: SalesPromotionDTO) {
      activitySelectPopupVisible.value = false
      // The SKU as it is now: its price may have arrived meanwhile.
      const sku = tempSkuInfo.value && findBoughtSku(cart.cartList.value, tempSkuInfo.value)
      if (sku) setSkuPromotion(sku, promotion)
    }
  }
}
