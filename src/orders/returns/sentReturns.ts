import { isEqual } from 'es-toolkit'
import { onScopeDispose } from 'vue'
import { queryTrade } from '@/api/register'
import { answerTo } from '@/core/base/answer'
import { showAlert } from '@/core/base/messages'
import { perUser } from '@/core/base/storage'
import { appStore } from '@/core/store'
import { currentUserId } from '@/core/store/userSettings'
import { reportRfidUnicodes, type SoldTag } from '@/devices/rfid/reports'
import { momentOf, sentList } from '@/payments/sentList'
import type { Sent } from '@/payments/sentNotes'
import { type DocumentSaler, saveLastSaler } from '@/sale/defaultSaler'
import { takeOutOfDraft } from './freeReturnDraft'
import type { SentLine } from './sentLine'

/** A return or an exchange that was sent. */
export interface SentReturn extends Sent {
  /** Money goes back, or comes in. */
  refundStatus: boolean
  /** None from older versions. */
  lines: SentLine[]
  credited?: Partial<DocumentSaler>
  soldTags?: SoldTag[]
}

/** An editor of returns that is open in this window. */
export interface OpenEditor {
  isOnShow(record: string): boolean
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

/** Lists of documents that are opened next have it. */
const listAnew = () => {
  for (const route of ['AllOrders', 'NetSalesOrders', 'RefundOrders'] as const)
    appStore.commit('dirty/ADD_REFRESH_ROUTE', route)
}

interface OlderReturn extends Pick<
  SentReturn,
  'time' | 'amount' | 'refundStatus' | 'tradeSn' | 'ordersSn' | 'soldTags'
> {
  source: string
}
const older = perUser<OlderReturn[]>('sentReturns')

const whatOf = ({ refundStatus }: SentReturn) => (refundStatus ? '退款' : '收款')

export const sentReturns = sentList<SentReturn>('return', {
  word: '收款',
  nameOf: (sent) => `退换货${whatOf(sent)}`,
  isPaidOut: ({ refundStatus }) => refundStatus,
  askTrade: (tradeSn) => answerTo(queryTrade({ tradeSn })),
  paid(sent, isAsked) {
    const { ordersSn = '', credited, soldTags = [] } = sent
    const { saler, salerInfo } = credited ?? {}
    if (saler) void saveLastSaler('return', { saler, salerInfo }).catch(() => {})
    if (soldTags.length) void reportRfidUnicodes('refund', ordersSn, soldTags)
    listAnew()
    const editor = [...editors].find(({ isOnShow }) => isOnShow(sent.record))
    const isWhole = Boolean(editor && (!sent.lines.length || isEqual(editor.lines(), sent.lines)))
    if (!isWhole && !isAsked) showAlert(`${momentOf(sent)}已入账，退换货单${ordersSn}。`)
    if (editor) editor.booked(sent, isWhole)
    else takeOutOfDraft(sent)
  },
  question(sent) {
    const moment = momentOf(sent)
    return sent.tradeSn
      ? {
          title: '顾客可能仍在付款',
          message: `${moment}尚未得到结果，请先与顾客确认是否已付款。确定重新提交吗？`,
          confirmButtonText: '重新提交',
          cancelButtonText: '再等等'
        }
      : {
          title: '上次提交没有收到结果',
          message: `${moment}的退换货单没有收到结果${sent.words ? `（${sent.words}）` : ''}，可能已经入账。请先在退换货单中核对，确定没有入账再继续，以免重复退换。`,
          confirmButtonText: '没有入账，继续',
          cancelButtonText: '先去核对'
        }
  },
  other: (_sent, receipt) => ({
    title: '另一张退换货单已经入账',
    message: `${receipt}已经入账。当前的退换货单还没有保存，是否继续？`,
    confirmButtonText: '继续保存',
    cancelButtonText: '先去核对'
  }),
  takeOver() {
    const held = older.take(currentUserId())
    const returns = Array.isArray(held) ? held : []
    return returns.map(({ source, ...sent }) => ({ ...sent, record: source, about: [source], lines: [] }))
  }
})
