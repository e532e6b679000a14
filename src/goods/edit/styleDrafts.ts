import { perUser } from '@/core/base/kept/storage'
import type { WorkKey } from '@/core/base/kept/storedKeys'
import { appStore } from '@/core/store'
import type { StyleRecord } from './styleRecord'

interface StyleDraft extends Partial<StyleRecord> {
  /** Nobody has put it aside: it goes on as it was, its number and limits included. */
  isCutOff?: boolean
}

/** What was put aside about goods: one for each user, and for saved goods one each. */
export function draftsUnder<Kept = StyleDraft>(key: WorkKey) {
  const drafts = perUser<Kept>(key)
  /** Of whoever is signed in now, also when it is written once they are out. */
  return (goodsId?: unknown) => {
    const { id, cid } = appStore.state.user.userLoginInfo?.userVO ?? {}
    const owner = [cid, id, ...(goodsId === undefined ? [] : [goodsId])].join('-')
    return {
      keep: (draft: Kept) => drafts.set(owner, draft),
      /** Once. */
      take() {
        const draft = drafts.get(owner)
        if (draft) drafts.remove(owner)
        return draft
      }
    }
  }
}
