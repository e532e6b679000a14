import type { ServerReply } from '@/api/replies'
import { answerTo } from '@/core/base/answer'
import { setErrorAliLog } from '@/core/base/log'
import { confirmed, showAlert, whileBusy } from '@/core/base/messages'
import { perUser } from '@/core/base/storage'
import { dayjs } from '@/core/base/time'
import { currentUserId } from '@/core/store/userSettings'

/** "purchase", "stocktake", "transfer": the one in that editor. "return:" and its number: of that purchase. */
export type Booking = 'purchase' | 'stocktake' | 'transfer' | `return:${string}`

/** When documents were sent that nobody has answered for: they may exist, over reloads too. */
const store = perUser<Partial<Record<Booking, number>>>('sentStockDocuments')

function note(booking: Booking, time?: number) {
  const { [booking]: before, ...others } = store.get(currentUserId()) ?? {}
  if (before === time) return
  try {
    store.set(currentUserId(), time ? { ...others, [booking]: time } : others)
  } catch (error) {
    // A full storage is no reason not to book.
    setErrorAliLog('sentStockDocuments', { booking, error: String(error) })
  }
}

/** What is in the editor now is another document. */
export const forgetBooking = (booking: Booking) => note(booking)

/**
 * Sends a document and gives the backend's answer. Nothing when it got lost, which the user is told: before the same
 * document is sent again they are asked.
 */
export async function bookOnce<Reply extends ServerReply>(
  booking: Booking,
  send: () => Promise<Reply>,
  /** The user is about to look for it in its list. */
  mayBeListed: () => void
) {
  const before = store.get(currentUserId())?.[booking]
  if (before) {
    const isWanted = await confirmed({
      title: '上次提交没有收到结果',
      message: `${dayjs(before).format('HH:mm')} 提交的单据没有收到结果，可能已经生成。请先在单据列表中核对，确定没有生成再继续，以免重复。`,
      confirmButtonText: '没有生成，继续',
      cancelButtonText: '先去核对'
    })
    if (!isWanted) return undefined
  }
  note(booking, Date.now())
  const reply = await whileBusy('正在提交...', () => answerTo(send()))
  if (reply) note(booking)
  else
    showAlert(
      '没有收到提交结果，单据可能已经生成。当前内容已保留，请先在单据列表中核对，再决定是否重新提交。',
      mayBeListed
    )
  return reply
}
