import type { ServerReply } from '@/api/replies'
import { showAlert, showSuccess } from '@/core/base/messages'

/** Undoes a document and says what became of it. Once it is undone, the screen goes on with `undone`. */
export async function revokeOrder<Query, Body = void>(
  destroy: (query: Query, body: Body) => Promise<ServerReply>,
  query: Query,
  undone?: () => void,
  body?: Body
) {
  // A request that fails has told the user itself.
  const reply = await destroy(query, body as Body).catch(() => undefined)
  if (!reply) return
  if (reply.statusCode !== 1) return showAlert(reply.content || '单据撤销失败!')
  showSuccess('单据撤销成功')
  undone?.()
}
