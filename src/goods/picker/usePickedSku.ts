import { omit, pickBy } from 'es-toolkit'
import { computed, ref, shallowRef, watch } from 'vue'
import { isSameId } from '@/core/base/ids'
import { latest } from '@/core/base/latest'
import { showFail, whileBusy } from '@/core/base/messages'
import { isGiven, moneyText } from '@/core/base/money'
import { setByHand, withHandPrices } from '@/core/trade/manualPrices'
import type { PickedGoodsLine } from '@/core/trade/pickedLine'
import { stockBy } from '@/core/trade/stock'
import type { HandPrices } from '@/core/trade/types'
import { otherPrices } from '@/terms/otherPrices'
import { useSkuPrice } from '@/terms/useSkuPrice'
import { countStock, type SkuSelection } from '@/widgets/sku/useSkuStock'
import type { PickerProps } from './pickerProps'
import { lineOf, type GoodsPicker, type OpenedStyle } from './useGoodsPicker'
import { usePickerContext } from './usePickedPrices'

const NOTHING = { id: '', name: '' }

/** The SKU that the picker's popup shows: how many, and for how much. It is picked as it stands there. */
export function usePickedSku(
  opened: () => OpenedStyle,
  { picked, basis, addSkuToCart, resetGoodsClientPoint }: GoodsPicker,
  document: PickerProps
) {
  const context = usePickerContext(document)
  const prices = useSkuPrice(() => context.value)
  const gettingPrice = ref(false)
  const getPriceFail = ref(false)
  let clientPointState: number | undefined

  const selection = shallowRef<SkuSelection>({})
  const skuListInCart = computed(
    () => picked.selectGoodsMap.value.find(({ goodsSn }) => goodsSn === opened().goods.goodsSn)?.skuList ?? []
  )
  const heldSku = computed(() => {
    const { colorId, sizeId } = selection.value
    return skuListInCart.value.find((sku) => isSameId(sku.colorId, colorId) && isSameId(sku.sizeId, sizeId))
  })

  const currentSku = shallowRef<PickedGoodsLine>()
  /** What the cashier has set for it: the price may come later. */
  let ownPrices: HandPrices | undefined
  const quantity = ref(1)

  /** At the price that it is picked for already, or at today's. */
  function buildCurrentSku() {
    const { goods, colors, sizes } = opened()
    const color = colors.find(({ id }) => isSameId(id, selection.value.colorId)) ?? NOTHING
    const size = sizes.find(({ id }) => isSameId(id, selection.value.sizeId)) ?? NOTHING
    const line = { ...lineOf(goods, color, size), multipleProp: true, clientPointState }
    if (!document.enablePrice) return void (currentSku.value = line)
    const { price, discount, truePrice, clientItemPrice, storePrice } = heldSku.value ?? {}
    const held = pickBy({ price, discount, truePrice, clientItemPrice, storePrice }, isGiven)
    currentSku.value = withHandPrices({ ...line, ...prices.getSkuPrice(line, { silent: true }), ...held }, ownPrices)
  }

  function begin(chosen: SkuSelection) {
    selection.value = chosen
    ownPrices = undefined
    quantity.value = heldSku.value ? picked.quantityOf(heldSku.value) : 1
    buildCurrentSku()
  }

  const newest = latest()
  async function askPrices() {
    if (!document.enablePrice) return
    const isNewest = newest()
    const { goodsSn } = opened().goods
    gettingPrice.value = true
    getPriceFail.value = false
    try {
      await prices.updateSingleGoodsPrice(goodsSn)
      if (!isNewest()) return
      clientPointState = prices.clientPointStateOf(goodsSn)
      resetGoodsClientPoint(goodsSn, clientPointState)
    } catch {
      if (isNewest()) getPriceFail.value = true
    } finally {
      if (isNewest()) {
        gettingPrice.value = false
        buildCurrentSku()
      }
    }
  }
  let asked = Promise.resolve()
  const getGoodsPriceInfo = () => (asked = askPrices())

  function select(chosen: SkuSelection) {
    if (chosen.colorId !== undefined && chosen.sizeId !== undefined) begin(chosen)
    else selection.value = chosen
  }
  watch(
    opened,
    ({ initSku }) => {
      clientPointState = undefined
      begin(initSku)
      void getGoodsPriceInfo()
    },
    { immediate: true }
  )

  const stockNumber = computed(() => {
    const { goods, stock } = opened()
    const { colorId, sizeId } = selection.value
    if (colorId === undefined && sizeId === undefined) return stockBy(goods, basis.value)
    return countStock(stock, selection.value, basis.value)
  })

  return {
    selection,
    select,
    quantity,
    currentSku,
    heldSku,
    skuListInCart,
    stockNumber,
    gettingPrice,
    getPriceFail,
    getGoodsPriceInfo,
    otherPrices: computed(() =>
      currentSku.value ? otherPrices(currentSku.value, document.clientDetail?.clientItemName, prices) : []
    ),
    setPrices(now: HandPrices) {
      const { price, discount = 100, truePrice } = currentSku.value!
      const shown = { price: moneyText(price), discount, truePrice: moneyText(truePrice), setByHand: ownPrices }
      const { setByHand: set, ...priced } = setByHand(shown, now)
      ownPrices = set
      currentSku.value = { ...currentSku.value!, ...priced }
    },

    /** False when something is missing. */
    async add() {
      const { colorId, sizeId } = selection.value
      // A discount is taken from the piece's own price.
      while (gettingPrice.value && ownPrices) await whileBusy('正在获取商品价格信息...', () => asked)
      if (quantity.value < 0) return showFail('商品数量不能小于0')
      if (colorId === undefined || sizeId === undefined) return showFail('请选择颜色和尺码')
      const { stock } = opened()
      // What it shows is nobody's price then, unless somebody has typed one: its own follows.
      const owesPrice = (gettingPrice.value || getPriceFail.value) && !ownPrices && !isGiven(heldSku.value?.price)
      addSkuToCart({
        ...(owesPrice ? omit(currentSku.value!, ['price', 'discount', 'truePrice']) : currentSku.value!),
        currentNumber: stockNumber.value,
        number: countStock(stock, selection.value, ''),
        availableNumber: countStock(stock, selection.value, 'availableNumber'),
        [document.quantityAlias ?? 'quantity']: quantity.value
      })
      return true
    }
  }
}
export type PickedSku = ReturnType<typeof usePickedSku>
