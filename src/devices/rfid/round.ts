import { delay } from 'es-toolkit'
import { computed, ref } from 'vue'
import { inTime, LIMITS } from '@/core/base/limits'
import { confirmed, showFail, showMask, showSuccess, showText, whileBusy } from '@/core/base/messages'
import { fetchScanData } from './assistant'
import { assistantSteps, tellAssistant } from './assistantSteps'
import { useLiveChannel } from './liveChannel'
import { useReader } from './reader'
import type { RfidLog } from './rfidLog'
import { parseTagPayload, tagBarcode } from './tagRows'
import type { TagGoods } from './tagGoods'
import type { Tags } from './tags'

/** Tags that the stream has missed are asked for once. */
const SECOND_LOOK = 2000
/** What the reader still has to tell the assistant when a sale is over. */
const LAST_FRAMES = 400

/** What the remote log calls it when the door can't be told of a sale, or of a return. */
const DOOR_FAILED = { sale: 'ensureRfidPostSale-fail', refund: 'sync-after-submit' }

/** The time in which the reader reads for one document, from 扫码 to 停止. */
export function useRound({
  mode,
  tags,
  goods,
  log,
  beforeStart = () => true,
  clearOrder
}: {
  mode: 'sale' | 'refund'
  tags: Tags
  goods: TagGoods
  log: RfidLog
  beforeStart?: () => boolean
  clearOrder: () => unknown
}) {
  const assistant = assistantSteps(mode, log)
  const reader = useReader(mode)
  const live = useLiveChannel({
    isReading: reader.isReading,
    log,
    receive(rows) {
      if (tags.ingestTagRows(rows).enqueued) goods.scheduleBarcodeFlush()
    }
  })
  const roundScanned = ref(false)
  const emptyRound = ref(false)
  /** The cashier has ended the round, and what it has read is being looked up. */
  const settling = ref(false)
  const recordsPromptId = ref(0)
  let isPrompted = false
  /** Another one for each round, and when the document is cleared. */
  let round = {}
  let lookingUp: Promise<void> | undefined

  function promptRecords() {
    if (isPrompted) return
    isPrompted = true
    recordsPromptId.value++
  }

  // ---- 扫码 and 重扫

  async function readMissed(mine: object) {
    await delay(SECOND_LOOK)
    if (mine !== round || !reader.isReading()) return
    const { ok, errKind, list } = await fetchScanData()
    if (mine !== round || !reader.isReading()) return
    if (!ok) return log('scan-poll', { ok, errKind })
    const unmatched = new Set(
      tags.state.records.flatMap(({ status, barcode }) => (status === 'unmatched' ? barcode : []))
    )
    const missed = parseTagPayload(list).filter((row) => !unmatched.has(tagBarcode(row)))
    const { enqueued } = tags.ingestTagRows(missed, 'final')
    if (!enqueued) return
    log('scan-poll', { ok: true, got: missed.length, enqueued })
    goods.scheduleBarcodeFlush(true)
  }

  /** The reader is ours, and starts. */
  async function begin(command: 'scanstart' | 'scanrestart', timeout?: number) {
    const mine = (round = {})
    isPrompted = false
    emptyRound.value = false
    tags.beginRound()
    goods.beginRound()
    await live.preconnect()
    if (command === 'scanstart') await assistant.prepareDoor()
    if (mine !== round) return false
    const { ok, errKind, cost } = await tellAssistant(command, timeout)
    log(command, { ok, errKind, cost })
    const isMeant = mine === round
    if (isMeant && !ok) live.close()
    if (!isMeant && ok) await tellAssistant('scanstop')
    if (!isMeant || !ok) return false
    reader.change('reading')
    roundScanned.value = true
    void live.keepOpen()
    void readMissed(mine)
    return true
  }

  async function start() {
    await reader.stopped()
    if (!reader.isFree()) {
      if (!reader.isMine()) log('busy-holder', { ok: false, holder: reader.holder() })
      return false
    }
    if (!beforeStart()) return false
    reader.take('starting')
    const hideMask = showMask('正在启动扫描…')
    try {
      if (!(await assistant.isReady()) || !reader.isStarting()) return false
      if (await begin('scanstart')) showSuccess('正在读取，请放置商品')
      else if (reader.isStarting()) showFail('启动扫描失败，请重试')
      return reader.isReading()
    } finally {
      hideMask()
      if (!reader.isReading()) reader.release()
    }
  }

  async function restart() {
    const isWanted = await confirmed({
      title: '重扫确认',
      message: '重扫将清空已添加的商品，并清除本轮已缓存的唯一码数据。是否继续重扫？',
      confirmButtonText: '确定重扫'
    })
    await reader.stopped()
    if (!isWanted || reader.phase() === 'starting' || clearOrder() === false) return
    reader.take('starting')
    forget()
    try {
      if (await begin('scanrestart', 45_000)) showSuccess('已清空并重新扫描')
      else if (reader.isStarting()) showFail('重新扫描失败，请重试')
    } finally {
      if (!reader.isReading()) reader.release()
    }
  }

  // ---- 停止

  async function lastTags() {
    const timeout = LIMITS.tagReaderStop
    await tellAssistant('scanstop', timeout)
    return fetchScanData(undefined, { timeout })
  }

  /**
   * Stops the reader and takes in what it has read; tells how many tags that were. One that hangs keeps nobody waiting:
   * what has been streamed counts.
   */
  async function stopReader() {
    const mine = round
    reader.change('stopping')
    live.close()
    try {
      const last = await inTime(lastTags(), LIMITS.tagReaderStop).catch(() => undefined)
      if (!last?.ok) showFail('扫描助手没有响应，可能有标签没有读到，请核对商品', 5000)
      const rows = parseTagPayload(last?.list ?? [])
      if (mine === round) tags.ingestTagRows(rows, 'final')
      return rows.length
    } finally {
      reader.release()
    }
  }

  function sayOutcome() {
    const { queryFailed, noUnicode, matched } = tags.state
    const known = tags.readAgain()
    if (emptyRound.value) showFail('没有读到标签，请确认设备已在读取，再试一次', 4000)
    else if (queryFailed) showFail(`有 ${queryFailed} 个条码没查成，请重试`, 4000)
    else if (noUnicode) showFail(`石雀系统没识别出这 ${noUnicode} 枚标签，请在石雀系统里把标签绑定到商品`, 4000)
    else if (matched) showSuccess(`已加入 ${matched} 件商品`)
    else if (known) showText(`${known} 枚标签已在单据里，没有新增`)
    if (noUnicode && queryFailed) showText(`另有 ${noUnicode} 枚标签石雀没识别出`, 3000)
  }

  async function lookUpRound(isManual: boolean) {
    const mine = round
    const rows = await (isManual ? whileBusy('正在核对扫描数据…', stopReader) : stopReader())
    if (mine === round) await goods.drainPendingBarcodes()
    // Another round has begun, or the document is another one.
    if (mine !== round) return
    const { records, liveCount, matched, duplicated, queryFailed, unmatched, noUnicode } = tags.state
    emptyRound.value = !records.length && !live.frames() && !rows
    if (queryFailed || unmatched || noUnicode) promptRecords()
    if (isManual) sayOutcome()
    const sold = tags.inStage('sold', 'maybeSold').filter(({ status }) => status !== 'queryFailed')
    const how = sold.every(({ stage }) => stage === 'sold') ? '刚刚' : '可能刚刚'
    if (sold.length) showText(`${sold.length} 枚标签的商品${how}售出，没有加入单据`, 4000)
    const counts = { liveCount, matched, unmatched, queryFailed, duplicated, noUnicode, wsFrames: live.frames() }
    const reason = isManual ? 'manual' : 'leave-goods-list'
    log('finish-round', { ok: true, reason, ...counts, emptyRound: emptyRound.value })
  }

  /** Nobody waits for the round any more. The reader is free once it has answered. */
  function cancelStart() {
    if (!reader.isStarting()) return
    round = {}
    live.close()
    reader.change('stopping')
  }

  /** What a round that is over has read may still be looked up: whoever needs its goods waits for them. */
  async function end(isManual: boolean) {
    cancelStart()
    if (reader.isReading()) {
      const work = lookUpRound(isManual).finally(() => lookingUp === work && (lookingUp = undefined))
      lookingUp = work
    }
    await lookingUp
  }

  // ---- The document is another one

  function forget() {
    round = {}
    tags.clear()
    goods.reset()
    roundScanned.value = emptyRound.value = false
  }

  return {
    status: computed(() => (reader.phase() === 'reading' ? 'scanning' : 'idle')),
    busy: computed(() => reader.phase() === 'starting' || reader.phase() === 'stopping'),
    settling,
    roundScanned,
    emptyRound,
    recordsPromptId,
    promptRecords,
    start,
    restart,

    async stop() {
      if (!reader.isReading()) return
      settling.value = true
      await end(true).finally(() => (settling.value = false))
    },
    /** Before the goods are settled or left: what has been read is in the document afterwards. */
    stopAndApply() {
      const { liveCount } = tags.state
      if (reader.isReading()) log('stop-quiet-start', { ok: true, liveCount, applyIfRead: true })
      return end(false)
    },

    /** The document is saved with these tags: the door lets them pass. False when it hasn't been told. */
    async finish(unicodes: string[], { notifyFail = true } = {}) {
      const { usedRfid } = tags.state
      const isUsed = usedRfid || roundScanned.value
      const afterStop = !reader.isReading()
      const owned = !afterStop || reader.isFree()
      const holder = reader.holder()
      const unicodeSize = unicodes.length
      log('finish-enter', { ok: true, owned, holder, usedRfid, roundScanned: roundScanned.value, unicodeSize })
      tags.release(unicodes)
      roundScanned.value = emptyRound.value = false
      if (!owned) log('finish-skip', { ok: true, reason: 'owner-changed', holder })
      if (!isUsed || !owned) return false
      reader.take('stopping')
      live.close()
      try {
        await delay(LAST_FRAMES)
        return await assistant.openDoor({ afterStop, notifyFail })
      } catch (errMsg) {
        log(DOOR_FAILED[mode], { ok: false, errMsg })
        return false
      } finally {
        reader.release()
      }
    },

    /** The document is cleared: nothing that was read for it reaches the next one. */
    resetCaches() {
      cancelStart()
      forget()
      if (!reader.isReading()) return
      reader.change('stopping')
      live.close()
      void tellAssistant('scanstop').finally(reader.release)
    }
  }
}
