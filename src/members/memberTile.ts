import type { MemberListRow, PaidMember } from '@/api/members'
import type { Id } from '@/api/replies'
import { money, moneyText } from '@/core/base/money'
import { dayjs } from '@/core/base/time'

/** A member as the picker shows them, and hands them over. */
export interface MemberTile {
  id: Id
  clientName: string
  levelName?: string
  /** What the member holds: the backend keeps it as a debt. */
  balance: string
  cellphone?: string
  score: number
  /** Joined today. */
  isNewMember: boolean
  paidMember?: PaidMember | null
}

export const memberTile = (row: MemberListRow, today: number = Date.now()): MemberTile => ({
  id: row.id,
  clientName: row.clientName,
  levelName: row.memberGrade,
  balance: moneyText(money(row.banlance).neg()),
  cellphone: row.cellphone,
  score: row.clientScore || 0,
  isNewMember: Boolean(row.createTime) && dayjs(row.createTime).isSame(today, 'day'),
  paidMember: row.paidMember
})
