import type { ServerReply } from '@/api/replies'
import { yesTo } from '@/core/base/answer'
import { showAlert, showSuccess } from '@/core/base/messages'

/** Undoes a document and says what became of it. Once it is undone, the screen goes on with `undone`. */
export async function revokeOrder<Query, Body = void>(
  destroy: (query: Query, body: Body) => Promise<ServerReply>,
  query: Query,
  undone?: () => void,
  body?: Body
) {
  if (!(await yesTo(destroy(query, body as Body), '单据撤销失败!', showAlert))) return
  showSuccess('单据撤销成功')
  undone?.()
}
