import type { GoodsRow } from '@/api/goods'
import type { Id } from '@/api/replies'
import { showFail, showSuccess, showText } from '@/core/base/messages'
import { skuKey } from '@/core/trade/cart'
import type { SkuKey } from '@/core/trade/types'
import { type Found, queryGoodsByBarcodes } from './goodsLookup'
import type { RfidLog } from './rfidLog'
import { isPlaceholder, unicodeToBarcode } from './tagRows'
import type { Tag, Tags } from './tags'

/** Goods of one colour and size, with the number of tags read for them. */
export type ReadGoods = GoodsRow & { rfidQuantity: number }

const GATHERING = 200
/** So many tags don't wait for others. */
const CROWD = 20
const MAX_FAILS = 3
const LAST_TRY = 800
const DRAIN = { flushes: 3, time: 2500 }

/** From queued tags to goods in the document, many at a time. */
export function useTagGoods({
  tags,
  addGoodsList,
  piecesOf = () => 0,
  getVisibleStoreId = () => null,
  log,
  failed
}: {
  tags: Tags
  /** In one go: what it throws leaves the document without these goods. */
  addGoodsList: (goods: ReadGoods[]) => void
  /** How many the document has of a SKU. */
  piecesOf?: (sku: SkuKey) => number
  getVisibleStoreId?: () => Id | null
  log: RfidLog
  /** Some tags have no goods: the cashier should see which. */
  failed: () => void
}) {
  /** Another one after each reset: what was asked for before is for nobody. */
  let document = {}
  let running: Promise<void> | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let fails = 0
  let hadLastTry = false

  /** By the tags' unique codes, where the tag system calls the goods otherwise. Names the bar codes that failed. */
  async function askAlternatives(missing: [string, Tag[]][], storeId: Id | null, take: (found: Found) => void) {
    const wanted = missing.map(([barcode, asked]) => {
      const own = asked.filter(({ unicode }) => !isPlaceholder(unicode))
      const codes = own.flatMap(({ unicode }) => [unicode, unicodeToBarcode(unicode)])
      return { barcode, codes: codes.filter((code) => code && code !== barcode) }
    })
    const all = wanted.flatMap(({ codes }) => codes)
    const { failedCodes } = await queryGoodsByBarcodes(all, storeId, log, (found) => {
      const byBarcode: Found = new Map()
      for (const { barcode, codes } of wanted) {
        const via = codes.find((code) => found.has(code))
        if (!via) continue
        const goods = found.get(via)!
        byBarcode.set(barcode, goods)
        log('barcode-alt-hit', { ok: true, asked: barcode, via, sku: goods.skuBarCode ?? '' })
      }
      take(byBarcode)
    })
    return wanted.flatMap(({ barcode, codes }) => (codes.some((code) => failedCodes.has(code)) ? barcode : []))
  }

  /** All that was found, in one turn with the document. */
  function commit(found: { goods: GoodsRow; barcode: string; asked: Tag[] }[]) {
    const bySku = new Map<string, { goods: GoodsRow; read: Tag[] }>()
    const skuOf = ({ goodsSn, colorId = 0, sizeId = 0 }: GoodsRow) => ({ goodsSn, colorId, sizeId })
    for (const { goods, barcode, asked } of found) {
      const key = skuKey(skuOf(goods))
      const before = bySku.get(key) ?? { goods: { ...goods, skuBarCode: goods.skuBarCode || barcode }, read: [] }
      bySku.set(key, { ...before, read: [...before.read, ...asked] })
    }
    const added = [...bySku.values()].flatMap(({ goods, read }) => {
      const sku = skuOf(goods)
      const rfidQuantity = tags.newPieces(sku, piecesOf(sku), read)
      return rfidQuantity ? { ...goods, rfidQuantity } : []
    })
    if (added.length) addGoodsList(added)
    for (const { goods, asked } of found)
      tags.answer(asked, { status: 'added', stage: 'committed', name: goods.name, sku: skuOf(goods) })
  }

  async function lookUp(batch: Map<string, Tag[]>, isMeant: () => boolean) {
    const missing = new Map(batch)
    let added = 0
    /** Nobody waits for a tag that has no goods. */
    function take(goods: Found) {
      const found = [...missing].filter(([barcode]) => goods.has(barcode))
      if (!isMeant() || !found.length) return
      commit(found.map(([barcode, asked]) => ({ barcode, asked, goods: goods.get(barcode)! })))
      for (const [barcode, asked] of found) {
        missing.delete(barcode)
        added += asked.length
      }
      tags.publish()
    }
    try {
      const storeId = getVisibleStoreId()
      const { failedCodes, usedBatch } = await queryGoodsByBarcodes([...batch.keys()], storeId, log, take)
      const unknown = [...missing].filter(([barcode]) => !failedCodes.has(barcode))
      if (!isMeant()) return
      if (unknown.length) for (const code of await askAlternatives(unknown, storeId, take)) failedCodes.add(code)
      if (!isMeant()) return

      const mayRetry = fails < MAX_FAILS
      let queryFailed = 0
      for (const [barcode, asked] of missing) {
        const isFailed = failedCodes.has(barcode)
        if (isFailed) queryFailed++
        const stage = isFailed && mayRetry ? 'queued' : undefined
        tags.answer(asked, { status: isFailed ? 'queryFailed' : 'unmatched', stage })
      }
      fails = queryFailed ? fails + 1 : 0
      const got = batch.size - missing.size
      log('flush', { ok: true, usedBatch, asked: batch.size, got, added, queryFailed, pendingLeft: tags.queued() })
      if (missing.size > (mayRetry ? queryFailed : 0)) failed()
    } catch (error) {
      log('flush-fail', { ok: false, asked: batch.size, fails: fails + 1, errMsg: error })
      if (!isMeant()) return
      fails++
      for (const asked of missing.values()) tags.answer(asked, { status: 'pending', stage: 'queued' })
    }
    tags.publish()
  }

  function flushPendingBarcodes(): Promise<void> {
    clearTimeout(timer)
    timer = undefined
    if (running) return running
    if (fails >= MAX_FAILS || !tags.queued()) return Promise.resolve()
    const mine = document
    const work: Promise<void> = lookUp(tags.takeQueued(), () => mine === document).finally(() => {
      if (mine !== document) return
      running = undefined
      scheduleBarcodeFlush()
    })
    return (running = work)
  }

  /** Soon, so that the tags of one basket are asked for together. After three failures there is one more try a round. */
  function scheduleBarcodeFlush(isCrowd = tags.queued() >= CROWD) {
    if (!tags.queued()) return
    if (isCrowd && fails < MAX_FAILS) return void flushPendingBarcodes()
    if (fails < MAX_FAILS) return void (timer ??= setTimeout(flushPendingBarcodes, GATHERING))
    if (hadLastTry) return
    hadLastTry = true
    timer ??= setTimeout(() => {
      log('flush-breathe', { ok: true, pending: tags.queued() })
      fails = 0
      void flushPendingBarcodes()
    }, LAST_TRY)
  }

  /** All that is queued, now; what can't be looked up in a few seconds has failed. */
  async function drainPendingBarcodes() {
    const mine = document
    const began = Date.now()
    for (let flushes = 0; flushes < DRAIN.flushes && Date.now() - began < DRAIN.time; flushes++) {
      fails = 0
      await flushPendingBarcodes()
      if (mine !== document || !tags.queued()) break
    }
    if (mine !== document) return
    clearTimeout(timer)
    timer = undefined
    fails = 0
    const left = [...tags.takeQueued().values()]
    if (!left.length) return
    for (const asked of left) tags.answer(asked, { status: 'queryFailed', stage: undefined })
    tags.publish()
    log('drain-left', { ok: false, left: left.length, spend: Date.now() - began })
  }

  return {
    drainPendingBarcodes,
    scheduleBarcodeFlush,

    /** Of what may have been sold, all that wasn't. False while some waits on, if only because its look-up has failed. */
    async takeUnsold() {
      const { state } = tags
      const before = state.matched
      const unsold = tags.queue(tags.inStage('maybeSold'))
      tags.publish()
      if (unsold.length) await drainPendingBarcodes()
      if (state.matched > before) showSuccess(`已加入 ${state.matched - before} 件商品`)
      const left = tags.inStage('maybeSold')
      if (left.some(({ status }) => status === 'queryFailed'))
        showFail(`有 ${state.queryFailed} 个条码没查成，请重试`, 4000)
      return !left.length
    },
    /** Once more what has failed, after which the cashier is told how it went. */
    async retryFailed() {
      const { state } = tags
      const before = state.matched
      tags.requeueFailed()
      await drainPendingBarcodes()
      if (state.queryFailed) showFail(`还有 ${state.queryFailed} 个条码没查成，请稍后再试`, 3500)
      else if (state.unmatched) showFail(`岚禾里仍然没有这 ${state.unmatched} 个单品`, 3500)
      else if (state.matched > before) showSuccess(`已加入 ${state.matched - before} 件商品`)
      else showText(`${tags.readAgain()} 枚标签已在单据里，没有新增`)
    },

    beginRound() {
      fails = 0
      hadLastTry = false
    },
    reset() {
      document = {}
      running = undefined
      clearTimeout(timer)
      timer = undefined
      fails = 0
    }
  }
}
export type TagGoods = ReturnType<typeof useTagGoods>
