import { onScopeDispose, ref, watch } from 'vue'
import { getGoodsScanSelectForOrder, type ScannedGoods } from '@/api/register'
import type { Id } from '@/api/replies'
import { isSameId } from '@/core/base/ids'
import { showFail, showMask, showSpinnerAfter, showText, successTicker } from '@/core/base/messages'
import { money } from '@/core/base/money'
import { isPC } from '@/core/base/platform'
import { readStored, writeStored } from '@/core/base/kept/storage'
import { accepted, isRefusal, refusalText } from '@/core/base/backend/reply'
import { isPaymentCode } from '@/core/base/text'
import { findBoughtSku } from '@/core/trade/cart'
import { stockBy } from '@/core/trade/stock'
import { appStore } from '@/core/store'
import { includeAuthority } from '@/core/store/rights'
import { companySetting, stockBasis } from '@/core/store/companySettings'
import { UNIFORM } from '@/core/store/shades'
import { tellNotTaken } from '@/devices/scanner/receivers'
import { playSound } from '@/devices/sound'
import { stockOfStyle } from '@/widgets/sku/knownStock'
import { hasSeveralSkus, type SkuOption, usableColors, usableSizes } from '@/widgets/sku/skuOptions'
import type { Paid } from './bundles/paid'
import type { ChosenSku } from './cartPrices'
import { CLOSE_FORM_FIRST, RIGHT_CONTENT_TYPE } from './panels'
import { type FailType, type Scan, useScanTracking } from './scanTracking'
import type { SkuPopup } from './skuPopup'

type ScannedPiece = Scan & ReturnType<SkuPopup['scanned']>

/** A piece that takes longer than this is listed, with all that have failed. */
const LIST_AFTER = 2000

const isIn = (rows: { id: Id }[], id?: Id) => rows.some((row) => isSameId(row.id, id))
const isGone = (id?: Id) => id == null || id === ''
/** Without an id there is only one to choose. */
const find = (options: SkuOption[], id?: Id) =>
  isGone(id) ? options[0] : options.find((option) => isSameId(option.id, id))

/** 均色 and 均码 always are. */
const inUse = () => ({
  colors: [...appStore.state.color.colors, UNIFORM.color],
  sizes: [...appStore.state.size.sizeArr, UNIFORM.size]
})

/** Why a SKU's own barcode can't be sold by; nothing when its colour and size are in use. */
function whyUnknown({ skuColorId, skuSizeId }: ScannedGoods): [string, FailType] | undefined {
  const { color, size } = appStore.state
  const { colors, sizes } = inUse()
  if (isIn(colors, skuColorId) && isIn(sizes, skuSizeId)) return undefined
  const isStopped = isIn(color.stopUseColor, skuColorId) || isIn(size.stopUseSize, skuSizeId)
  return isStopped || isGone(skuColorId) || isGone(skuSizeId)
    ? ['的颜色或尺码已停用', 'retry']
    : ['数据未同步', 'needSync']
}

/** What a scanned code stands for: a customer's payment, a piece in the cart, or goods to be looked up. */
export function useScanning({
  identity,
  panels,
  header,
  customer,
  cart,
  cartPrices,
  lookups,
  customerChoice,
  skuPopup,
  vouchers,
  settlement,
  payment,
  rfid,
  newGoods
}: Paid) {
  const tracking = useScanTracking()
  const { scanRecordsVisible, waitScanBarcode, failScanBarcode } = tracking
  /** The cashier doesn't want the list of scans to open by itself. */
  const cancleShowScanTable = ref(false)
  const retryLoading = ref(false)
  watch(identity.saleId, () => tracking.clear(), { flush: 'sync' })
  // Whoever looks at the held orders is done with what couldn't be found.
  watch(panels.mainContentType, (type) => type === RIGHT_CONTENT_TYPE.DRAFT && tracking.clear())

  const tellAdded = successTicker()
  let takeBackAdded = () => {}
  let closeSpinner = () => {}
  // Whoever settles or holds the sale is done with what went into it; what failed can still be read.
  watch(
    panels.busyWith,
    () => {
      takeBackAdded()
      closeSpinner()
    },
    { flush: 'sync' }
  )
  let listTimer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(listTimer))
  function listLater() {
    clearTimeout(listTimer)
    if (cancleShowScanTable.value) return
    listTimer = setTimeout(() => {
      if (!waitScanBarcode.value.size && !failScanBarcode.value.size) return
      closeSpinner()
      scanRecordsVisible.value = true
    }, LIST_AFTER)
  }

  function refuse(scan: Pick<Scan, 'fail'>, message: string, { failType = 'retry' as FailType, tell = showText } = {}) {
    scan.fail(message, failType)
    tell(message)
    playSound(true)
  }

  /** A scanned piece stands in the cart at once; when its price can't be had it leaves again. */
  async function addScannedSku(sku: ChosenSku, scan: ScannedPiece) {
    const isStillMeant = identity.stillThis()
    const added = cartPrices.addSingleSkuToCart(sku)
    scan.follow(sku, findBoughtSku(cart.cartList.value, sku))
    try {
      await added
      if (!isStillMeant()) return
      scan.success()
      takeBackAdded = tellAdded(`已添加商品 ${sku.name}，${sku.colorName}，${sku.sizeName}`)
    } catch {
      refuse(scan, '添加购物车失败', { tell: showFail })
    }
  }

  /** Where stock can't go below zero, a piece is only sold where there is one. */
  async function checkScanStockAndAdd(sku: ChosenSku, scan: ScannedPiece, soundOn = true): Promise<void> {
    const storehouseId = header.storehouse.value?.val
    if (!companySetting('saleNegativeStore') && storehouseId) {
      const isStillMeant = identity.stillThis()
      const closeMask = showMask('查询库存中...', 0, { letsScansThrough: true })
      let reason = '查询库存失败'
      const goods = { goodsSn: sku.goodsSn, storehouseId }
      const rows = await stockOfStyle(goods, reason, (message) => void (reason = message)).finally(closeMask)
      if (!isStillMeant()) return
      if (!isSameId(header.storehouse.value?.val, storehouseId)) return checkScanStockAndAdd(sku, scan, soundOn)
      if (!rows) return refuse(scan, reason, { tell: showFail })
      const row = rows.find(({ colorId, sizeId }) => isSameId(colorId, sku.colorId) && isSameId(sizeId, sku.sizeId))
      if (stockBy(row, stockBasis()) <= 0) return refuse(scan, '当前商品库存不足！')
    }
    if (soundOn) playSound()
    await addScannedSku(sku, scan)
  }

  function takeGoods(goods: ScannedGoods, code: string, scan: ScannedPiece) {
    const { isUnique, skuBarCode, name } = goods
    const isOwnCode = isUnique && skuBarCode
    const refused = isOwnCode && whyUnknown(goods)
    if (refused) {
      const [reason, failType] = refused
      const tell = (message: string) => showFail(message, 3000)
      return refuse(scan, `单品【${skuBarCode}${name}】${reason}`, { failType, tell })
    }
    const multipleProp = hasSeveralSkus(goods)
    if (!isOwnCode && multipleProp && skuBarCode !== code) {
      scan.choose({ ...goods, multipleProp })
      scan.success()
      return playSound()
    }
    const { colors, sizes } = inUse()
    const color = isOwnCode ? find(colors, goods.skuColorId) : find(usableColors(goods), goods.colorId)
    const size = isOwnCode ? find(sizes, goods.skuSizeId) : find(usableSizes(goods), goods.sizeId)
    if (!color) return refuse(scan, '当前商品无可用颜色')
    if (!size) return refuse(scan, '当前商品无可用尺码')
    const ids = { colorId: color.id, colorName: color.name, sizeId: size.id, sizeName: size.name }
    return checkScanStockAndAdd({ ...goods, ...ids, multipleProp }, scan)
  }

  async function searchGoods(code: string, scan: ScannedPiece) {
    const isStillMeant = identity.stillThis()
    closeSpinner()
    closeSpinner = showSpinnerAfter(300, `扫码成功：${code}，正在获取商品信息...`)
    listLater()
    const storeId = header.storehouse.value?.storeId
    const form = storeId == null ? {} : { visibleStoreIdList: [storeId] }
    try {
      const { optionList } = accepted(await getGoodsScanSelectForOrder({ searchKey: code, pointRuleId: null }, form))
      closeSpinner()
      if (!isStillMeant()) return
      const [goods] = optionList ?? []
      if (goods) return await takeGoods(goods, code, scan)
      if (includeAuthority('goodsManEdit')) {
        scan.fail(`找不到${code}的商品,是否新增`, 'addGoods')
        // Otherwise the list of scans offers to make the goods.
        if (cancleShowScanTable.value) void newGoods.offer(code)
      } else {
        showText(`找不到 ${code} 的商品`)
        scan.fail(`找不到${code}的商品`)
      }
    } catch (failure) {
      closeSpinner()
      const refusal = refusalText(failure)
      if (refusal && isStillMeant()) return refuse(scan, refusal, { tell: showFail })
      // Why, the request has told.
      scan.fail(isRefusal(failure) ? '未获取到商品信息' : '网络异常！')
    }
    playSound(true)
  }

  async function payWith(code: string) {
    if (!appStore.state.lhpay.isOpenBarpay) return showText('当前条码为付款码，如需支持扫码付款，请先开通【岚禾支付】')
    // What was scanned just before belongs to it. Tags may still bring pieces, which have no price yet: whoever takes the
    // payment stops their reader, and asks then.
    if (!(await customerChoice.isSaleKnown({ mayAsk: () => !rfid.state.roundScanned }))) return
    if (!money(settlement.amounts.finalTotalAmount.value).gt(0))
      return showFail(cart.isEmpty.value ? '请选择商品' : '实收金额需要大于0')
    if (!customer.isChosen.value) return showFail('请选择会员')
    if (!vouchers.douYinPromotionQuantity.value) return payment.quickPayment(code)
    showText('单据存在抖音券，请确认金额是否正确')
    await settlement.toSalesForm()
  }

  function searchGoodsByScan(code: string) {
    const isPayment = companySetting('fastPayment') && isPaymentCode(code)
    // Customers renew their code while stock is being checked: the newest one pays.
    if (isPayment && payment.submitting.value) return void payment.quickPayment(code)
    if (!panels.mayChange(CLOSE_FORM_FIRST)) return
    if (isPayment) void payWith(code)
    else lookUp(code)
  }

  /** Goods that are scanned over the sale form; late ones are named, as the cashier looks at something else by now. */
  const refuseInForm = (code: string, isLate = false) =>
    void (isLate ? tellNotTaken([code], CLOSE_FORM_FIRST) : panels.mayChange(CLOSE_FORM_FIRST))

  function lookUp(code: string) {
    const scan = { ...tracking.trackScanBarcode(code), ...skuPopup.scanned() }
    for (const { skuList, ...line } of cart.cartList.value)
      for (const sku of skuList)
        if (!sku.isGift && sku.skuBarCode === code)
          return void lookups.track(checkScanStockAndAdd({ ...line, ...sku }, scan, isPC()))
    void lookups.track(searchGoods(code, scan))
  }

  /** The sale waits for what comes of it, as for any scan. */
  const syncThen = (work: () => void) =>
    lookups.track(
      Promise.all([appStore.dispatch('color/setColors', {}), appStore.dispatch('size/setSizes', {})]).then(work, () =>
        showFail('同步数据失败，请重试')
      )
    )

  /** As many scans as have failed. */
  function retry(code: string) {
    for (let left = tracking.takeFailures(code); left > 0; left--) lookUp(code)
  }
  const mayRetry = () => panels.mayChange(CLOSE_FORM_FIRST)

  return {
    ...tracking,
    retryLoading,
    /** Goods wait while the sale is being changed. Those that are scanned while it is booked or held are the next one's. */
    scanTerms: {
      waits: (code: string) => (panels.busyWith.value && !isPaymentCode(code) ? true : undefined),
      isMeantLater() {
        const isSame = identity.stillThis()
        const isNextOnes = panels.isEnding()
        return () => !isNextOnes || !isSame()
      }
    },
    searchGoodsByScan,
    refuseInForm,
    handleRetry: (code: string) => void (mayRetry() && retry(code)),

    /** The list makes way for the new goods. */
    async handleAddErrorBarcode(code: string) {
      const message = `新增商品条码${code}将关闭【扫码追踪表】，请完成核对再进行新增！`
      if (await newGoods.offer(code, message)) tracking.closeErrorPopup()
    },
    async handleSyncAndRetry(code: string) {
      if (!mayRetry()) return
      tracking.setSyncing(code, true)
      await syncThen(() => retry(code))
      tracking.setSyncing(code, false)
    },
    async handleRetryAll() {
      if (!mayRetry()) return
      retryLoading.value = true
      const needsSync = [...failScanBarcode.value.values()].some(({ failType }) => failType === 'needSync')
      const retryAll = () => {
        // Goods that nobody has entered aren't found the second time either.
        for (const [code, { failType }] of failScanBarcode.value) if (failType !== 'addGoods') retry(code)
      }
      if (needsSync) await syncThen(retryAll)
      else retryAll()
      retryLoading.value = false
    },

    /** The list of scans opens by itself, unless this device has been told not to. */
    readShowScanTable: () => void (cancleShowScanTable.value = readStored('cancleShowScanTable') === true),
    changeShowScanTable(isOff: boolean) {
      cancleShowScanTable.value = isOff
      writeStored('cancleShowScanTable', isOff)
    }
  }
}
export type Scanning = ReturnType<typeof useScanning>
