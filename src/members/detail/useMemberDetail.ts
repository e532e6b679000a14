import { computed, ref, shallowRef } from 'vue'
import { getRetailClientInfo, getTargetInfo, type Member, type MemberTarget } from '@/api/members'
import { getClient } from '@/api/register'
import type { Id } from '@/api/replies'
import { latest } from '@/core/base/latest'
import { accepted } from '@/widgets/lists/usePagedList'

/** One member, as long as they are on show. The record is there whole or not at all: what is saved goes back with it. */
export function useMemberDetail(clientId: Id) {
  const clientDetail = shallowRef<Member>()
  const failed = ref(false)
  const newest = latest()
  async function load() {
    const isNewest = newest()
    failed.value = false
    try {
      const [info, { objClient, paidMember }] = await Promise.all([
        getRetailClientInfo({ clientId }).then(accepted),
        getClient({ id: clientId }).then(accepted)
      ])
      if (!isNewest()) return
      if (!info.object || !objClient) throw new Error('no member')
      const { capitalBalance, giftBalance, userId, salerName, priceTypeId, priceTypeName, showOrder } = objClient
      clientDetail.value = {
        ...info.object,
        paidMember: paidMember ?? null,
        capitalBalance,
        giftBalance,
        userId,
        salerName,
        priceTypeId: priceTypeId ?? '',
        priceTypeName: priceTypeName ?? '',
        showOrder: showOrder ?? 100
      }
    } catch {
      if (isNewest()) failed.value = true
    }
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
