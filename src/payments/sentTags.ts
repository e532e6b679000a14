import { type Answer, asked } from '@/core/base/messages'
import { reportRfidUnicodes, type SoldTag } from '@/devices/rfid/reports'
import { forget, know } from './sentEnds'
import { kindOf, momentOf } from './sentKinds'
import { isOnDevice, type Sent, sentNotes } from './sentNotes'

export interface SentTags extends Sent {
  /** Pieces that were read by their tags. */
  soldTags?: SoldTag[]
  /** Somebody has said that it isn't booked: until the phone pays all the same, these pieces can be sold. */
  areTagsFree?: boolean
}

/**
 * Pieces with tags have left the screen, and only somebody who has looked knows whether they were booked. The door lets
 * them through, or they can be sold again, once the tag system has heard of it. Whether a phone pays becomes known by
 * itself: that is only asked where the pieces are here again.
 */
export async function askAboutTags(
  kind: 'sale' | 'refund',
  sent: SentTags[],
  { areHereAgain = false } = {}
): Promise<Answer | undefined> {
  const unclear = sent.filter(({ soldTags, isLost, isHeld }) => soldTags?.length && !isHeld && (isLost || areHereAgain))
  const latest = unclear.at(-1)
  if (!latest) return undefined
  const own = unclear.filter(({ recordId }) => recordId === latest.recordId)
  // Who has put the sale away has ended its notes: they are back until somebody has said so, and keep the pieces out of
  // other sales.
  for (const note of own) know(note, {})
  const { id, ordersSn = id, soldTags = [] } = latest
  const { it, place } = kindOf(latest).words(latest)
  const answer = await asked({
    title: `${it}已经入账了吗？`,
    message: `${momentOf(latest)}中有${soldTags.length}件唯一码商品。如果在${place}中已有${it}，需要通知唯一码系统。`,
    confirmButtonText: '已经入账',
    cancelButtonText: '没有入账',
    closeOnPopstate: false,
    holds: () => Boolean(sentNotes.get(id))
  })
  if (answer === 'back') return answer
  if (answer === 'yes') void reportRfidUnicodes(kind, ordersSn, soldTags)
  // Another cashier, or another window, may still go on with that very sale: there it is asked about as before.
  const mayGoOn = ({ recordId }: SentTags) => areHereAgain && isOnDevice(recordId)
  for (const note of own)
    if (!note.tradeSn && !mayGoOn(note)) forget(note)
    else know(note, answer === 'yes' ? { soldTags: [] } : { areTagsFree: true })
  return answer
}
