import { withTimeout } from 'es-toolkit'
import type { GoodsRow } from '@/api/goods'
import { getGoodsScanSelectForOrder, searchGoodsBySkuBarCodes } from '@/api/register'
import type { Id } from '@/api/replies'
import type { RfidLog } from './rfidLog'

const BUDGET = 4000
const QUIET = { ignoreError: true, muteNetworkError: true }

export interface Found {
  /** By the code that was asked for. */
  map: Map<string, GoodsRow>
  failedCodes: Set<string>
}

async function askBatch(skuBarCodes: string[], storeId: Id | null) {
  const query = {
    orderType: 'wholesaleOrders',
    page: 1,
    dimensions: 'number,name,code',
    searchKey: '',
    visibleStoreIdList: storeId ?? 0,
    pageSize: 1000
  } as const
  const { optionList = [] } = (await searchGoodsBySkuBarCodes(query, { skuBarCodes }, QUIET)) ?? {}
  if (!Array.isArray(optionList)) throw new Error('batch-shape-unexpected')
  return new Map(optionList.flatMap((goods) => (goods.skuBarCode ? [[String(goods.skuBarCode), goods]] : [])))
}

/** Each code by itself, all at the same time. */
async function lookupSingleCodes(codes: string[], storeId: Id | null, budget: number): Promise<Found> {
  const found: Found = { map: new Map(), failedCodes: new Set(budget > 0 ? [] : codes) }
  if (budget <= 0) return found
  const form = storeId == null ? {} : { visibleStoreIdList: [storeId] }
  const lookUp = async (code: string) => {
    const ask = () => getGoodsScanSelectForOrder({ searchKey: code, pointRuleId: null }, form)
    const [goods] = (await withTimeout(ask, budget))?.optionList ?? []
    if (!goods?.skuBarCode) return
    // The row shows the style's first colour and size, and beside them those that the code means.
    const { skuColorId: colorId = goods.colorId, skuSizeId: sizeId = goods.sizeId } = goods
    found.map.set(code, { ...goods, colorId, sizeId })
  }
  await Promise.all(codes.map((code) => lookUp(code).catch(() => found.failedCodes.add(code))))
  return found
}

/** The goods of these bar codes, within four seconds. Never rejects: what couldn't be asked is named. */
export async function queryGoodsByBarcodes(barcodes: string[], storeId: Id | null, log: RfidLog) {
  const codes = [...new Set(barcodes.filter(Boolean))]
  if (!codes.length)
    return { map: new Map(), failedCodes: new Set(), usedBatch: false } as Found & { usedBatch: boolean }
  const end = Date.now() + BUDGET
  const left = () => Math.max(0, end - Date.now())
  try {
    const map = await withTimeout(() => askBatch(codes, storeId), BUDGET)
    const missing = codes.filter((code) => !map.has(code))
    if (!missing.length) return { map, failedCodes: new Set<string>(), usedBatch: true }
    const single = await lookupSingleCodes(missing, storeId, left())
    log('batch-partial-miss', {
      ok: true,
      asked: codes.length,
      got: map.size,
      missing: missing.length,
      patched: single.map.size,
      failed: single.failedCodes.size,
      sample: missing.slice(0, 3)
    })
    return { map: new Map([...map, ...single.map]), failedCodes: single.failedCodes, usedBatch: true }
  } catch (error) {
    const budgetLeft = left()
    const single = await lookupSingleCodes(codes, storeId, budgetLeft)
    const counts = { fallback: true, count: codes.length, failed: single.failedCodes.size, budgetLeft }
    log('batch-fallback', { ok: budgetLeft > 0, ...counts, errMsg: error })
    return { ...single, usedBatch: false }
  }
}
