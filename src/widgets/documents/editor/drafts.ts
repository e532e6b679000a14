import { onScopeDispose } from 'vue'
import { recordsIn } from '@/core/base/backend/records'
import type { Id } from '@/core/base/ids'
import type { WorkKey } from '@/core/base/kept/storedKeys'
import { unfinished } from '@/core/base/kept/unfinished'
import { openWindows, thisWindow } from '@/core/base/kept/windows'

/** What the drafts of all kinds of documents hold. */
export interface DocumentDraft<Line extends object = { goodsSn: string }> {
  goodsList: Line[]
  /** Which document it is, from its beginning to its end. */
  recordId: string
  /** Whose editor has written it: as long as both are open, and it isn't put aside, it belongs there. */
  window?: string
  isPutAside?: boolean
}

/** Of a user there may be several: those that no other window has open wait for the next editor. */
export function draftsOf<Line extends { goodsSn: string }, More extends object = object>(
  key: WorkKey,
  failed?: Parameters<typeof unfinished>[0]['failed']
) {
  const drafts = unfinished<'recordId', More & Partial<DocumentDraft<Line>>>({
    key,
    idField: 'recordId',
    isWhole: ({ goodsList }) => recordsIn(goodsList).some(({ goodsSn }) => goodsSn),
    failed
  })
  return {
    ...drafts,
    find: (userId: Id, id: string) => drafts.of(userId).find(({ recordId }) => recordId === id),
    async waiting(userId: Id, own = thisWindow()) {
      const isOpen = await openWindows()
      return drafts.of(userId).filter(({ window: owner, isPutAside }) => isPutAside || owner === own || !isOpen(owner))
    },
    /** Another window has put a draft aside, taken it up or ended it. */
    onChanged(heard: () => void) {
      const hear = ({ key: changed }: StorageEvent) => changed?.includes(key) && heard()
      window.addEventListener('storage', hear)
      onScopeDispose(() => window.removeEventListener('storage', hear))
    }
  }
}
