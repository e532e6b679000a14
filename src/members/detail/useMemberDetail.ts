import { computed, ref, shallowRef } from 'vue'
import { getTargetInfo, type Member, type MemberTarget } from '@/api/members'
import type { Id } from '@/api/replies'
import { latest } from '@/core/base/latest'
import { loadMember } from '../loadMember'

/** One member, as long as they are on show. */
export function useMemberDetail(clientId: Id) {
  const clientDetail = shallowRef<Member>()
  const failed = ref(false)
  const newest = latest()
  async function load() {
    const isNewest = newest()
    failed.value = false
    const member = await loadMember(clientId)
    if (!isNewest()) return
    if (member) clientDetail.value = member
    failed.value = !member
  }

  /** Saved along with the member. */
  const targetInfo = shallowRef<MemberTarget>()
  const loadTarget = async () => {
    const reply = await getTargetInfo({ clientId }).catch(() => undefined)
    targetInfo.value = (reply?.statusCode === 1 && reply.object) || {}
  }

  return {
    clientDetail,
    targetInfo,
    failed,
    load,
    loadTarget,
    isReady: computed(() => Boolean(clientDetail.value) && !failed.value)
  }
}
