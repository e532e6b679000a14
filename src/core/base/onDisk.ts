import { delay, withTimeout } from 'es-toolkit'
import { promisifyRequest } from 'idb-keyval'
import { openPersistDb } from './database'

/*
 * Browsers write local storage to disk late, minutes late in a busy hour. What must outlive a killed browser also goes
 * into the database, and is put back at the start where local storage is behind.
 */

const STAMP = 'diskStamp'
const PREFIX = 'work:'
const DAY = 86_400_000
const KEYS = new Set([
  'backupSaleOrder',
  'purchaseDraftOrder',
  'inventoryDraftOrder',
  'transferDraftOrder',
  'orderRefundDraftOrder',
  'heldCouponChoices',
  'addGoodsDraft',
  'saleAddGoodsDraft',
  'changedGoods',
  'rfidReportRetryQueue',
  'soldTags'
])
const isCopied = (key: string) => KEYS.has(key) || key.startsWith('sent:') || key.startsWith('beside:')

interface Entry {
  stamp: number
  /** Without one it was removed. */
  text?: string
}

const latest = () => Number(localStorage.getItem(STAMP)) || 0
function setLatest(stamp: number) {
  try {
    localStorage.setItem(STAMP, String(stamp))
  } catch {
    // It is put back once more.
  }
}

let db: IDBDatabase | undefined
/** Of this task: it closes by itself with it. */
let transaction: IDBTransaction | undefined
let written: Promise<unknown> = Promise.resolve()
let isSilent = false
/** A page that goes has no time to end its transactions: they are ended at once. */
let isGoing = false
window.addEventListener('pagehide', () => void (isGoing = true), true)
window.addEventListener('pageshow', () => void (isGoing = false))

function store(put: (kv: IDBObjectStore) => unknown) {
  try {
    put(transaction!.objectStore('kv'))
  } catch {
    transaction = db!.transaction('kv', 'readwrite', { durability: 'strict' })
    const own = promisifyRequest(transaction).then(
      () => void (isSilent = false),
      () => {}
    )
    written = Promise.all([written, own])
    put(transaction.objectStore('kv'))
  }
}

/** Local storage has taken this value, or has let go of it. */
export function copyToDisk(key: string, text?: string) {
  if (!isCopied(key)) return
  const entry: Entry = { stamp: Math.max(latest() + 1, Date.now()), text }
  setLatest(entry.stamp)
  if (!db) return
  try {
    store((kv) => kv.put(entry, PREFIX + key))
    if (isGoing) transaction!.commit()
  } catch {
    // Closed or full: local storage has it.
  }
}

/** Resolves once all of it is on disk; a database that doesn't answer is waited for once. */
export async function isOnDisk() {
  if (!db || isSilent) return
  isSilent = true
  await Promise.race([written.then(() => void (isSilent = false)), delay(500)])
}

/** At the start: what local storage hasn't got to disk before the browser ended. */
export async function putBack() {
  const range = IDBKeyRange.bound(PREFIX, `${PREFIX}\uffff`)
  const read = async () => {
    const opened = await openPersistDb()
    if (!opened) return undefined
    const kv = opened.transaction('kv').objectStore('kv')
    const [keys, entries] = await Promise.all([
      promisifyRequest(kv.getAllKeys(range)),
      promisifyRequest<Entry[]>(kv.getAll(range))
    ])
    db = opened
    return keys.map((key, place) => [String(key).slice(PREFIX.length), entries[place]!] as const)
  }
  const all = await withTimeout(read, 3000)
  if (!all) return
  const known = latest()
  const later = all.filter(([, { stamp }]) => stamp > known)
  for (const [key, { text }] of later) if (text === undefined) localStorage.removeItem(key)
  for (const [key, { text }] of later)
    try {
      if (text !== undefined) localStorage.setItem(key, text)
    } catch (error) {
      console.warn(key, error)
    }
  if (later.length) setLatest(Math.max(...later.map(([, { stamp }]) => stamp)))
  const old = all.filter(([, { text, stamp }]) => text === undefined && stamp < Date.now() - DAY)
  if (old.length) store((kv) => old.forEach(([key]) => kv.delete(PREFIX + key)))
}
