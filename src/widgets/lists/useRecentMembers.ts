import { onScopeDispose, shallowRef, watch } from 'vue'
import { queryRecentCreateUserByMemberCode, type RecentMember } from '@/api/members'
import { isSuccess } from '@/core/base/backend/reply'
import { latest } from '@/core/base/latest'
import { useOnShow } from './openings'

const PAUSE = 10_000

/**
 * Who has joined by the member code in the last minutes, asked for again and again while it is wanted and on show. In the
 * code's own popup every answer counts: without a list there is nobody, and nothing ends the asking.
 */
export function useRecentMembers(isWanted: () => boolean, { isInPopup = false } = {}) {
  const recentMembers = shallowRef<RecentMember[]>([])
  const newest = latest()
  let timer: ReturnType<typeof setTimeout> | undefined

  async function poll() {
    clearTimeout(timer)
    const isNewest = newest()
    // Nobody has asked for it: a bad network isn't worth a message every ten seconds.
    const reply = await queryRecentCreateUserByMemberCode({ ignoreError: true, muteNetworkError: true }).catch(
      () => undefined
    )
    if (!isNewest()) return
    // A failure says nothing of them: those that are there stay.
    if (reply?.object && isSuccess(reply)) recentMembers.value = reply.object.filter(({ clientId }) => clientId)
    else if (reply && (isInPopup || !isSuccess(reply))) recentMembers.value = []
    // Where nobody looks at it, a refusal or a failure stands until it is wanted anew.
    if (isInPopup || isSuccess(reply)) timer = setTimeout(poll, PAUSE)
  }
  function stop() {
    newest()
    clearTimeout(timer)
  }
  watch(useOnShow(isWanted), (wanted) => void (wanted ? poll() : stop()), { immediate: true })
  onScopeDispose(stop)

  return { recentMembers, refreshRecentMembers: poll }
}
