import { recordsIn } from '@/core/base/records'
import { perUser } from '@/core/base/storage'
import { skuKey } from '@/core/trade/cart'
import { withQuantity } from '@/core/trade/returnGoods'
import { newRecordId } from '@/core/base/recordId'
import type { Sent } from '@/payments/sentNotes'
import { sentLine, type SentLine } from './sentLine'
import type { FreeReturnLine } from './useFreePrices'

/** Of what the draft of a free return keeps, that which tells it from others. */
export interface DraftIdentity {
  record?: string
}

const lineKey = (line: FreeReturnLine) => `${skuKey(line)}:${line.type}`
export const toSentLines = (lines: FreeReturnLine[]): SentLine[] => lines.map((line) => sentLine(lineKey(line), line))

/** These pieces are booked; what was added to them since stays. */
export const withoutBooked = (lines: FreeReturnLine[], sent: SentLine[]) =>
  lines.flatMap((line) => {
    const quantity = line.quantity - (sent.find(({ key }) => key === lineKey(line))?.quantity ?? 0)
    return quantity > 0 ? withQuantity(line, quantity) : []
  })

const drafts = perUser<DraftIdentity & { goodsList?: FreeReturnLine[] }>('orderRefundDraftOrder')

/** A return that no editor shows is booked: what its draft would bring back is no longer to be returned. */
export function takeOutOfDraft({ userId, record, lines }: Sent & { lines: SentLine[] }) {
  const draft = drafts.get(userId)
  if (!draft || draft.record !== record) return
  const rest = withoutBooked(recordsIn(draft.goodsList), lines)
  if (rest.length) drafts.set(userId, { ...draft, goodsList: rest, record: newRecordId() })
  else drafts.remove(userId)
}
