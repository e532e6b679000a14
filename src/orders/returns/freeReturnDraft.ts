import { recordsIn } from '@/core/base/backend/records'
import { skuKey } from '@/core/trade/cart'
import { withQuantity } from '@/core/trade/returnGoods'
import { newRecordId } from '@/core/base/recordId'
import type { Sent } from '@/payments/sentNotes'
import { draftsOf } from '@/widgets/documents/editor/drafts'
import { sentLine, type SentLine } from './sentLine'
import type { FreeReturnLine } from './useFreePrices'

const lineKey = (line: FreeReturnLine) => `${skuKey(line)}:${line.type}`
export const toSentLines = (lines: FreeReturnLine[]): SentLine[] => lines.map((line) => sentLine(lineKey(line), line))

/** The lines without the pieces that are booked; what was added to them since stays. */
export const withoutBooked = (lines: FreeReturnLine[], sent: SentLine[]) =>
  lines.flatMap((line) => {
    const quantity = line.quantity - (sent.find(({ key }) => key === lineKey(line))?.quantity ?? 0)
    return quantity > 0 ? withQuantity(line, quantity) : []
  })

const drafts = draftsOf<FreeReturnLine>('orderRefundDraftOrder')

/** A return that no editor shows is booked: what its draft would bring back is no longer to be returned. */
export function takeOutOfDraft({ userId, recordId, lines }: Sent & { lines: SentLine[] }) {
  const draft = drafts.find(userId, recordId)
  if (!draft) return
  const goodsList = withoutBooked(recordsIn(draft.goodsList), lines)
  if (goodsList.length) drafts.keep(userId, { ...draft, goodsList, recordId: newRecordId() }, [recordId])
  else drafts.remove(userId, recordId)
}
