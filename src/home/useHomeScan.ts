import { delay } from 'es-toolkit'
import { computed, reactive, ref } from 'vue'
import {
  getGoodsMedias,
  getGoodsStoredCountInfo,
  searchGoodsForApp,
  type GoodsPicture,
  type GoodsRow
} from '@/api/goods'
import { SILENT } from '@/api/rows'
import { isReply, isSuccess, refused } from '@/core/base/backend/reply'
import { isSameId, type Id } from '@/core/base/ids'
import { perUser } from '@/core/base/kept/storage'
import { latest } from '@/core/base/latest'
import { setAliLog } from '@/core/base/log'
import { isGiven } from '@/core/base/money'
import { getListPictureUrl, pictureAddress } from '@/core/base/pictures'
import { scannedForLog } from '@/core/base/text'
import { appStore } from '@/core/store'
import { stockBasis } from '@/core/store/companySettings'
import { includeAuthority } from '@/core/store/rights'
import { userSetting } from '@/core/store/userSettings'
import { useScanGun } from '@/devices/scanner/receivers'
import { goodsFound, noResult, scannedSku, type FoundGoods, type SkuStockMode } from './scanResult'
import { isSku, stockInView, warehousesOf, type ScannedStock, type StockedWarehouse } from './scanStock'

interface Preferences {
  storehouseId?: Id
  mergeStock?: boolean
  skuStockMode?: SkuStockMode
  updatedAt?: number
}
const stored = perUser<Preferences>('homeScanStockViewPrefs')
const userKey = () => {
  const { cid, id } = appStore.state.user.userLoginInfo?.userVO ?? {}
  return cid && id ? `${cid}_${id}` : ''
}
const preferences = () => (userKey() && stored.get(userKey())) || {}
function prefer(choice: Preferences) {
  try {
    if (userKey()) stored.set(userKey(), { ...preferences(), ...choice, updatedAt: Date.now() })
  } catch {
    // Where there is no room for it, the next scan begins as always.
  }
}

type Album = { goodsAlbumList?: GoodsPicture[] }
const RETRY_AFTER = 400

function reasonOf(failure: unknown, otherwise: string) {
  if (!navigator.onLine) return '当前网络不可用，请检查网络后重试'
  const { response, message } = failure as {
    response?: { data?: { content?: string; message?: string } }
    message?: string
  }
  const data = response?.data
  // The backend's own words, if it has any.
  const reason = data?.content || data?.message || (isReply(data) ? '' : message)
  return !reason || reason === 'Network Error' || reason.includes('timeout') ? otherwise : reason
}

/** Looks scanned goods up: what they cost, what they look like, and where there are any. */
export function useHomeScan() {
  const state = reactive(noResult())
  const storedNumberJudgeWay = computed(stockBasis)
  const newest = latest()
  let busy = false

  function closeHomeScanPopup() {
    newest()
    busy = false
    Object.assign(state, noResult())
  }

  /** Once more after a moment; a lookup that is no longer wanted isn't repeated. */
  async function ask<T extends object>(send: () => Promise<T>, isNewest: () => boolean): Promise<T> {
    const request = async () => {
      const reply = await send()
      if (!isSuccess(reply)) throw refused(reply)
      return reply
    }
    try {
      return await request()
    } catch (failure) {
      if (!isNewest()) throw failure
      await delay(RETRY_AFTER)
      if (!isNewest()) throw failure
      return request()
    }
  }

  function showStock() {
    const { stockRawList, mergeStock, selectedStorehouseId } = state
    const view = { mergeStock, selectedStorehouseId, basis: storedNumberJudgeWay.value, sku: scannedSku(state) }
    state.stockInfo = stockInView(stockRawList, view)
  }

  /** As last time, or the warehouse of the register; where the scanned piece has never been, another one. */
  function arrangeStock(rows: ScannedStock[]) {
    const options = warehousesOf(rows, appStore.state.storehouse.storehouseListForOrder)
    const { storehouseId, mergeStock, skuStockMode } = preferences()
    const atRegister = userSetting<{ val?: Id }>('wholesaleOrdersList.depot')?.val
    const find = (wanted?: Id) => options.find(({ id }) => isGiven(wanted) && isSameId(id, wanted))
    const chosen = find(storehouseId) ?? find(atRegister) ?? options[0]
    Object.assign(state, {
      stockRawList: rows,
      storehouseOptions: options,
      mergeStock: mergeStock === true && options.length > 1,
      skuStockMode: skuStockMode === 'all' ? 'all' : 'sku',
      selectedStorehouseId: chosen?.id,
      autoStorehouseTip: ''
    })
    const sku = scannedSku(state)
    const holds = (warehouse?: StockedWarehouse) =>
      rows.some((row) => isSku(row, sku) && isSameId(row.storehouseId, warehouse?.id))
    const other = !state.mergeStock && sku && !holds(chosen) ? options.find(holds) : undefined
    if (other) {
      state.selectedStorehouseId = other.id
      state.autoStorehouseTip = `本仓无此规格，已切到有该规格记录的仓库：${other.name || '其他仓库'}`
    }
    showStock()
  }

  async function loadStock({ goodsSn }: GoodsRow, isNewest: () => boolean) {
    Object.assign(state, { stockInfo: undefined, stockLoadFailed: false, stockErrorMessage: '' })
    const none = { stockRawList: [], storehouseOptions: [], stockInfo: { list: [] } }
    if (!includeAuthority('goodsStoredView') || !goodsSn) Object.assign(state, none)
    else
      try {
        const reply: unknown = await ask(() => getGoodsStoredCountInfo({ goodsSn }, undefined, SILENT), isNewest)
        if (!isNewest()) return
        const found = (reply as { object?: unknown }).object ?? reply
        const total = (found as { number?: number }).number
        if (Array.isArray(found) || total === undefined) arrangeStock(Array.isArray(found) ? found : [])
        else Object.assign(state, none, { stockInfo: { number: total, list: [] } })
      } catch (failure) {
        if (!isNewest()) return
        const stockErrorMessage = reasonOf(failure, '库存查询失败，请检查网络后重试')
        Object.assign(state, none, { stockLoadFailed: true, stockErrorMessage })
      }
    busy = false
  }

  async function loadPictures(goods: FoundGoods, isNewest: () => boolean) {
    const goodsId = goods.id ?? goods.goodsId ?? goods.goodId
    const own = [goods.imageURL].filter(isGiven)
    const album = isGiven(goodsId) ? await getGoodsMedias({ goodsId }).catch(() => undefined) : undefined
    if (!isNewest()) return
    const { goodsAlbumList } = (album?.goodsAlbumList ? album : Object(album?.object)) as Album
    const pictures = (goodsAlbumList ?? []).filter(({ imgUrl }) => pictureAddress(imgUrl))
    const mainFirst = [...pictures.filter(({ type }) => type), ...pictures.filter(({ type }) => !type)]
    state.albumImages = mainFirst.length ? mainFirst.map(({ imgUrl }) => getListPictureUrl(imgUrl, true)!) : own
  }

  async function search(barcode: string) {
    const isNewest = newest()
    busy = true
    Object.assign(state, noResult(), { barcode, visible: true, loading: true })
    try {
      const query = { searchKey: barcode, page: 1, pageSize: 10 }
      const reply = await ask(() => searchGoodsForApp(query, SILENT), isNewest)
      if (!isNewest()) return
      const goodsList = goodsFound(reply)
      const [goods] = goodsList
      Object.assign(state, { goodsList, notFound: !goods, loading: false })
      if (!goods) return void (busy = false)
      if (String(goods.skuBarCode) === barcode) {
        state.highlightColorId = goods.skuColorId ?? goods.colorId
        state.highlightSizeId = goods.skuSizeId ?? goods.sizeId
      }
      void loadPictures(goods, isNewest)
      await loadStock(goods, isNewest)
    } catch (failure) {
      if (!isNewest()) return
      const searchErrorMessage = reasonOf(failure, '商品查询失败，请检查网络后重试')
      Object.assign(state, { loading: false, searchLoadFailed: true, searchErrorMessage })
      busy = false
    }
  }

  const listening = ref(false)
  useScanGun(
    (code) => {
      const barcode = code.trim()
      // While a lookup runs, further codes are dropped.
      if (!barcode || busy) return
      const log = { barcode: scannedForLog(barcode).slice(0, 64), entry: 'home' }
      setAliLog('ali_retail_home_scan', log).catch(() => {})
      void search(barcode)
    },
    () => listening.value
  )

  return {
    scanPopupState: state,
    storedNumberJudgeWay,
    startHomeScanListen: () => void (listening.value = true),
    stopHomeScanListen() {
      listening.value = false
      closeHomeScanPopup()
    },
    closeHomeScanPopup,
    retryScanSearch: () => void (busy || !state.barcode || search(state.barcode)),
    retryScanStock() {
      const [goods] = state.goodsList
      if (busy || !goods) return
      busy = true
      void loadStock(goods, newest())
    },
    setScanStorehouse(id: Id) {
      Object.assign(state, { selectedStorehouseId: id, mergeStock: false, autoStorehouseTip: '' })
      prefer({ storehouseId: id, mergeStock: false })
      showStock()
    },
    setScanMergeStock(mergeStock: boolean) {
      Object.assign(state, { mergeStock, autoStorehouseTip: '' })
      prefer({ storehouseId: state.selectedStorehouseId, mergeStock })
      showStock()
    },
    setScanSkuStockMode(mode: SkuStockMode) {
      state.skuStockMode = mode
      prefer({ skuStockMode: mode })
    }
  }
}
