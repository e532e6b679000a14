import { latest } from '@/core/base/latest'
import { readStored } from '@/core/base/kept/storage'
import type { StoredKey } from '@/core/base/kept/storedKeys'
import { failureOf, idbDeleteKey, idbGetText, idbPutText, storagePersistAliLog } from '@/core/base/kept/database'

const isQuotaError = (failure: unknown) => {
  const { errorName, errorMessage } = failureOf(failure)
  return errorName === 'QuotaExceededError' || /quota|exceeded/i.test(errorMessage)
}

export const sizeOf = (text: string) => ({ payloadLength: text.length, payloadKb: Math.round(text.length / 1024) })

/**
 * A record that survives a restart: in local storage while it fits there, else in the browser database, with a marker
 * in local storage that says so. The database takes its time: a write that a newer one has overtaken changes nothing.
 *
 * The remote log knows steps and phases by their own names, the steps behind the key, or by those that are given here.
 */
export function diskRecord(key: StoredKey, marker: StoredKey, names: Record<string, string> = {}) {
  const newest = latest()
  const report = (step: string, phase: string, fields: object) =>
    storagePersistAliLog({ eventLabel: `${key}_${names[step] ?? step}`, phase: names[phase] ?? phase, key, ...fields })
  const isInDatabase = () => localStorage.getItem(marker) === '1'

  function forget() {
    newest()
    localStorage.removeItem(key)
    localStorage.removeItem(marker)
    void idbDeleteKey(key)
  }

  function putHere(target: string, text: string, step: string, phase: string) {
    try {
      localStorage.setItem(target, text)
    } catch (failure) {
      report(step, phase, { quota: isQuotaError(failure), ...failureOf(failure) })
    }
  }

  async function moveToDatabase(versions: [string, string][], stub: string | undefined, isNewest: () => boolean) {
    for (const [version, text] of versions) {
      const isKept = await idbPutText(key, text)
      if (!isNewest()) return
      if (!isKept) continue
      // The older copy here goes first: it makes room for the marker.
      localStorage.removeItem(key)
      putHere(marker, '1', 'marker_fail', 'marker_write')
      if (stub) putHere(key, stub, 'stub_ls_fail', 'ls_full')
      report(`idb_${version}_ok`, 'idb_write', { backend: 'indexedDB', ...sizeOf(text) })
      return
    }
    report('idb_fail', 'idb_write', { quota: true, ...sizeOf(versions[0]![1]) })
  }

  async function readDatabase<T>() {
    const text = await idbGetText(key)
    if (text === undefined) return void report('idb_read_miss', 'idb_read', {})
    try {
      const record = JSON.parse(text) as T
      report('idb_read_ok', 'idb_read', { backend: 'indexedDB', payloadLength: text.length })
      return record
    } catch (failure) {
      return void report('idb_read_parse_fail', 'idb_read', failureOf(failure))
    }
  }

  return {
    isInDatabase,
    forget,
    /**
     * Keeps the first of these versions that fits here, and returns its name. If none does, the first that the
     * database takes goes there, and the stub stays here.
     */
    write(versions: Record<string, string>, stub?: string) {
      const isNewest = newest()
      const all = Object.entries(versions)
      for (const [version, text] of all)
        try {
          localStorage.setItem(key, text)
          localStorage.removeItem(marker)
          void idbDeleteKey(key)
          return version
        } catch (failure) {
          const quota = isQuotaError(failure)
          const step = quota ? 'ls_quota' : 'ls_error'
          const fields = { quota, ...failureOf(failure), ...sizeOf(text) }
          report(version === 'slim' ? 'ls_slim_fail' : step, `ls_${version}`, fields)
          if (!quota) return undefined
        }
      void moveToDatabase(all, stub, isNewest)
      return undefined
    },
    /** What stands here is only the fallback of what went to the database. */
    read: async <T>() => (isInDatabase() ? await readDatabase<T>() : undefined) ?? readStored<T>(key)
  }
}
