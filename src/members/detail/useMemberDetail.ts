import { computed, ref, shallowRef } from 'vue'
import { getTargetInfo, type Member, type MemberTarget } from '@/api/members'
import type { Id } from '@/api/replies'
import { neededAnswer } from '@/core/base/backend/answer'
import { accepted } from '@/core/base/backend/reply'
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

  /** Saved along with the member: an old one would undo what was changed elsewhere. */
  const targetInfo = shallowRef<MemberTarget>()
  const target = neededAnswer('会员营销资料', '保存会员会清空原有的营销资料。')
  function loadTarget() {
    targetInfo.value = undefined
    return target.ask(
      () => getTargetInfo({ clientId }).then(accepted),
      ({ object }) => void (targetInfo.value = object ?? {})
    )
  }

  return {
    clientDetail,
    targetInfo,
    failed,
    load,
    loadTarget,
    /** All that is saved along with the member is there, or may be lost. */
    mayEdit: target.mayGoOn,
    isReady: computed(() => Boolean(clientDetail.value) && !failed.value)
  }
}
