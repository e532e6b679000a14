import { recordsIn } from '@/core/base/backend/records'
import { isSuccess, refused } from '@/core/base/backend/reply'

/** The list in a reply. A refused load fails, and without a list what the store holds stays in force. */
export function listFrom<Row extends object>(reply: unknown, list: Row[] | null | undefined): Row[] | undefined {
  if (!isSuccess(reply)) throw refused(reply)
  return Array.isArray(list) ? recordsIn(list) : undefined
}
