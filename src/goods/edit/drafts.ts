import { perUser } from '@/core/base/storage'
import { appStore } from '@/core/store'
import type { StyleRecord } from './styleRecord'

/** New goods that somebody has put aside, for their next new goods. */
export interface Draft extends StyleRecord {
  /** Places whose codes nobody had typed: other goods may have got them since. */
  owedCodes?: string[]
}

/** One for each user. */
export function draftUnder(key: 'addGoodsDraft' | 'saleAddGoodsDraft') {
  const drafts = perUser<Partial<Draft>>(key)
  const owner = () => {
    const { id, cid } = appStore.state.user.userLoginInfo?.userVO ?? {}
    return `${cid}-${id}`
  }
  return {
    keep: (draft: Partial<Draft>) => drafts.set(owner(), draft),
    /** Once. */
    take() {
      const draft = drafts.get(owner())
      if (draft) drafts.remove(owner())
      return draft
    }
  }
}
