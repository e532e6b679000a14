import { partition, withTimeout } from 'es-toolkit'
import { promisifyRequest } from 'idb-keyval'
import { emit } from '../events'
import { openPersistDb, persistDbAtLast } from './database'
import { outlivesPowerCut, type StoredKey } from './storedKeys'

/*
 * Browsers write local storage to disk late, in a busy hour by minutes. Work that must outlive a killed browser also goes
 * into the database, and is put back at the next start where local storage is behind. Everybody reads local storage.
 */

interface Entry {
  key: StoredKey
  /** Later ones are higher, whatever the clock does. */
  stamp: number
  text?: string
  /** When it was removed, in ms. */
  removed?: number
}
/** The database has other things too. */
const PREFIX = 'work:'
/** By then local storage has long let go on disk too. */
const DAY = 24 * 3600_000

/** Of what was written last, in any window. */
const latestStamp = () => Number(localStorage.getItem('diskStamp')) || 0
function setLatestStamp(stamp: number) {
  try {
    localStorage.setItem('diskStamp', String(stamp))
  } catch {
    // What is put back needlessly is what stands there.
  }
}

let db: IDBDatabase | undefined
/** What the database has yet to be opened for. */
const waiting = new Map<StoredKey, Entry>()
let transaction: IDBTransaction | undefined
/** Transactions end in the order in which they were begun: this is the last one's end. */
let written: Promise<unknown> = Promise.resolve()
let isSilent = false

/** A page that goes has no time to end its transactions. */
let isGoing = false
window.addEventListener('pagehide', () => void (isGoing = true), true)
window.addEventListener('pageshow', () => void (isGoing = false))

/** What is written in one task is on disk together, or not at all: no payment is forgotten while its cart still stands. */
function change(step: (kv: IDBObjectStore) => void) {
  try {
    step(transaction!.objectStore('kv'))
  } catch {
    // That of an earlier task has ended.
    transaction = db!.transaction('kv', 'readwrite', { durability: 'strict' })
    written = promisifyRequest(transaction)
      .catch(() => {})
      .then(() => void (isSilent = false))
    step(transaction.objectStore('kv'))
  }
  // Older browsers can't.
  if (isGoing) transaction!.commit?.()
}

function write() {
  try {
    change((kv) => waiting.forEach((entry) => kv.put(entry, PREFIX + entry.key)))
    waiting.clear()
  } catch {
    // The browser has closed it. The next change opens it again.
    db = undefined
  }
}
async function connect(open = openPersistDb) {
  db = await open()
  if (db && waiting.size) write()
}

/** Local storage has taken this text, or has let go of the key. */
export function copyToDisk(key: StoredKey, text?: string) {
  if (!outlivesPowerCut(key)) return
  const stamp = Math.max(latestStamp() + 1, Date.now())
  setLatestStamp(stamp)
  waiting.set(key, { key, stamp, ...(text === undefined ? { removed: Date.now() } : { text }) })
  if (db) write()
  else void connect()
}

async function writeAll() {
  if (waiting.size) await connect()
  await written
}
/** Resolves once all of it is on disk. A database that doesn't answer is waited for once, until it does. */
export async function allOnDisk() {
  if (!isSilent) await withTimeout(writeAll, 500).catch(() => void (isSilent = true))
}

async function entries() {
  await connect(persistDbAtLast)
  const range = db && IDBKeyRange.bound(PREFIX, `${PREFIX}\uffff`)
  return db ? promisifyRequest<Entry[]>(db.transaction('kv').objectStore('kv').getAll(range)) : []
}

/** At the start: what the browser hadn't taken to disk when it ended. */
export async function putBack(keep: (key: StoredKey, text: string) => void) {
  const known = latestStamp()
  const work = Object.keys(localStorage).filter(outlivesPowerCut)
  const before = new Map(work.map((key) => [key, localStorage.getItem(key)]))
  let isLate = false
  const restored = entries()
    .then((all) => {
      // The answer may come when somebody is working: what they have written stays. A payment comes back all the same.
      const isAsBefore = ({ key }: Entry) => localStorage.getItem(key) === (before.get(key) ?? null)
      restore(all.filter(isAsBefore), known, keep)
      if (isLate) emit('workPutBack')
    })
    .catch((error) => console.warn('nothing was put back', error))
  await withTimeout(() => restored, 3000).catch(() => void (isLate = true))
}

function restore(all: Entry[], known: number, keep: (key: StoredKey, text: string) => void) {
  const [later, old] = partition(all, ({ stamp }) => stamp > known)
  const [removed, kept] = partition(later, ({ text }) => text === undefined)
  for (const { key } of removed) localStorage.removeItem(key)
  for (const { key, text } of kept)
    try {
      keep(key, text!)
    } catch (error) {
      console.warn(`${key} was not put back`, error)
    }
  if (later.length) setLatestStamp(Math.max(latestStamp(), ...later.map(({ stamp }) => stamp)))
  // Only now has local storage let go of them: their day begins anew.
  for (const { key } of removed) copyToDisk(key)
  const past = old.filter(({ removed: time }) => time && Math.abs(Date.now() - time) > DAY)
  if (past.length) change((kv) => past.forEach(({ key }) => kv.delete(PREFIX + key)))
}
