import { getClient } from '@/api/register'
import type { Id } from '@/api/replies'
import { tellFailure } from '@/core/base/backend/answer'
import { refused } from '@/core/base/backend/reply'
import { heldBalance } from '@/core/trade/memberFigures'

/** A member as sales and returns know them: the balance is the one that screens show, not the backend's negated one. */
export async function memberRecord(id: Id) {
  const reply = await getClient({ id })
  const { objClient, paidMember, clientPointRule, clientItemPointAsAmount } = reply
  if (!objClient?.id) throw refused(reply)
  const member = { ...objClient, paidMember: paidMember ?? null, balance: heldBalance(objClient.balance) }
  return { member, pointRule: clientPointRule ?? null, cashOutRule: clientItemPointAsAmount ?? null }
}
export type MemberRecord = Awaited<ReturnType<typeof memberRecord>>

/** For whoever has pressed something that needs the member. */
export const tellNoMember = (failure: unknown): undefined => void tellFailure(failure, '会员信息加载失败，请重试')
