import type { ServerReply } from '@/api/replies'
import { outcomeOf } from '@/core/base/answer'
import { whileBusy } from '@/core/base/messages'
import { perUser } from '@/core/base/storage'
import { currentUserId } from '@/core/store/userSettings'
import { newRecordId } from '@/core/base/recordId'
import { momentOf, sentList, tellUser } from '@/payments/sentList'
import type { Sent } from '@/payments/sentNotes'

const NAMES = { purchase: '采购单', purchaseReturn: '采购退货单', stocktake: '盘点单', transfer: '调拨单' }
type Booking = keyof typeof NAMES

interface SentDocument extends Sent {
  booking: Booking
  pieces?: number
}

/** What older versions noted: when documents were sent that nobody had answered for. */
const older = perUser<Partial<Record<string, number>>>('sentStockDocuments')

const sentDocuments = sentList<SentDocument>('stock', {
  word: '提交',
  nameOf: ({ booking, pieces }) => `${NAMES[booking]}${pieces ? `（${pieces}件）` : ''}`,
  // Nobody pays for them here: each is known, or not, as soon as it was sent.
  askTrade: async () => undefined,
  paid: () => {},
  question: (sent) => ({
    title: '上次提交没有收到结果',
    message: `${momentOf(sent)}没有收到结果${sent.words ? `（${sent.words}）` : ''}，可能已经生成。请先在单据列表中核对，确定没有生成再继续，以免重复。`,
    confirmButtonText: '没有生成，继续',
    cancelButtonText: '先去核对'
  }),
  other: () => ({}),
  takeOver: () =>
    Object.entries(older.take(currentUserId()) ?? {}).map(([name, time = 0]) => {
      const [kind, sn] = name.split(':')
      const booking = kind === 'return' ? 'purchaseReturn' : (kind as Booking)
      return { record: newRecordId(), about: [sn ? `${booking}:${sn}` : booking], time, amount: '', booking }
    })
})

interface ToBook {
  booking: Booking
  /** Goods, or the document that goes back: whoever sends the same again is asked. */
  about: (string | undefined)[]
  amount?: string
  pieces?: number
}

/**
 * Sends a document and gives the backend's answer. Nothing when it got lost, which the user is told: before the same
 * goods are sent again they are asked.
 */
export async function bookOnce<Reply extends ServerReply>(
  { booking, about, amount = '', pieces }: ToBook,
  send: () => Promise<Reply>,
  /** The user is about to look for it in its list. */
  mayBeListed: () => void
) {
  const record = newRecordId()
  const concerns = about.map((what) => `${booking}:${what}`)
  if (!(await sentDocuments.mayBeSent({ record, about: [booking, ...concerns] }))) return undefined
  const sent = sentDocuments.begin({ record, about: concerns, amount, booking, pieces })
  const { reply, words } = await whileBusy('正在提交...', () => outcomeOf(send()))
  if (reply) sentDocuments.forget(sent)
  else {
    const lost = '没有收到提交结果，单据可能已经生成。当前内容已保留，请先在单据列表中核对，再决定是否重新提交。'
    tellUser(sent, sentDocuments.unanswered(sent, lost, words), mayBeListed)
  }
  return reply
}
