import { countBy } from 'es-toolkit'
import { shallowReactive } from 'vue'
import { skuKey } from '@/core/trade/cart'
import type { SkuKey } from '@/core/trade/types'
import { isPlaceholder, placeholderUnicode, type RfidTagItem, tagBarcode } from './tagRows'

/*
 * What a tag brings into the document when it is read:
 *
 *   for the first time                              its piece
 *   again                                           nothing
 *   its piece was taken out again                   nothing in this round
 *   it was sold here                                the same, and the cashier hears why
 *   it may have been sold here                      nothing yet: it waits, as below
 *   after 返回补扫 or 返回检查                       nothing where a piece of its goods has no tag yet
 *   its goods were unknown, and are made by now     the same: who makes them at the till has the piece at once
 *   its order was put away, and taken back          the same: 取单 brings the pieces without their tags
 *
 * Whether a piece was sold may be open: its payment had no answer, or a phone may still pay. Its tag waits until the sale
 * ends or is emptied, over further rounds, and over reloads where there are other goods. 停止, 结算 and a payment code ask
 * about that earlier sale, and bring in what isn't sold. Without an answer, or without its goods, both tag and 结算 wait on.
 */

/** How the cashier sees a tag. */
export interface RfidScanRecord {
  epc: string
  /** A placeholder while only its goods are known. */
  unicode: string
  barcode: string
  name: string
  status: 'pending' | 'added' | 'unmatched' | 'queryFailed' | 'noUnicode'
}

/** One tag, from the first reading to the end of the sale: the same record, whatever is learnt of it. */
export interface Tag extends RfidScanRecord {
  /**
   * The tag's goods are queued to be looked up, being asked for, or in the document; or they have left it again, or were
   * sold before, and the reader, which still sees the tag, mustn't put them back; or nobody knows yet whether they were
   * sold. Otherwise the next reading takes it in anew.
   */
  stage?: 'queued' | 'asked' | 'committed' | 'removed' | 'sold' | 'maybeSold'
  sku?: SkuKey
  /** The stream has told it: in the list of all tags it is no second reading. */
  isStreamed?: boolean
  /** The shop didn't have its goods. */
  wasUnknown?: boolean
  /** Its piece was in the document before it: nothing was added. */
  isMadeUp?: boolean
  /** Nobody knew whether it was sold. It waits on where its goods can't be looked up: without them the sale would go on. */
  hasWaited?: boolean
}

/** Goods of a document. */
interface Pieces extends SkuKey {
  quantity: number
  skuBarCode?: string
}

/** What is kept with a document that isn't saved yet. */
export interface TagDump {
  unicodeMap: [unicode: string, barcode: string, tag?: SkuKey & { epc: string }][]
  /** Tags that wait. */
  maybeSold?: Tag[]
  coveredMap: Record<string, number>
  usedRfid: boolean
  /** 返回补扫 was chosen, and the tags are yet to be read. */
  makesUp?: boolean
}

/** In the order in which each first occurs, which the keys of a record wouldn't keep. */
function groupTags(tags: Tag[], keyOf: (tag: Tag) => string) {
  const groups = new Map<string, Tag[]>()
  for (const tag of tags) groups.set(keyOf(tag), [...(groups.get(keyOf(tag)) ?? []), tag])
  return groups
}

const nothingRead = () => ({
  records: [] as RfidScanRecord[],
  /** Tags read, tags whose goods were added, readings of tags that were there already. */
  liveCount: 0,
  matched: 0,
  duplicated: 0,
  /** Bar codes without goods, and those that couldn't be looked up; both can be tried again. */
  unmatched: 0,
  queryFailed: 0,
  retryableCount: 0,
  /** Tags that the tag system doesn't know. */
  noUnicode: 0,
  /** The document holds goods that were read: of each style, so many pieces. */
  usedRfid: false,
  coveredMap: {} as Record<string, number>
})

/** The tags of one document. */
export function useTags(
  /** Pieces that were sold here, or may have been. Asked once for a reading: a full bag may be that of a large sale. */
  soldBefore: () => Map<string, 'sold' | 'maybeSold'> = () => new Map(),
  /** Its piece has come back with its order, which brings no tags. */
  isBack: (unicode: string) => boolean = () => false
) {
  const state = shallowReactive(nothingRead())
  const byUnicode = new Map<string, Tag>()
  const byEpc = new Map<string, Tag>()
  // Of this round.
  const shown = new Set<Tag>()
  const epcs = new Set<string>()
  const readAgain = new Set<Tag>()
  let duplicated = 0
  let makesUp = false

  const inStage = (...stages: Tag['stage'][]) => [...byUnicode.values()].filter(({ stage }) => stages.includes(stage))
  const committed = () => inStage('committed')

  /** After every change, once for all tags of it. */
  function publish() {
    const records = [...shown]
    const barcodes = (status: Tag['status']) =>
      new Set(records.flatMap((tag) => (tag.status === status ? tag.barcode : []))).size
    const [unmatched, queryFailed] = [barcodes('unmatched'), barcodes('queryFailed')]
    const held = committed()
    Object.assign(state, {
      records: records.map(({ epc, unicode, barcode, name, status }) => ({ epc, unicode, barcode, name, status })),
      liveCount: epcs.size,
      matched: records.filter(({ stage, isMadeUp }) => stage === 'committed' && !isMadeUp).length,
      duplicated,
      unmatched,
      queryFailed,
      retryableCount: unmatched + queryFailed,
      noUnicode: records.filter(({ status }) => status === 'noUnicode').length,
      usedRfid: held.length > 0,
      coveredMap: countBy(held, ({ sku }) => sku!.goodsSn)
    } satisfies typeof state)
  }

  /** The tag that a reading is of. A tag has one unique code, which may come later than the tag itself. */
  function find({ epc, unicode, skuCode }: RfidTagItem) {
    const code = unicode || (skuCode && placeholderUnicode(epc, skuCode))
    const held = byUnicode.get(code) ?? byEpc.get(epc)
    return held && unicode && held.unicode && held.unicode !== unicode && !isPlaceholder(held.unicode)
      ? undefined
      : held
  }

  function learn(tag: Tag, { epc, unicode, skuCode }: RfidTagItem) {
    if (epc) byEpc.set((tag.epc = epc), tag)
    const code = unicode || tag.unicode || (skuCode && placeholderUnicode(epc, skuCode))
    if (code !== tag.unicode) {
      byUnicode.delete(tag.unicode)
      tag.unicode = code
      byUnicode.set(code, tag)
    }
    // A lookup that is running goes on under the code that it has begun with.
    tag.barcode = (!tag.stage && skuCode) || tag.barcode || tagBarcode({ unicode: code, skuCode })
  }

  /** Those whose pieces aren't sold are to be looked up, and returned. */
  function queue(tags: Tag[]) {
    const past = tags.length ? soldBefore() : undefined
    for (const tag of tags) {
      tag.status = 'pending'
      tag.stage = past?.get(tag.unicode) ?? 'queued'
      tag.hasWaited ||= tag.stage === 'maybeSold'
      if (tag.stage !== 'queued') shown.delete(tag)
    }
    return tags.filter(({ stage }) => stage === 'queued')
  }

  /** True when it is in no stage yet, or when more may be known by now of what has become of its piece. */
  function takeIn(tag: Tag, isRepeated: boolean, isFinal: boolean) {
    if (tag.stage === 'maybeSold') return true
    if (tag.stage === 'removed' || tag.stage === 'sold') return false
    if (isRepeated || (tag.stage === 'committed' && !(isFinal && tag.isStreamed))) {
      duplicated++
      readAgain.add(tag)
    }
    return !tag.stage
  }

  /** Tags whose goods have left the document. */
  function remove(gone: Tag[]) {
    if (!gone.length) return
    for (const tag of gone) tag.stage = 'removed'
    publish()
  }

  return {
    state,
    publish,
    inStage,
    queue,
    queued: () => inStage('queued').length,
    /** Tags that were in the document when they were read again, or whose pieces were. */
    readAgain: () => committed().filter((tag) => readAgain.has(tag) || (tag.isMadeUp && shown.has(tag))).length,

    /** Takes readings in, of the stream or of the final list, and tells how many tags are to be looked up. */
    ingestTagRows(rows: RfidTagItem[], channel: 'ws' | 'final' = 'ws') {
      const met = new Set<string>()
      const fresh = new Set<Tag>()
      for (const row of rows) {
        if (row.epc) epcs.add(row.epc)
        const known = find(row)
        const before = known?.unicode
        const tag = known ?? { epc: '', unicode: '', barcode: '', name: '', status: 'noUnicode' }
        learn(tag, row)
        if (!known || !tag.stage) shown.add(tag)
        // The hardware code alone tells nothing new, nor is it a second reading when a tag gets its own code.
        const isNamed = tag.stage && before !== tag.unicode
        if (tag.barcode && (row.unicode || row.skuCode) && !isNamed)
          if (takeIn(tag, met.has(tag.unicode), channel === 'final')) fresh.add(tag)
        if (channel === 'ws') tag.isStreamed = true
        met.add(tag.unicode)
      }
      const enqueued = queue([...fresh]).length
      if (rows.length) publish()
      return { enqueued }
    },

    /** Hands the queue over to be looked up, by bar code. */
    takeQueued() {
      const tags = inStage('queued')
      for (const tag of tags) tag.stage = 'asked'
      return groupTags(tags, ({ barcode }) => barcode)
    },
    /** What has become of their lookup. */
    answer(tags: Tag[], change: Pick<Tag, 'status' | 'stage'> & Partial<Pick<Tag, 'name' | 'sku'>>) {
      for (const tag of tags) {
        Object.assign(tag, change)
        tag.wasUnknown ||= change.status === 'unmatched'
        if (tag.hasWaited && change.status === 'queryFailed') tag.stage ??= 'maybeSold'
        shown.add(tag)
      }
    },
    /** Bar codes that found nothing, or weren't answered, once more. */
    requeueFailed() {
      const failed = [...shown].filter(({ status }) => status === 'unmatched' || status === 'queryFailed')
      queue(failed.filter(({ stage }) => !stage || stage === 'maybeSold'))
      publish()
    },

    /** As many tags stay as the document still holds pieces of their colour and size. Tells which had too many. */
    keepWithin(goods: readonly Pieces[]) {
      if (!goods.length) makesUp = false
      if (!state.usedRfid) return []
      const pieces = new Map<string, number>()
      for (const sku of goods) pieces.set(skuKey(sku), (pieces.get(skuKey(sku)) ?? 0) + sku.quantity)
      const held = [...groupTags(committed(), ({ sku }) => skuKey(sku!))]
      const trimmed = held.flatMap(([key, tags]) => {
        const keep = pieces.get(key) ?? 0
        return tags.length > keep ? { barcode: tags[0]!.barcode, keep, gone: tags.slice(keep) } : []
      })
      remove(trimmed.flatMap(({ gone }) => gone))
      return trimmed.map(({ barcode, keep, gone }) => ({ barcode, keep, dropped: gone.length }))
    },
    /** What is read next are the tags of pieces that are in the document without one. */
    makeUp: (isWanted: boolean) => void (makesUp = isWanted),
    /** How many of these tags bring a piece; the others are those of pieces that are in the document already. */
    newPieces(sku: SkuKey, pieces: number, read: Tag[]) {
      const withTag = committed().filter((tag) => skuKey(tag.sku!) === skuKey(sku)).length
      const mayBeThere = makesUp ? read : read.filter(({ wasUnknown, unicode }) => wasUnknown || isBack(unicode))
      const there = mayBeThere.slice(0, Math.max(0, pieces - withTag))
      for (const tag of read) tag.isMadeUp = there.includes(tag)
      return read.length - there.length
    },
    /** Codes of the pieces in the document, as the tag system knows them. */
    soldTags: () =>
      committed().flatMap(({ unicode, barcode }) => (isPlaceholder(unicode) ? [] : { skuCode: barcode, unicode })),
    /** The tags of what is sold; the reader may still see them. */
    release(unicodes: string[]) {
      makesUp = false
      remove(committed().filter(({ unicode }) => unicodes.includes(unicode)))
    },

    dumpUnicodes(): TagDump {
      const { usedRfid, coveredMap } = state
      const unicodeMap = committed().map(({ unicode, barcode, epc, sku }): TagDump['unicodeMap'][number] => [
        unicode,
        barcode,
        { epc, ...sku! }
      ])
      const maybeSold = inStage('maybeSold', 'queued', 'asked').flatMap((tag) =>
        tag.hasWaited ? { ...tag, stage: 'maybeSold' as const } : []
      )
      return { unicodeMap, coveredMap, usedRfid, maybeSold, ...(makesUp && { makesUp }) }
    },
    /** Tags that were kept without their goods find them in the document. */
    restoreUnicodes(
      { unicodeMap, maybeSold = [], makesUp: isWanted = false }: Partial<TagDump>,
      goods: readonly Pieces[] = []
    ) {
      makesUp = isWanted
      byUnicode.clear()
      byEpc.clear()
      for (const [unicode, barcode, kept] of unicodeMap ?? []) {
        const held = kept ?? goods.find(({ skuBarCode }) => skuBarCode === barcode)
        if (!unicode || !barcode || !held) continue
        const { goodsSn, colorId, sizeId } = held
        const epc = kept?.epc ?? ''
        const sku = { goodsSn, colorId, sizeId }
        const tag: Tag = { epc, unicode, barcode, sku, name: '', status: 'added', stage: 'committed', isStreamed: true }
        byUnicode.set(unicode, tag)
        if (epc) byEpc.set(epc, tag)
      }
      for (const tag of maybeSold) {
        byUnicode.set(tag.unicode, tag)
        if (tag.epc) byEpc.set(tag.epc, tag)
      }
      publish()
    },

    /** A new round: the summary begins anew, the document keeps its tags. */
    beginRound() {
      for (const set of [shown, epcs, readAgain]) set.clear()
      duplicated = 0
      for (const tag of inStage('removed', 'sold')) tag.stage = undefined
      publish()
    },
    clear() {
      for (const held of [byUnicode, byEpc, shown, epcs, readAgain]) held.clear()
      duplicated = 0
      makesUp = false
      publish()
    }
  }
}
export type Tags = ReturnType<typeof useTags>
