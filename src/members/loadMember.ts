import { getRetailClientInfo, type Member } from '@/api/members'
import type { Id } from '@/api/replies'
import { foundBy, tellFailure } from '@/core/base/backend/answer'
import { memberRecord } from '@/terms/memberRecord'

/** A member's record as it is now, whole: what is saved goes back with it. Nothing when it can't be had, which is told. */
export async function loadMember(clientId: Id): Promise<Member | undefined> {
  const failure = '会员资料获取失败，请重试'
  const [info, found] = await Promise.all([
    foundBy(getRetailClientInfo({ clientId }), failure),
    memberRecord(clientId).catch((error: unknown) => void tellFailure(error, failure))
  ])
  if (!info || !found) return undefined
  const { capitalBalance, giftBalance, paidMember, userId, salerName, priceTypeId, priceTypeName, showOrder } =
    found.member
  return {
    ...info,
    paidMember,
    capitalBalance,
    giftBalance,
    userId,
    salerName,
    priceTypeId: priceTypeId ?? '',
    priceTypeName: priceTypeName ?? '',
    showOrder: showOrder ?? 100
  }
}
