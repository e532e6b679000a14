import type { ServerReply } from '@/api/replies'
import { outcomeOf } from '@/core/base/backend/answer'
import { isSuccess } from '@/core/base/backend/reply'
import { showAlert, showSuccess } from '@/core/base/messages'

/** Without an answer it may be undone. What the backend said instead stands first. */
export const undoLostText = (words = '') =>
  `${words && `${words}\n`}没有收到撤销结果，单据可能已经撤销。请先核对单据状态，再决定是否重新撤销。`

/**
 * Undoes a document and says what became of it. Once it is undone, the screen goes on with `undone`. Gives nothing when
 * nobody knows whether it is.
 */
export async function revokeOrder<Query, Body = void>(
  destroy: (query: Query, body: Body) => Promise<ServerReply>,
  query: Query,
  undone?: () => void,
  body?: Body
): Promise<boolean | undefined> {
  const { reply, words } = await outcomeOf(destroy(query, body as Body))
  const isUndone = reply && isSuccess(reply)
  if (isUndone) {
    showSuccess('单据撤销成功')
    undone?.()
  } else showAlert(reply ? reply.content || '单据撤销失败!' : undoLostText(words))
  return isUndone
}
