import { isPlainObject, pick } from 'es-toolkit'
import { toRaw } from 'vue'
import { readStored } from '@/core/base/kept/storage'
import { diskRecord } from './diskRecord'

/* The modules that a restart finds as they were. Everything else is loaded anew. */

const KEPT = ['user', 'nav', 'lhpay', 'serverDomain']

const KEY = 'retailStore'
const record = diskRecord(KEY, 'retailStore_in_idb', {
  ls_full: `${KEY}_ls`,
  idb_write: `${KEY}_idb`,
  ls_error: 'persist_set_ls_error',
  ls_quota: 'persist_ls_quota',
  marker_fail: 'persist_marker_fail',
  idb_full_ok: 'persist_idb_ok',
  idb_fail: 'persist_idb_fail',
  idb_read_ok: 'idb_rehydrate_ok',
  idb_read_miss: 'idb_rehydrate_miss',
  idb_read_parse_fail: 'idb_rehydrate_parse_fail'
})
export const forgetSnapshot = record.forget

/**
 * What was saved wins, lists as a whole; a saved null, something of another kind and what only the current state has
 * change nothing.
 */
export function mergePersistedState(current: unknown, saved: unknown): unknown {
  if (saved === null || saved === undefined) return current ?? saved
  if (Array.isArray(saved) && (!current || Array.isArray(current))) return saved.filter((row) => row !== null)
  if (!isPlainObject(saved)) return typeof current === 'object' && current ? current : saved
  if (!isPlainObject(current)) return Array.isArray(current) ? current : saved
  const merged = Object.entries(saved).map(([key, value]) => [key, mergePersistedState(current[key], value)])
  return { ...current, ...Object.fromEntries(merged) }
}

interface Mutation {
  type: string
  payload: unknown
}
interface Store {
  readonly state: object
  replaceState(state: unknown): void
  subscribe(listener: (mutation: Mutation) => void): void
  commit(type: never, payload: never): void
}

/** Brings the last run's state back and keeps each change from then on. Resolves when the state is there. */
export async function keepSnapshot(store: Store) {
  const restore = (saved: unknown) => store.replaceState(mergePersistedState(toRaw(store.state), saved))
  const save = () => record.write({ full: JSON.stringify(pick(toRaw(store.state) as Record<string, unknown>, KEPT)) })

  /** Changes made while the state is still on its way from the database. */
  let early: Mutation[] | undefined = record.isInDatabase() ? [] : undefined
  store.subscribe((mutation) => {
    if (!KEPT.includes(mutation.type.split('/')[0]!)) return
    if (early) early.push(mutation)
    else save()
  })

  if (!early) return restore(readStored(KEY))
  const saved = await record.read()
  const newer = early
  early = undefined
  if (!saved) return
  restore(saved)
  for (const { type, payload } of newer) store.commit(type as never, payload as never)
}
