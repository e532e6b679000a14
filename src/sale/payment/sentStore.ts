import type { Id } from '@/api/replies'
import { isSameId } from '@/core/base/ids'
import { perUser } from '@/core/base/storage'
import type { StoredKey } from '@/core/base/storedKeys'
import { currentUserId } from '@/core/store/userSettings'

/** In ms; tells those of one owner apart. */
interface Sent {
  time: number
}

/**
 * What was sent to be paid outside the register. Until its end is known it may have been booked, over reloads too: each
 * is kept for what it pays, a return for its sale, a recharge for its member.
 */
export function sentStore<T extends Sent>(key: StoredKey, ownerOf: (sent: T) => Id) {
  const store = perUser<T[]>(key)
  const isSame = (one: T, other: T) => isSameId(ownerOf(one), ownerOf(other)) && one.time === other.time
  const listed = () => {
    const held = store.get(currentUserId())
    return Array.isArray(held) ? held : []
  }
  const without = (sent: T) => listed().filter((one) => !isSame(one, sent))

  return {
    of: (owner: Id) => listed().filter((one) => isSameId(ownerOf(one), owner)),
    /** As it stands now; also what has become known of it since. */
    note: (sent: T) => store.set(currentUserId(), [...without(sent), sent]),
    forget: (sent: T) => store.set(currentUserId(), without(sent))
  }
}
