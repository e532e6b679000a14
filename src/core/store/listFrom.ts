import { recordsIn } from '@/core/base/backend/records'
import { isSuccess, refused } from '@/core/base/backend/reply'

/** The list in a reply. A refused load fails, and without a list what the store holds stays in force. */
export function listFrom<Row extends object>(reply: unknown, list: Row[] | null | undefined): Row[] | undefined {
  if (!isSuccess(reply)) throw refused(reply)
  return Array.isArray(list) ? recordsIn(list) : undefined
}

/** The same for people and warehouses, which are searched by their text: without one, their name stands there, if any. */
export const optionsFrom = <Option extends { text: string; name?: string }>(
  reply: unknown,
  list: Option[] | null | undefined
) => listFrom(reply, list)?.map((option) => ({ ...option, text: option.text ?? option.name ?? '' }))
