import { getClient } from '@/api/register'
import type { Id } from '@/api/replies'
import { showFail } from '@/core/base/messages'
import { heldBalance } from '@/core/trade/memberFigures'

/** The backend has answered, but not with a member. */
class NoMember extends Error {}

/** A member as sales and returns know them: the balance is the one that screens show, not the backend's negated one. */
export async function memberRecord(id: Id) {
  const { objClient, paidMember, content, ...rules } = await getClient({ id })
  if (!objClient?.id) throw new NoMember(content || '会员信息加载失败，请重试')
  const member = { ...objClient, paidMember: paidMember ?? null, balance: heldBalance(objClient.balance) }
  return { member, pointRule: rules.clientPointRule ?? null, cashOutRule: rules.clientItemPointAsAmount ?? null }
}
export type MemberRecord = Awaited<ReturnType<typeof memberRecord>>

/** For whoever has pressed something that needs the member. Of a request that failed they have been told. */
export function tellNoMember(error: unknown): undefined {
  if (error instanceof NoMember) showFail(error.message)
}
