import { withTimeout } from 'es-toolkit'
import type { GoodsRow } from '@/api/goods'
import { getGoodsScanSelectForOrder, searchGoodsBySkuBarCodes } from '@/api/register'
import type { Id } from '@/api/replies'
import { learnColorsAndSizesOf } from '@/core/store/learnColorsAndSizes'
import type { RfidLog } from './rfidLog'

const BUDGET = 4000
const QUIET = { ignoreError: true, muteNetworkError: true }

/** By the code that was asked for. */
export type Found = Map<string, GoodsRow>

async function askBatch(skuBarCodes: string[], storeId: Id | null) {
  const query = {
    orderType: 'wholesaleOrders',
    page: 1,
    dimensions: 'number,name,code',
    searchKey: '',
    visibleStoreIdList: storeId ?? 0,
    pageSize: 1000
  } as const
  const found = await searchGoodsBySkuBarCodes(query, { skuBarCodes }, QUIET)
  const optionList = found?.optionList ?? []
  if (!Array.isArray(optionList)) throw new Error('batch-shape-unexpected')
  return new Map(optionList.flatMap((goods) => (goods.skuBarCode ? [[String(goods.skuBarCode), goods]] : [])))
}

/** Each code by itself, all at the same time. Of those that are no bar code, nothing is said. */
async function lookupSingleCodes(codes: string[], storeId: Id | null, budget: number) {
  const found: Found = new Map()
  const failedCodes = new Set(budget > 0 ? [] : codes)
  const form = storeId == null ? {} : { visibleStoreIdList: [storeId] }
  const lookUp = async (code: string, place: number) => {
    // One message tells that the network is away.
    const ask = () =>
      getGoodsScanSelectForOrder({ searchKey: code, pointRuleId: null }, form, place ? QUIET : undefined)
    const [goods] = (await withTimeout(ask, budget))?.optionList ?? []
    if (!goods?.skuBarCode) return
    // The row shows the style's first colour and size, and beside them those that the code means.
    const { skuColorId: colorId = goods.colorId, skuSizeId: sizeId = goods.sizeId } = goods
    found.set(code, { ...goods, colorId, sizeId })
  }
  if (budget > 0) await Promise.all(codes.map((code, place) => lookUp(code, place).catch(() => failedCodes.add(code))))
  return { found, failedCodes }
}

/**
 * The goods of these bar codes, within four seconds. They are handed over as soon as they are known: those that are
 * missing take longer. What couldn't be asked is named.
 */
export async function queryGoodsByBarcodes(
  barcodes: string[],
  storeId: Id | null,
  log: RfidLog,
  take: (found: Found) => void
) {
  const codes = [...new Set(barcodes.filter(Boolean))]
  if (!codes.length) return { failedCodes: new Set<string>(), usedBatch: false }
  const end = Date.now() + BUDGET
  let errMsg: unknown
  const batch = await withTimeout(() => askBatch(codes, storeId), BUDGET).catch((error) => void (errMsg = error))
  if (batch) {
    await learnColorsAndSizesOf(batch.values())
    take(batch)
  }
  const missing = codes.filter((code) => !batch?.has(code))
  if (!missing.length) return { failedCodes: new Set<string>(), usedBatch: true }

  const budgetLeft = Math.max(0, end - Date.now())
  const { found, failedCodes } = await lookupSingleCodes(missing, storeId, budgetLeft)
  const failed = failedCodes.size
  if (!batch)
    log('batch-fallback', { ok: budgetLeft > 0, fallback: true, count: codes.length, failed, budgetLeft, errMsg })
  else
    log('batch-partial-miss', {
      ok: true,
      asked: codes.length,
      got: batch.size,
      missing: missing.length,
      patched: found.size,
      failed,
      aborted: !budgetLeft,
      sample: missing.slice(0, 3)
    })
  await learnColorsAndSizesOf(found.values())
  take(found)
  return { failedCodes, usedBatch: Boolean(batch) }
}
