import type { ConfigEntry } from '@/api/replies'
import { on } from '@/core/base/events'

/** A user's setting that holds here, though the backend hasn't said yes to it yet. */
interface Unsaved {
  entry: ConfigEntry
  /** What the backend has instead. */
  stored?: ConfigEntry
}

/** By key. */
export const unsaved = new Map<string, Unsaved>()
on('signedOut', () => unsaved.clear())

/** The backend's list, but for what has been set here since. */
export function withUnsaved(list: ConfigEntry[]) {
  for (const [key, held] of unsaved) held.stored = list.find(({ configKey }) => configKey === key)
  const set = [...unsaved.values()].map(({ entry, stored }) => ({ ...stored, ...entry }))
  return [...list.filter(({ configKey }) => !unsaved.has(configKey)), ...set]
}
