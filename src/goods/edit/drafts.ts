import { perUser } from '@/core/base/storage'
import { appStore } from '@/core/store'
import type { StyleRecord } from './styleRecord'

/** New goods that somebody has put aside, for their next new goods. */
export function draftUnder(key: 'addGoodsDraft' | 'saleAddGoodsDraft') {
  const drafts = perUser<Partial<StyleRecord>>(key)
  const owner = () => {
    const { id, cid } = appStore.state.user.userLoginInfo?.userVO ?? {}
    return `${cid}-${id}`
  }
  return {
    keep: (draft: Partial<StyleRecord>) => drafts.set(owner(), draft),
    /** Once. */
    take() {
      const draft = drafts.get(owner())
      if (draft) drafts.remove(owner())
      return draft
    }
  }
}
