import { computed, onScopeDispose, proxyRefs, ref, toRefs, watch } from 'vue'
import type { Id } from '@/api/replies'
import { endNumber } from '@/core/base/input/endNumber'
import { ServerConfig } from '@/core/base/serverConfig'
import type { SkuKey } from '@/core/trade/types'
import { rfidLog } from './rfidLog'
import { useRound } from './round'
import { type ReadGoods, useTagGoods } from './tagGoods'
import { soldPieces } from './soldTags'
import { useTags } from './tags'

/** Whether this company reads tags on this device. */
export const rfidEntryVisible = computed(() => ServerConfig.rfidDeviceEnabled)

/** What each document on this device does when its company no longer reads tags. */
const resets = new Set<() => void>()
watch(rfidEntryVisible, (isOn) => {
  if (isOn) return
  resets.forEach((reset) => reset())
  rfidLog('rfid-device')('reset-all-on-logout', { ok: true, sessions: resets.size })
})

export interface RfidScanOptions {
  mode?: 'sale' | 'refund'
  /** Goods into the document, in one go. */
  addGoodsList: (goods: ReadGoods[]) => void
  /** How many the document has of a SKU. */
  piecesOf?: (sku: SkuKey) => number
  /** Codes of pieces of which nobody knows yet whether they were sold: their tags wait. */
  openPieces?: () => string[]
  /** Whether the piece with this code has come back with its order, which brings no tags. */
  isBack?: (unicode: string) => boolean
  /** Empties the document, to read anew. False: not now, and the cashier has been told. */
  clearOrder: () => unknown
  /** Whose goods are looked up; of all shops without one. */
  getVisibleStoreId?: () => Id | null
  /** False: the document takes no goods now, and the cashier has been told. */
  beforeStart?: () => boolean
}

/** Reads tags into one document, from the reader that all documents share. */
export function useRfidScan({
  mode = 'sale',
  addGoodsList,
  piecesOf,
  openPieces = () => [],
  isBack,
  getVisibleStoreId,
  clearOrder,
  beforeStart
}: RfidScanOptions) {
  const log = rfidLog(`rfid-${mode}`)
  const soldBefore = () =>
    new Map([
      ...openPieces().map((code) => [code, 'maybeSold'] as const),
      ...soldPieces().map((code) => [code, 'sold'] as const)
    ])
  const tags = useTags(mode === 'sale' ? soldBefore : undefined, isBack)
  const add: typeof addGoodsList = (read) => {
    endNumber()
    addGoodsList(read)
  }
  const goods = useTagGoods({
    tags,
    addGoodsList: add,
    piecesOf,
    getVisibleStoreId,
    log,
    failed: () => round.promptRecords()
  })
  const round = useRound({ mode, tags, goods, log, clearOrder, beforeStart })
  const { start, restart, stop, stopAndApply, finish, resetCaches } = round
  const { status, busy, settling, roundScanned, emptyRound, recordsPromptId } = round
  const retrying = ref(false)

  resets.add(resetCaches)
  onScopeDispose(() => {
    resets.delete(resetCaches)
    resetCaches()
  })

  return {
    rfidEntryVisible,
    state: proxyRefs({
      ...toRefs(tags.state),
      status,
      busy,
      settling,
      roundScanned,
      emptyRound,
      recordsPromptId,
      retrying
    }),
    start,
    restart,
    stop,
    stopAndApply,
    finish,
    resetCaches,
    async retryFailed() {
      if (retrying.value || !tags.state.retryableCount) return
      retrying.value = true
      await goods.retryFailed().finally(() => (retrying.value = false))
    },

    maybeSold: () => tags.inStage('maybeSold').map(({ unicode }) => unicode),
    takeUnsold: goods.takeUnsold,
    makeUp: tags.makeUp,
    soldTags: tags.soldTags,
    /** Fewer tags were read than pieces are in the document. */
    isMissingCode: (goodsSn: string, quantity: number) =>
      tags.state.usedRfid && (tags.state.coveredMap[goodsSn] ?? 0) < quantity,
    keepWithin: (goods: Parameters<typeof tags.keepWithin>[0]) =>
      tags.keepWithin(goods).forEach((trimmed) => log('trim-unicodes', { ok: true, ...trimmed })),
    dumpUnicodes: tags.dumpUnicodes,
    restoreUnicodes: tags.restoreUnicodes
  }
}
export type RfidScan = ReturnType<typeof useRfidScan>
