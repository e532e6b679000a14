import { setAliLog } from '@/core/base/log'

/* A remote log request is an address: long records go in parts, one at a time, when the till has nothing else to do. */

const MOST_CHARACTERS = 6000
const MOST_WAITING = 50
const PAUSE = 3000
const REQUEST_LIMIT = 8000

interface Batch {
  topic: string
  log: object
}
const waiting: Batch[] = []
let isSending = false
let lastStart = -Infinity
let droppedFlushes = 0

const lengthOf = (value: unknown) => encodeURIComponent(JSON.stringify(value)).length

/** A record that is too long by itself gets a part of its own. */
export function splitRecords(header: object, events: object[], snapshot: object[]) {
  const empty = lengthOf({ ...header, batchIndex: 9999, batchCount: 9999, events: [], snapshot: [] })
  const batches = [{ events: [] as object[], snapshot: [] as object[] }]
  let size = empty
  const place = (list: 'events' | 'snapshot', item: object) => {
    let batch = batches.at(-1)!
    const own = lengthOf(item)
    const cost = own + (batch[list].length ? 3 : 0)
    if (size + cost > MOST_CHARACTERS && batch.events.length + batch.snapshot.length > 0) {
      batch = { events: [], snapshot: [] }
      batches.push(batch)
      size = empty
    }
    size += own + (batch[list].length ? 3 : 0)
    batch[list].push(item)
  }
  events.forEach((event) => place('events', event))
  snapshot.forEach((sku) => place('snapshot', sku))
  return batches.map((batch, index) => ({ ...header, batchIndex: index + 1, batchCount: batches.length, ...batch }))
}

function sendNext() {
  if (isSending || !waiting.length) return
  isSending = true
  setTimeout(
    async () => {
      const { topic, log } = waiting.shift()!
      const droppedQueuedOrderCount = droppedFlushes
      droppedFlushes = 0
      lastStart = Date.now()
      try {
        await setAliLog(topic, droppedQueuedOrderCount ? { ...log, droppedQueuedOrderCount } : log, REQUEST_LIMIT)
      } catch {
        // The part is lost, but not the number: a later one tells it.
        droppedFlushes += droppedQueuedOrderCount
      }
      isSending = false
      sendNext()
    },
    // The clock may have been set back.
    Math.min(PAUSE, Math.max(0, lastStart + PAUSE - Date.now()))
  )
}

const whenIdle = (work: () => void) =>
  window.requestIdleCallback ? window.requestIdleCallback(work, { timeout: 3000 }) : setTimeout(work, 2000)

export function sendInBatches(topic: string, header: object, events: object[], snapshot: object[]) {
  whenIdle(() => {
    const logs = splitRecords(header, events, snapshot)
    if (waiting.length + logs.length > MOST_WAITING) droppedFlushes++
    else waiting.push(...logs.map((log) => ({ topic, log })))
    sendNext()
  })
}
