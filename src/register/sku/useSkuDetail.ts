import { pick } from 'es-toolkit'
import { computed, ref, shallowRef, watch } from 'vue'
import { isGiven } from '@/core/base/money'
import { isSameId } from '@/core/base/ids'
import { latest } from '@/core/base/latest'
import { showFail, showSpinnerAfter, showText, whileBusy } from '@/core/base/messages'
import { isGiftLine, isSamePromotion, isSameSku, skuKey } from '@/core/trade/cart'
import {
  type JoinRule,
  pickChosenPromotionFirst,
  pickDefaultPromotion,
  promotionRefusal
} from '@/core/trade/promotionPicker'
import { setByHand, withHandPrices } from '@/core/trade/manualPrices'
import { stockBy } from '@/core/trade/stock'
import type { CartSku, HandPrices, SalesPromotionDTO } from '@/core/trade/types'
import { useRetailCashierConfig } from '@/core/store/cashierConfig'
import { companySetting, stockBasis } from '@/core/store/companySettings'
import type { Sale } from '@/sale/sale'
import { useSkuPrice } from '@/terms/useSkuPrice'
import { useSkuStock, type SkuSelection } from '@/widgets/sku/useSkuStock'

const SOLD_OUT = '当前商品库存不足！'

/** As set by hand, when there were so many in the cart: those that have come since are added. */
interface Quantity {
  wanted: number
  before: number
}

/** The SKU that the popup shows: what it costs, which promotion it joins, how many there are; and its way into the cart. */
export function useSkuDetail({ identity, skuPopup, context, cart, cartPrices, promotions, header, panels }: Sale) {
  const { goods, visible, initSku, colorList, sizeList } = skuPopup
  const prices = useSkuPrice(() => context.value)

  const selection = shallowRef<SkuSelection>({})
  const isComplete = computed(() => selection.value.colorId !== undefined && selection.value.sizeId !== undefined)
  const chosenKey = () => ({
    goodsSn: goods.value?.goodsSn ?? '',
    colorId: selection.value.colorId ?? '',
    sizeId: selection.value.sizeId ?? ''
  })

  const skuListInCart = computed(
    () => cart.cartList.value.find((line) => line.goodsSn === goods.value?.goodsSn && !isGiftLine(line))?.skuList ?? []
  )
  const cartListSku = computed(() => skuListInCart.value.find((sku) => isSameSku(sku, chosenKey())))

  const isStockEnforced = computed(
    () => !companySetting('saleNegativeStore') && Boolean(header.storehouse.value) && !goods.value?.isCodeLess
  )
  const isStockShown = computed(() => Boolean(useRetailCashierConfig().getRetailCashierConfig().showGoodsSku))
  const stock = useSkuStock(() => {
    const storehouseId = header.storehouse.value?.val
    if (!visible.value || !goods.value || goods.value.isCodeLess || !storehouseId) return null
    return isStockShown.value || isStockEnforced.value ? { goodsSn: goods.value.goodsSn, storehouseId } : null
  })

  const gettingPrice = ref(false)
  const getPriceFail = ref(false)
  const clientPointState = ref<number>()
  /** What each colour and size may join: read for all at once, so that a tap on one needs no answer. */
  const offers = shallowRef(new Map<string, SalesPromotionDTO[]>())
  /** The cashier's choice, or what came of it; an empty record for 不参与活动. */
  let currentPromotion: SalesPromotionDTO | undefined
  /** What the cashier has set and not put into the cart yet: no reply changes it. */
  let edits: { quantity?: Quantity; setByHand?: HandPrices; isPromotionChosen?: boolean } = {}

  const inCartNow = () => cartListSku.value?.quantity ?? 0
  const wantedNow = () => edits.quantity && edits.quantity.wanted + Math.max(0, inCartNow() - edits.quantity.before)

  const currentSku = shallowRef<CartSku>()

  /** What the shown SKU joins, as things are now: also where its offers and prices are still on their way. */
  function joinRule(): JoinRule {
    const [wanted, onPanel] = [currentPromotion, promotions.currentSelectPromotionActivity.value]
    const join =
      cartPrices.joinRuleOf(chosenKey()) ?? ((offered, plain) => pickDefaultPromotion(offered, onPanel, plain))
    return (offered, plain) => {
      if (wanted && !wanted.id) return {}
      const isOffered = wanted && offered.some((one) => isSamePromotion(one, wanted))
      return isOffered ? pickChosenPromotionFirst(offered, wanted, plain) : join(offered, plain)
    }
  }

  /** What a piece of the cart costs there: that holds while it stays in its promotion. */
  function priceInCart(promotion?: SalesPromotionDTO) {
    const before = cartListSku.value
    return before && !before.isProvisional && isSamePromotion(before.promotionActivity, promotion)
      ? pick(before, ['price', 'discount', 'truePrice', 'clientItemPrice', 'storePrice'])
      : undefined
  }

  /** Works the shown SKU out from what is known. One that is in the cart shows as it is there, once it has its price. */
  function setCurrentSku() {
    if (!goods.value) return void (currentSku.value = undefined)
    const key = chosenKey()
    const before = cartListSku.value
    const ownPrices = 'setByHand' in edits ? edits.setByHand : before?.setByHand
    const isOffered = isComplete.value && context.value.isChosen
    const lstSalesPromotionDTO = isOffered ? (offers.value.get(skuKey(key)) ?? before?.lstSalesPromotionDTO ?? []) : []
    if (!edits.isPromotionChosen && (before?.promotionActivity?.id || before?.promotionOptOut))
      currentPromotion = before.promotionActivity ?? {}

    const wanted = { ...goods.value, ...key, clientPointState: clientPointState.value }
    const plain = prices.getSkuPrice(wanted, { silent: true })
    const isPlainInCart = !edits.isPromotionChosen && priceInCart({})
    const promotionActivity = ownPrices || isPlainInCart ? {} : joinRule()(lstSalesPromotionDTO, plain)
    const promotionOptOut = Boolean(currentPromotion && !currentPromotion.id)
    if (promotionActivity.id) currentPromotion = promotionActivity
    const today = prices.getSkuPrice({ ...wanted, promotionActivity })

    const sku = {
      ...key,
      name: goods.value.name,
      colorName: colorList.value.find(({ id }) => isSameId(id, key.colorId))?.name ?? before?.colorName ?? '',
      sizeName: sizeList.value.find(({ id }) => isSameId(id, key.sizeId))?.name ?? before?.sizeName ?? '',
      multipleProp: goods.value.multipleProp,
      ...today,
      ...priceInCart(promotionActivity),
      quantity: wantedNow() ?? before?.quantity ?? (isComplete.value ? 1 : 0),
      lstSalesPromotionDTO,
      promotionActivity,
      promotionOptOut
    }
    currentSku.value = { ...withHandPrices(sku, ownPrices), setByHand: ownPrices }
  }

  const newest = latest()
  let hideNotice = () => {}
  async function getGoodsPriceInfo() {
    if (!goods.value) return
    const isNewest = newest()
    hideNotice()
    const { goodsSn, isCodeLess } = goods.value
    if (cart.isEmpty.value) promotions.begin()
    getPriceFail.value = false
    gettingPrice.value = !isCodeLess
    if (isCodeLess) return setCurrentSku()
    hideNotice = showSpinnerAfter(800, '正在获取商品价格信息...')
    const skus = colorList.value.flatMap((color) =>
      sizeList.value.map((size) => ({ goodsSn, colorId: color.id, sizeId: size.id }))
    )
    try {
      const [reply, offered] = await Promise.all([
        prices.updateSingleGoodsPrice(goodsSn),
        promotions.candidatesOf(skus)
      ])
      if (!isNewest()) return
      getPriceFail.value = !reply?.goodsPricesList
      clientPointState.value = prices.clientPointStateOf(goodsSn)
      offers.value = offered
    } catch {
      if (isNewest()) getPriceFail.value = true
    } finally {
      if (isNewest()) {
        hideNotice()
        gettingPrice.value = false
        setCurrentSku()
      }
    }
  }

  function select(chosen: SkuSelection) {
    selection.value = chosen
    edits = {}
    if (isComplete.value) cartPrices.activeSkuItem.value = chosenKey()
    setCurrentSku()
  }

  /** What there is no choice about is chosen; the rest only where it is sure to be there, or is what somebody wants. */
  function preselected(): SkuSelection {
    const { colorId, sizeId, isMeant } = initSku.value ?? {}
    if (!isStockEnforced.value || isMeant) return { colorId, sizeId }
    return {
      colorId: colorList.value.length === 1 ? colorId : undefined,
      sizeId: sizeList.value.length === 1 ? sizeId : undefined
    }
  }
  function goodsChange() {
    offers.value = new Map()
    // A scanned piece may take the place of others: what was chosen for those isn't meant for it.
    currentPromotion = undefined
    clientPointState.value = goods.value?.clientPointState
    select(preselected())
    void getGoodsPriceInfo()
  }
  watch(initSku, goodsChange, { immediate: true })
  watch(visible, (isOpen) => {
    if (isOpen) return
    // What still comes would be taken for the cashier's choice in the next opening.
    newest()
    hideNotice()
    gettingPrice.value = false
    currentPromotion = undefined
  })
  watch(context, () => {
    if (!visible.value) return
    // Another customer, or another shop, has other promotions.
    offers.value = new Map()
    void getGoodsPriceInfo()
    setCurrentSku()
  })
  watch(
    () => header.storehouse.value?.val,
    // The register's own warehouse may come after the first tap.
    (_now, before) => void (visible.value && before !== undefined && select({}))
  )
  // What was chosen before anybody could tell whether there is any.
  watch(
    stock.isKnown,
    (isKnown) => {
      if (!isKnown || !isComplete.value || !isStockEnforced.value || stockNumber.value! > 0) return
      showFail(SOLD_OUT)
      select({})
    },
    { flush: 'sync' }
  )
  // Scanned once more, priced, or taken out.
  watch([selection, cartListSku], ([chosen, now], [chosenBefore, before]) => {
    if (!visible.value) return
    const { quantity } = edits
    if (quantity) quantity.before = Math.min(quantity.before, inCartNow())
    // Where nobody has set anything, the popup shows the piece that has just been scanned.
    const isMore = chosen === chosenBefore && now && now.quantity > (before?.quantity ?? 0)
    if (isMore && !Object.keys(edits).length) skuPopup.decided()
    setCurrentSku()
  })

  const stockNumber = computed(() => {
    const { colorId, sizeId } = selection.value
    if (colorId !== undefined || sizeId !== undefined) return stock.stockOf(selection.value)
    // Goods that were scanned don't know of any warehouse.
    return stockBy(goods.value, stockBasis()) || stock.stockOf({})
  })

  function refusal({ quantity, discount }: CartSku) {
    const { colorId, sizeId } = selection.value
    if (getPriceFail.value) return '获取价格信息失败，请先获取价格信息'
    if (quantity < 0) return '商品数量不能小于0'
    if (!quantity) return '商品数量不能为0'
    if (!isGiven(discount)) return '请输入折扣'
    if (Number(discount) < 0) return '折扣不能小于0'
    if (colorId === undefined && sizeId === undefined) return '请选择颜色和尺码'
    if (sizeId === undefined) return '请选择尺码'
    if (colorId === undefined) return '请选择颜色'
    return isStockEnforced.value && (stockNumber.value ?? 1) <= 0 ? SOLD_OUT : undefined
  }

  const setQuantity = (quantity: number) =>
    void (edits = { ...edits, quantity: { wanted: quantity, before: inCartNow() } })

  /** The SKU as the popup shows it; one of the cart takes the new values. Its price may still be on the way. */
  async function addSkuToCart(close = false): Promise<void> {
    const sku = currentSku.value
    if (!goods.value || !sku || !panels.mayChange()) return
    const reason = refusal(sku)
    if (reason) return showFail(reason)
    if (isStockEnforced.value && !stock.isKnown.value) {
      const isStill = identity.stillThis()
      const isKnown = await whileBusy('查询库存中...', stock.ask)
      // Where there is none, nothing is chosen any more.
      return isKnown && isStill() && isComplete.value ? addSkuToCart(close) : undefined
    }
    // What was known of another customer says nothing.
    const line = { ...goods.value, clientPointState: gettingPrice.value ? undefined : clientPointState.value }
    const isProvisional = gettingPrice.value && !priceInCart(sku.promotionActivity)
    cartPrices.setSku(line, { ...sku, isProvisional }, cartListSku.value, isProvisional ? joinRule() : undefined)
    edits = {}
    skuPopup.decided()
    if (close) visible.value = false
  }

  /** What the cashier does here keeps scanned pieces away. */
  const byHand =
    <Args extends unknown[]>(work: (...args: Args) => void) =>
    (...args: Args) => {
      skuPopup.touch()
      work(...args)
    }

  return {
    selection,
    select: byHand(select),
    skuListInCart,
    cartListSku,
    currentSku,
    stock,
    stockNumber,
    isStockEnforced,
    isStockShown,
    gettingPrice,
    getPriceFail,
    getGoodsPriceInfo,
    getCustomPricePopoverList: prices.getCustomPricePopoverList,

    setQuantity: byHand((quantity: number) => {
      setQuantity(quantity)
      if (currentSku.value) currentSku.value = { ...currentSku.value, quantity }
    }),

    /** A price, a discount, or what the customer pays. */
    setPrices: byHand((now: HandPrices) => {
      if (!currentSku.value) return
      currentSku.value = setByHand(currentSku.value, now)
      edits = { ...edits, setByHand: currentSku.value.setByHand }
    }),

    setSkuPromotion: byHand((promotion?: SalesPromotionDTO) => {
      const reason = currentSku.value && promotionRefusal(currentSku.value, promotion)
      if (reason) return showText(reason)
      currentPromotion = promotion ?? {}
      edits = { ...edits, isPromotionChosen: true, ...(promotion && { setByHand: undefined }) }
      setCurrentSku()
    }),

    /** A SKU of the cart that is wanted in the popup. */
    changeActiveSku: byHand((sku: CartSku) => {
      if (isStockEnforced.value && (stock.stockOf(sku) ?? 1) <= 0) return showFail(SOLD_OUT)
      select({ colorId: sku.colorId, sizeId: sku.sizeId })
    }),

    addSkuToCart,

    removeSku: (sku: CartSku) => void (panels.mayChange() && cart.removeCartSku(sku))
  }
}
export type SkuDetail = ReturnType<typeof useSkuDetail>
