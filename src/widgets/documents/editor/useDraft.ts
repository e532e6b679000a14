import { onScopeDispose, watch, type Ref } from 'vue'
import { setErrorAliLog } from '@/core/base/log'
import { showAlert } from '@/core/base/messages'
import { newRecordId } from '@/core/base/recordId'
import type { WorkKey } from '@/core/base/kept/storedKeys'
import { beforePageGoes } from '@/core/base/kept/pageEnd'
import { thisWindow } from '@/core/base/kept/windows'
import { currentUserId } from '@/core/store/userSettings'
import { type DocumentDraft, draftsOf } from './drafts'

interface Drafted<Line, More> {
  visible: Ref<boolean>
  lines: Readonly<Ref<Line[]>>
  /** 采购单, 盘点单, 调拨单, 退换货单. */
  name: string
  draft: WorkKey
  /** Under which the remote log has what went wrong with the draft. */
  logType?: string
  /** What the draft keeps beside the lines. */
  kept: () => More
  /** The draft's lines come into the editor, which has none. */
  restore: (draft: Partial<More> & Pick<DocumentDraft, 'recordId'> & { goodsList?: Line[] }) => void
  /** All that is in the editor goes. */
  clear: () => void
}

/** Row and count come first; a copy a moment later is early enough for a battery that dies. */
const PAUSE = 500
const ACTIONS = {
  read: 'saveLocalDraft.parse',
  remove: 'removeLocalStorageDraft',
  removeAll: 'removeLocalStorageDraft.removeItem'
}

/**
 * The document in an editor, and its draft, which is written as the work goes on. While the editor is open it belongs to
 * its window; put aside, or left by a window that is gone, it waits for the next editor that opens, in whichever window.
 */
export function useDraft<Line extends { goodsSn: string }, More extends object>(kind: Drafted<Line, More>) {
  const { visible, lines } = kind
  const logFault = (action: string, error: unknown) =>
    setErrorAliLog(kind.logType ?? 'document-draft', { draft: kind.draft, action, error: String(error) })
  const drafts = draftsOf<Line, More>(kind.draft, (action, error) => logFault(ACTIONS[action], error))
  // Whoever signs in next has an editor, and drafts, of their own.
  const userId = currentUserId()
  const ownWindow = thisWindow()
  let recordId = newRecordId()
  /** The one that was written last: after 清空 the document before. */
  let stored: string | undefined
  let isOpen = false
  let waiting: ReturnType<typeof setTimeout> | undefined

  /** What comes next is another document. Gives the one before. */
  function renew() {
    const before = recordId
    recordId = newRecordId()
    return before
  }

  /** Another window has taken it up, and may have ended it since. */
  function isElsewhere() {
    if (!lines.value.length || stored !== recordId) return false
    const draft = drafts.find(userId, recordId)
    return draft ? draft.window !== ownWindow : !isOpen
  }
  function giveUp() {
    stored = undefined
    // What was sent for it is the other window's business too.
    renew()
    kind.clear()
    if (!isOpen) return
    // A browser that puts windows to sleep has taken this one for closed.
    visible.value = false
    showAlert(`这张${kind.name}已在另一个窗口中打开，请在那里继续。`)
  }

  /** What the device keeps for this editor, besides the document that is in it. */
  const others = () =>
    drafts
      .of(userId)
      .filter((one) => one.recordId !== recordId && (one.recordId === stored || one.window === ownWindow))
      .map((one) => one.recordId)

  function write() {
    clearTimeout(waiting)
    waiting = undefined
    if (!lines.value.length) return true
    try {
      // The other SKUs of its goods have lines of their own: with each line, they would fill the storage.
      const goodsList = lines.value.map((line) => ({ ...line, skuList: undefined }))
      drafts.keep(userId, { ...kind.kept(), goodsList, recordId, window: ownWindow, isPutAside: !isOpen }, others())
      stored = recordId
      return true
    } catch (error) {
      logFault('saveLocalDraft', error)
      return false
    }
  }
  function save() {
    if (isElsewhere()) giveUp()
    return write()
  }
  function remove() {
    clearTimeout(waiting)
    waiting = undefined
    for (const gone of [recordId, ...others()]) drafts.remove(userId, gone)
    stored = undefined
  }

  async function open() {
    if (isElsewhere()) giveUp()
    isOpen = true
    // What was put aside here is this window's again.
    if (lines.value.length) return void write()
    const [draft] = await drafts.waiting(userId, ownWindow)
    if (!draft || !visible.value || lines.value.length) return
    stored = recordId = draft.recordId
    kind.restore(draft)
    write()
  }
  function putAside() {
    if (!isOpen && !waiting) return
    isOpen = false
    save()
  }

  watch([lines, kind.kept], () => void (waiting ??= setTimeout(save, PAUSE)))
  drafts.onChanged(() => isElsewhere() && giveUp())
  beforePageGoes(putAside)
  // If it comes back, others have had their turn.
  const comeBack = ({ persisted }: PageTransitionEvent) => void (persisted && visible.value && open())
  window.addEventListener('pageshow', comeBack)
  onScopeDispose(() => {
    if (waiting) save()
    window.removeEventListener('pageshow', comeBack)
  })

  return { recordId: () => recordId, renew, save, remove, open, putAside }
}
