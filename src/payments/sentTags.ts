import { asked } from '@/core/base/messages'
import { reportRfidUnicodes, type SoldTag } from '@/devices/rfid/reports'
import { forget } from './sentEnds'
import { kindOf, momentOf } from './sentKinds'
import type { Sent } from './sentNotes'

/**
 * Pieces with tags have left the screen, and only somebody who has looked knows whether they were booked. The door lets
 * them through, or they can be sold again, once the tag system has heard of it.
 */
export async function askAboutTags(kind: 'sale' | 'refund', sent: (Sent & { soldTags?: SoldTag[] })[]) {
  const latest = sent.filter(({ soldTags, isLost, isHeld }) => soldTags?.length && isLost && !isHeld).at(-1)
  if (!latest) return
  const { id, ordersSn = id, soldTags = [] } = latest
  const { it, place } = kindOf(latest).words(latest)
  const answer = await asked({
    title: `${it}已经入账了吗？`,
    message: `${momentOf(latest)}中有${soldTags.length}件唯一码商品。如果在${place}中已有${it}，需要通知唯一码系统。`,
    confirmButtonText: '已经入账',
    cancelButtonText: '没有入账',
    closeOnPopstate: false
  })
  if (answer === 'back') return
  if (answer === 'yes') void reportRfidUnicodes(kind, ordersSn, soldTags)
  forget(latest)
}
