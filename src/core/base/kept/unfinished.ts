import { type Id, isSameId } from '../ids'
import { newRecordId } from '../recordId'
import { perUser, storedRecords, writeStored } from './storage'
import type { WorkKey } from './storedKeys'

interface Beside<Work> {
  userId: Id
  work: Work
}

interface Kind<IdField, Work> {
  key: WorkKey
  /** What tells one from another. */
  idField: IdField
  /** What can't be gone on with counts as absent. */
  isWhole: (work: Work) => boolean
  failed?: (action: 'read' | 'remove' | 'removeAll', error: unknown) => void
}

/**
 * What a user has begun on this device and not ended yet. The first stands where every version looks for it, by user;
 * what is begun in further windows has a key of its own each, so that they never write over each other.
 */
export function unfinished<IdField extends string, Work extends { [Field in IdField]?: string }>({
  key,
  idField,
  isWhole,
  failed = () => {}
}: Kind<IdField, Work>) {
  type Known = Work & Record<IdField, string>
  const main = perUser<Work>(key, () => failed('read', 'unreadable'))
  const besideKey = (id: string) => `beside:${key}:${id}` as const
  const first = (userId: Id) => {
    const work = main.get(userId)
    return work && isWhole(work) ? work : undefined
  }
  const remove = (userId: Id, id: string) => {
    try {
      if (main.get(userId)?.[idField] === id) main.remove(userId)
    } catch (error) {
      // What has ended must not come back.
      failed('remove', error)
      try {
        writeStored(key, undefined)
      } catch (again) {
        failed('removeAll', again)
      }
    }
    writeStored(besideKey(id), undefined)
  }

  return {
    /** The user's, the one that every version knows first. */
    of(userId: Id): Known[] {
      const work = first(userId)
      // Older versions gave it no id.
      if (work && !work[idField]) main.set(userId, { ...work, [idField]: newRecordId() })
      const others = storedRecords<Beside<Work>>(besideKey(''))
        .filter(([, beside]) => isSameId(beside.userId, userId))
        .map(([id, { work }]) => ({ ...work, [idField]: id }))
      return [first(userId), ...others].filter((one): one is Known => Boolean(one?.[idField] && isWhole(one)))
    },
    /** Throws when the storage is full; the copy before stays. */
    keep(userId: Id, work: Known, replaced: string[] = []) {
      const id = work[idField]
      const held = first(userId)?.[idField]
      const isBeside = localStorage.getItem(besideKey(id)) !== null || (held && ![id, ...replaced].includes(held))
      if (isBeside) writeStored(besideKey(id), { userId, work })
      else main.set(userId, work)
      for (const gone of replaced) remove(userId, gone)
    },
    remove
  }
}
