import { ref, watch } from 'vue'
import type { GoodsVO } from '@/api/goods'
import { confirmed } from '@/core/base/messages'
import { whenOnShow } from '@/core/base/pages/navigation'
import { hasSeveralSkus } from '@/widgets/sku/skuOptions'
import type { Settled } from './bundles/settled'
import { CLOSE_FORM_FIRST } from './panels'

/** Goods that the shop has, but nobody has entered yet: they are made in a popup and go on into the cart. */
export function useNewGoods({ panels, skuPopup, identity }: Settled) {
  /** The form for new goods: nothing until it is first wanted. */
  const visible = ref<boolean>()
  /** The code that nobody knew. */
  const barcode = ref('')
  watch(identity.saleId, () => void (visible.value &&= false))

  function open(code = '') {
    if (!panels.mayChange(CLOSE_FORM_FIRST)) return
    barcode.value = code
    visible.value = true
  }
  return {
    visible,
    barcode,
    open,
    /** True when the cashier goes on to make them. */
    async offer(code: string, message = `找不到 ${code} 的商品,是否新增？`) {
      const agreed = (await whenOnShow('CashRegister')) && (await confirmed({ message, confirmButtonText: '立即新增' }))
      if (agreed) open(code)
      return agreed
    },
    take(goods: GoodsVO) {
      const picked = { ...goods, goodId: goods.id, imagine: goods.imgUrl, multipleProp: hasSeveralSkus(goods) }
      // What is being chosen in the popup stays there.
      return skuPopup.selectGoods(picked, skuPopup.choose)
    }
  }
}
export type NewGoods = ReturnType<typeof useNewGoods>
