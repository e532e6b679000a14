import { onActivated, ref, shallowRef, watch, type Ref } from 'vue'
import type { ReplyWith } from '@/api/replies'
import { isSuccess } from '@/core/base/backend/reply'
import { latest } from '@/core/base/latest'
import { showFail } from '@/core/base/messages'

/** The document behind a row, loaded anew whenever it is opened. A reply counts only for the opening that asked. */
export function useOpenedDocument<Detail extends object>(
  show: Ref<boolean | undefined>,
  row: () => { ordersSn?: string },
  fetchDocument: (query: { ordersSn: string }) => Promise<ReplyWith<Detail>>
) {
  const detail = shallowRef<Detail>()
  const fail = ref(false)
  const newest = latest()

  async function loadOrderDetail() {
    const isNewest = newest()
    const { ordersSn } = row()
    if (!ordersSn) return
    fail.value = false
    try {
      const reply = await fetchDocument({ ordersSn })
      if (!isNewest()) return
      if (isSuccess(reply)) detail.value = reply as unknown as Detail
      else {
        fail.value = true
        showFail(reply.content || '获取单据详情失败')
      }
    } catch (error) {
      if (isNewest()) fail.value = true
      throw error
    }
  }
  /** The request has told of its failure; there is a line to tap for another try. */
  const load = () => loadOrderDetail().catch(() => {})

  watch(
    [show, () => row().ordersSn],
    ([isOpen]) => {
      if (!isOpen) return
      detail.value = undefined
      void load()
    },
    { immediate: true }
  )
  // A document that was left open on another visit may have changed since.
  onActivated(() => void (show.value = false))

  return { detail, fail, load, loadOrderDetail }
}
