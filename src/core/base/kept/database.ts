import { withTimeout } from 'es-toolkit'
import { promisifyRequest } from 'idb-keyval'
import { setLog } from '../log'

/* The web view's own database: what local storage can't take, or takes to disk too late. Nothing here throws. */

export const failureOf = (failure: unknown) => {
  const { name, message } = failure as Error
  return { errorName: name, errorMessage: message }
}

/** Tells the remote log where a record was put or found, and what stood in the way. */
export function storagePersistAliLog({ eventLabel, ...fields }: { eventLabel: string } & Record<string, unknown>) {
  try {
    setLog('ali_retail_storage_persist', eventLabel, fields)
  } catch (failure) {
    console.warn(eventLabel, failure)
  }
}

async function open() {
  if (typeof indexedDB === 'undefined') {
    const errorMessage = 'no indexedDB in this web view'
    storagePersistAliLog({ eventLabel: 'idb_open_skip', idbAvailable: false, errorMessage })
    return undefined
  }
  let eventLabel = 'idb_open_throw'
  try {
    const request = indexedDB.open('retailPersistFallback', 1)
    eventLabel = 'idb_open_error'
    request.onupgradeneeded = () => void request.result.createObjectStore('kv')
    const opening = promisifyRequest(request).then((db) => {
      db.onclose = () => void (opened = undefined)
      // One that comes late serves whoever asks from now on.
      opened = Promise.resolve(db)
      return db
    })
    coming = opening.catch(() => undefined)
    // Some web views never answer after a cold start, and the app waits for this.
    return await withTimeout(() => opening, 3000)
  } catch (failure) {
    storagePersistAliLog({ eventLabel, idbAvailable: false, ...failureOf(failure) })
    return undefined
  }
}
let opened: Promise<IDBDatabase | undefined> | undefined
let coming: Promise<IDBDatabase | undefined> | undefined
/** Opened on first use; where that fails, the app does without. */
export const openPersistDb = () => (opened ??= open())
/** For who can wait, perhaps for ever. */
export const persistDbAtLast = async () => (await openPersistDb()) ?? coming

/** Resolves when the step is on disk, in the order in which steps were begun. */
async function transact<T>(mode: IDBTransactionMode, step: (kv: IDBObjectStore) => IDBRequest<T>) {
  const db = await openPersistDb()
  if (!db) return undefined
  const transaction = db.transaction('kv', mode)
  const request = step(transaction.objectStore('kv'))
  await promisifyRequest(transaction)
  return request
}

export async function idbGetText(key: string): Promise<string | undefined> {
  try {
    const found: unknown = (await transact('readonly', (kv) => kv.get(key)))?.result
    return typeof found === 'string' ? found : undefined
  } catch (failure) {
    storagePersistAliLog({ eventLabel: 'idb_get_throw', phase: 'idb_read', key, ...failureOf(failure) })
    return undefined
  }
}

/** True once the text is kept. */
export async function idbPutText(key: string, text: string): Promise<boolean> {
  let eventLabel = 'idb_set_throw'
  try {
    const put = (kv: IDBObjectStore) => {
      const request = kv.put(text, key)
      eventLabel = 'idb_set_tx_error'
      return request
    }
    return Boolean(await transact('readwrite', put))
  } catch (failure) {
    storagePersistAliLog({
      eventLabel,
      phase: 'idb_write',
      key,
      payloadLength: text.length,
      ...failureOf(failure)
    })
    return false
  }
}

export const idbDeleteKey = (key: string): Promise<void> =>
  transact('readwrite', (kv) => kv.delete(key)).then(
    () => {},
    () => {}
  )
