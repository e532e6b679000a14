import { ref } from 'vue'
import type { Id } from '@/api/replies'
import { readStored, storedRecords, writeStored } from '@/core/base/kept/storage'
import { setErrorAliLog } from '@/core/base/log'
import { showAlert } from '@/core/base/messages'

/** One document of the backend, as the cashier finds it. */
export interface Receipt {
  /** What it was, when, and how much. */
  moment: string
  ordersSn?: string
  /** Only the document says so: which of several payments has paid for it is open. */
  isFromDocument?: boolean
}

/**
 * Something that was sent to the backend to be booked: a sale, a held order, a return, a recharge, a stock document.
 * Until its end is known it may have been, over reloads and sign-outs too.
 */
export interface Sent {
  /** Of this attempt. */
  id: string
  kind: string
  /** Which sale, return, recharge or document it was sent for: only for that very one it is the end. */
  recordId: string
  /** What else it concerns: goods, a sale, a member. Whoever pays for the same again is asked. */
  about: string[]
  companyId: Id
  userId: Id
  /** Which window follows it. */
  window: string
  /** In ms. */
  time: number
  amount: string
  /** With the customer's payment code: it may still be confirmed on the phone. */
  isByPhone?: boolean
  /** What the phone pays of it, beside others. */
  phoneAmount?: string
  /** What the backend calls that payment: it can be asked about. */
  tradeSn?: string
  ordersSn?: string
  /** No answer will come any more. */
  isLost?: boolean
  /** What the backend said when it couldn't say yes or no. */
  words?: string
  /** Nothing was paid: the order was to wait. */
  isHeld?: boolean
  /** The same sale or return goes on all the same: somebody has looked. */
  isAgreed?: boolean
  /** Another record about the same has gone on. */
  isPassed?: boolean
  /** Another payment has paid for the same record meanwhile. */
  paidBy?: Receipt
}

/** What the device's storage has no room for is known until the page is closed; an older state may stand there. */
const unstored = new Map<string, Sent>()
/** Whoever shows or asks something about notes follows them by this. */
const changes = ref(0)
let isFullTold = false

export const sentNotes = {
  all(): Sent[] {
    void changes.value
    const stored = storedRecords<Sent>('sent:').flatMap(([id, note]) => (unstored.has(id) ? [] : note))
    return [...stored, ...unstored.values()]
  },
  get(id: string): Sent | undefined {
    void changes.value
    return unstored.get(id) ?? readStored<Sent>(`sent:${id}`)
  },
  /** A full storage is no reason not to take a payment. */
  put(note: Sent) {
    try {
      writeStored(`sent:${note.id}`, note)
      unstored.delete(note.id)
      changes.value++
    } catch (error) {
      unstored.set(note.id, note)
      changes.value++
      setErrorAliLog('sentNotes', { kind: note.kind, error: String(error) })
      if (isFullTold) return
      isFullTold = true
      showAlert('本机存储空间已满，无法保存收款记录。收款不受影响，但刷新或关闭页面后，没有得到结果的收款将不再提醒。')
    }
  },
  drop(id: string) {
    unstored.delete(id)
    writeStored(`sent:${id}`, undefined)
    changes.value++
  }
}

/** The record that a note was made for is still kept here: as an unsold sale, or as a draft. */
export const isOnDevice = (recordId: string) =>
  Object.keys(localStorage).some((key) => !key.startsWith('sent:') && localStorage.getItem(key)?.includes(recordId))
