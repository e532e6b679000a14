import { pickBy } from 'es-toolkit'
import { thisWindow } from '@/core/base/kept/windows'
import { kindOf, perhapsByBothText, perhapsTwiceText, receiptOf, surplusText } from './sentKinds'
import { type Receipt, type Sent, sentNotes } from './sentNotes'
import { showAlert } from '@/core/base/messages'
import { tellBalancesChanged } from '@/widgets/members/refreshBalance'

/* What becomes of single notes. sentList.ts has the whole life. */

/** Records that are paid for, and by what. */
const paidRecords = new Map<string, Receipt>()
export const isPaidFor = (recordId: string) => paidRecords.has(recordId)
const ended = new Set<string>()

/** What was sent wasn't booked and won't be, or nobody has to be told any more. */
export const forget = ({ id }: Sent) => sentNotes.drop(id)

/** What has become known since. */
export function know<Note extends Sent>(note: Note, facts: Partial<Note>): Note {
  const learnt = pickBy(facts as object, (fact) => fact !== undefined)
  const now = { ...note, ...(sentNotes.get(note.id) as Partial<Note> | undefined), ...learnt }
  if (!ended.has(note.id)) sentNotes.put(now)
  return now
}

/** This window sees to it from now on. The answer to what another one has sent comes no more. */
export const adopt = (note: Sent) =>
  know(note, { window: thisWindow(), isLost: note.isLost || (note.window !== thisWindow() && !note.tradeSn) })

/** Nothing more will be heard of it, and its record is paid for. */
export function endUnheard(note: Sent, receipt: Receipt) {
  forget(note)
  if (!note.isHeld) showAlert(perhapsTwiceText(note, receipt))
}

/** What was sent ends once, whoever hears of it first: the one who waits, the next try, another window. */
export function finish(note: Sent, { isAsked = false, isFromDocument = false } = {}) {
  const stored = sentNotes.get(note.id)
  // A note may be another window's by now, or have ended there.
  if (ended.has(note.id) || (stored?.window ?? note.window) !== thisWindow()) return
  ended.add(note.id)
  sentNotes.drop(note.id)
  const now = { ...note, ...stored }
  const first = stored?.paidBy ?? paidRecords.get(note.recordId)
  // A document that is paid doesn't say by which of its payments.
  const isOpenWhich = first?.ordersSn === now.ordersSn && (isFromDocument || first?.isFromDocument)
  if (first && !isOpenWhich) {
    // What its member has now is more than the first payment has shown.
    tellBalancesChanged()
    return showAlert(surplusText(now, first))
  }
  if (first && isFromDocument) return
  const receipt = { ...receiptOf(now), isFromDocument }
  paidRecords.set(note.recordId, receipt)
  const others = sentNotes.all().filter(({ recordId }) => recordId === note.recordId)
  for (const other of others) sentNotes.put({ ...other, paidBy: receipt })
  // The document was found paid before: by this one, or by another without an answer.
  if (first) return showAlert(perhapsByBothText(now, first))
  kindOf(note).paid?.(now, isAsked)
  for (const other of others) if (other.isLost && !other.tradeSn) endUnheard(other, receipt)
}
