import type { ServerReply } from '@/api/replies'
import { whileBusy } from '@/core/base/messages'
import { newRecordId } from '@/core/base/recordId'
import { sentList } from '@/payments/sentList'
import type { Sent } from '@/payments/sentNotes'

const NAMES = { purchase: '采购单', purchaseReturn: '采购退货单', stocktake: '盘点单', transfer: '调拨单' }
type Booking = keyof typeof NAMES

interface SentDocument extends Sent {
  booking: Booking
  pieces?: number
}

const sentDocuments = sentList<SentDocument>('stock', {
  words: ({ booking }) => ({
    act: '提交',
    it: `这张${NAMES[booking]}`,
    end: '生成',
    place: '单据列表',
    same: `相同商品可能已经生成${NAMES[booking]}`
  }),
  nameOf: ({ booking, pieces }) => `${NAMES[booking]}${pieces ? `（${pieces}件）` : ''}`
})

interface ToBook {
  booking: Booking
  /** Which document it is, from its opening on: what was sent for the very same is known by it. */
  recordId?: string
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
  { booking, recordId = newRecordId(), about, amount = '', pieces }: ToBook,
  request: () => Promise<Reply>,
  /** The user is about to look for the document in its list. */
  mayBeListed: () => void
) {
  const matter = { recordId, about: about.map((what) => `${booking}:${what}`) }
  if (!(await sentDocuments.mayBeSent(matter))) return undefined
  const sent = await whileBusy('正在提交...', () =>
    // Nobody pays for it here: it is known, or not, as soon as it was sent.
    sentDocuments.send({ ...matter, amount, booking, pieces }, request, () => ({ end: 'done' }), mayBeListed)
  )
  return sent.end === 'unknown' ? undefined : sent.reply
}
