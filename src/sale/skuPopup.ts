import { computed, nextTick, ref, shallowRef, watch } from 'vue'
import type { GoodsRow } from '@/api/goods'
import { showFail, showText } from '@/core/base/messages'
import type { CartLine, CartSku } from '@/core/trade/types'
import { UNIFORM } from '@/core/store/shades'
import { hasSeveralSkus, usableColors, usableSizes } from '@/widgets/sku/skuOptions'
import type { SkuSelection } from '@/widgets/sku/useSkuStock'
import type { Priced } from './bundles/priced'
import { CLOSE_FORM_FIRST } from './panels'

/** One style as the goods panel, a scan or the cart brings it. */
export type ChosenStyle = Omit<CartLine, 'skuList'> &
  Partial<Pick<GoodsRow, 'currentNumber' | 'availableNumber'>> & { imgUrl?: string }

const firstSku = (picked: ChosenStyle) => ({
  colorId: usableColors(picked)[0]?.id ?? 0,
  sizeId: usableSizes(picked)[0]?.id ?? 0
})

interface Opening {
  since?: number
  searched?: SkuSelection
}

/**
 * Which goods the SKU popup shows, and where it starts. What may take the place of those on show:
 *
 *   on show                       tapped goods     a scan that needs its colour     a scan that is in the cart
 *   only looked at                yes              afterwards                       yes, unless it's older
 *   a finger lies on them         yes              afterwards                       no
 *   chosen by hand, undecided     yes              afterwards                       no
 *   scanned, undecided            yes; they wait   afterwards                       no
 *
 * A new sale closes it, unless something is undecided.
 */
export function useSkuPopup({ identity, panels, cartPrices, lookups }: Priced) {
  const visible = ref(false)
  const goods = shallowRef<ChosenStyle | null>(null)
  /** `isMeant`: this very piece was tapped or searched for; otherwise it is only the first of its goods. */
  const initSku = shallowRef<(SkuSelection & { isMeant: boolean }) | null>(null)
  /** The cart's own SKU that the cashier has tapped. */
  const editedSku = shallowRef<CartSku | null>(null)

  /** Counts what the cashier does. */
  let time = 0
  /** When the goods on show came, or came into the cart: what was scanned before that doesn't take their place. */
  let shownAt = 0
  /** The cashier has laid a finger on them since: nothing takes their place. */
  let isInHand = false
  /** Scanned goods of several colours or sizes, while others are on show, or the till is busy. */
  const waiting: ChosenStyle[] = []
  const wait = (picked: ChosenStyle) =>
    waiting.some(({ goodsSn }) => goodsSn === picked.goodsSn) ? 0 : waiting.push(picked)
  /** What is on show isn't in the cart as the cashier wants it. Who has brought it there? */
  let undecided: 'scan' | 'hand' | undefined
  // Who had only looked at a piece of the last sale would put it into the next one.
  watch(identity.saleId, () => void (undecided || (visible.value = false)))
  lookups.isMissing(() => ((visible.value && undecided) || waiting.length ? '请先选好商品的颜色和尺码，或关闭' : ''))

  /**
   * Opens the popup; `sku` is the cart's own record of a row that was tapped there, `searched` the piece that was searched
   * for. False: not now, which is said.
   */
  function showGoodsDetail(picked: ChosenStyle, sku?: CartSku, { since = ++time, searched }: Opening = {}) {
    if (sku?.isGift) {
      cartPrices.activeSkuItem.value = sku
      return true
    }
    if (!panels.mayChange(CLOSE_FORM_FIRST)) return false
    const before = goods.value
    if (visible.value && undecided === 'scan' && before && before.goodsSn !== picked.goodsSn) wait(before)
    undecided = sku ? undefined : 'hand'
    shownAt = since
    isInHand = false
    goods.value = picked
    editedSku.value = sku ?? null
    const meant = sku ?? searched
    const { colorId, sizeId } = meant ?? firstSku(picked)
    // A record of its own each time: the popup starts anew.
    initSku.value = { colorId, sizeId, isMeant: Boolean(meant) }
    return (visible.value = true)
  }

  function showScanned(picked: ChosenStyle) {
    const isShown = showGoodsDetail(picked)
    if (isShown) undecided = 'scan'
    return isShown
  }
  /** One of several colours or sizes: at once, or after the goods on show. */
  function choose(picked: ChosenStyle) {
    if (!visible.value && !panels.busyWith.value) return void showScanned(picked)
    wait(picked)
    if (visible.value) showText(`${picked.name ?? ''}还需选择颜色和尺码，请先选好或关闭当前商品`)
  }
  const isFree = () => !visible.value && !panels.busyWith.value && !panels.isFormShown.value
  watch(isFree, async () => {
    await nextTick()
    if (isFree() && waiting.length) showScanned(waiting.shift()!)
  })

  return {
    visible,
    goods,
    initSku,
    editedSku,
    colorList: computed(() => usableColors(goods.value ?? {})),
    sizeList: computed(() => usableSizes(goods.value ?? {})),
    showGoodsDetail,
    /** The cashier lays a finger on the popup. */
    hold: () => void (isInHand = true),
    /** The cashier changes something in the popup. */
    touch() {
      isInHand = true
      undecided ??= 'hand'
    },
    /** The piece is in the cart as the popup shows it. */
    decided() {
      undecided = undefined
      isInHand = false
      shownAt = ++time
    },
    choose,
    /** To be called with a scan. */
    scanned() {
      const since = ++time
      return {
        choose,
        /** The scanned piece is in the cart: who only looks at another sees it. What has been set or tapped stays. */
        follow: (picked: ChosenStyle, sku?: CartSku) =>
          void (visible.value && !undecided && !isInHand && since > shownAt && showGoodsDetail(picked, sku, { since }))
      }
    },

    /** Goods that were tapped: their only SKU goes into the cart; of several the cashier chooses in the popup. */
    async selectGoods(picked: ChosenStyle, show: (picked: ChosenStyle) => unknown = showGoodsDetail) {
      if (!panels.mayChange(CLOSE_FORM_FIRST)) return
      const [color] = usableColors(picked)
      const [size] = usableSizes(picked)
      if (!picked.isCodeLess && !color) return showFail('当前商品无可用颜色')
      if (!picked.isCodeLess && !size) return showFail('当前商品无可用尺码')
      if (picked.multipleProp ?? hasSeveralSkus(picked)) return void show(picked)
      const { id: colorId, name: colorName } = color ?? UNIFORM.color
      const { id: sizeId, name: sizeName } = size ?? UNIFORM.size
      await cartPrices
        .addSingleSkuToCart({ ...picked, colorId, colorName, sizeId, sizeName })
        .catch(() => showFail('添加购物车失败'))
    }
  }
}
export type SkuPopup = ReturnType<typeof useSkuPopup>
