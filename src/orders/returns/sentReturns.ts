import { isEqual } from 'es-toolkit'
import { onScopeDispose } from 'vue'
import { queryTrade } from '@/api/register'
import { answerTo } from '@/core/base/backend/answer'
import { showAlert } from '@/core/base/messages'
import { reportRfidUnicodes, type SoldTag } from '@/devices/rfid/reports'
import { noteBack } from '@/devices/rfid/soldTags'
import { momentOf } from '@/payments/sentKinds'
import { sentList } from '@/payments/sentList'
import type { Sent } from '@/payments/sentNotes'
import { type DocumentSaler, saveLastSaler } from '@/terms/defaultSaler'
import { tellBalancesChanged } from '@/widgets/members/refreshBalance'
import { takeOutOfDraft } from './freeReturnDraft'
import type { SentLine } from './sentLine'

/** A return or an exchange that was sent. */
export interface SentReturn extends Sent {
  /** Money goes back, or comes in. */
  refundStatus: boolean
  lines: SentLine[]
  credited?: Partial<DocumentSaler>
  soldTags?: SoldTag[]
}

/** An editor of returns that is open in this window. */
export interface OpenEditor {
  isOnShow(recordId: string): boolean
  /** The lines as they stand now. */
  lines(): SentLine[]
  /** isWhole: nothing was changed since it was sent. */
  booked(sent: SentReturn, isWhole: boolean): void
}
const editors = new Set<OpenEditor>()
export function openReturnEditor(editor: OpenEditor) {
  editors.add(editor)
  onScopeDispose(() => void editors.delete(editor))
}

const whatOf = ({ refundStatus }: SentReturn) => (refundStatus ? '退款' : '收款')

export const sentReturns = sentList<SentReturn>('return', {
  words: () => ({ act: '提交', it: '这张退换货单', end: '入账', place: '退换货单', same: '相同商品可能已经退换' }),
  nameOf: (sent) => `退换货${whatOf(sent)}`,
  isPaidOut: ({ refundStatus }) => refundStatus,
  askTrade: (tradeSn, extra) => answerTo(queryTrade({ tradeSn }, extra)),
  unanswered: tellBalancesChanged,
  paid(sent, isAsked) {
    const { ordersSn = '', credited, soldTags = [] } = sent
    const { saler, salerInfo } = credited ?? {}
    if (saler) void saveLastSaler('return', { saler, salerInfo }).catch(() => {})
    if (soldTags.length) void reportRfidUnicodes('refund', ordersSn, soldTags)
    noteBack(sent.about)
    // The money may have gone to a balance, or come from one.
    tellBalancesChanged()
    const editor = [...editors].find(({ isOnShow }) => isOnShow(sent.recordId))
    const isWhole = Boolean(editor && isEqual(editor.lines(), sent.lines))
    if (!isWhole && !isAsked) showAlert(`${momentOf(sent)}已入账，退换货单${ordersSn}。`)
    if (editor) editor.booked(sent, isWhole)
    else takeOutOfDraft(sent)
  }
})
