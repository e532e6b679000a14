import type { MemberListRow } from '@/api/members'
import type { Id } from '@/api/replies'
import { heldBalance, isNewMember, levelName } from '@/core/trade/memberFigures'

/** A member as the picker shows them, and hands them over. */
export interface MemberTile {
  id: Id
  clientName: string
  levelName: string
  /** What the member holds: the backend keeps it as a debt. */
  balance: string
  cellphone?: string
  score: number
  /** Joined today. */
  isNewMember: boolean
}

export const memberTile = (row: MemberListRow, today: number = Date.now()): MemberTile => ({
  id: row.id,
  clientName: row.clientName,
  levelName: levelName(row),
  balance: heldBalance(row.banlance),
  cellphone: row.cellphone,
  score: row.clientScore || 0,
  isNewMember: isNewMember(row.createTime, today)
})
