import { getRetailClientInfo, type Member } from '@/api/members'
import { getClient } from '@/api/register'
import type { Id } from '@/api/replies'
import { foundBy, yesTo } from '@/core/base/answer'
import { showFail } from '@/core/base/messages'

/** A member's record as it is now, whole: what is saved goes back with it. Nothing when it can't be had, which is told. */
export async function loadMember(clientId: Id): Promise<Member | undefined> {
  const failure = '会员资料获取失败，请重试'
  const [info, balances] = await Promise.all([
    foundBy(getRetailClientInfo({ clientId }), failure),
    yesTo(getClient({ id: clientId }), failure)
  ])
  if (!info || !balances) return undefined
  if (!balances.objClient) return void showFail(failure)
  const { capitalBalance, giftBalance, userId, salerName, priceTypeId, priceTypeName, showOrder } = balances.objClient
  return {
    ...info,
    paidMember: balances.paidMember ?? null,
    capitalBalance,
    giftBalance,
    userId,
    salerName,
    priceTypeId: priceTypeId ?? '',
    priceTypeName: priceTypeName ?? '',
    showOrder: showOrder ?? 100
  }
}
