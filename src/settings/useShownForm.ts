import { computed } from 'vue'
import type { ServerReply } from '@/api/replies'
import { latest } from '@/core/base/latest'
import { useSettingsForm } from './useSettingsForm'

/** A form whose record the page shows too: what is typed into its dialog stands on the page at once. */
export function useShownForm<R extends object>(
  title: string,
  fetch: () => Promise<R | undefined>,
  send: (record: R) => Promise<ServerReply>,
  saved?: () => unknown
) {
  const form = useSettingsForm<R>({
    send,
    saved() {
      void refresh()
      saved?.()
    },
    successText: '保存成功！'
  })

  /** Stays on the page while a newer one is on its way. */
  const shown = computed<R | undefined>((last) => form.record ?? last)

  const newest = latest()
  /** Other pages change the backend's records too: only one that was loaded at this showing may be saved whole. */
  let isCurrent = false
  async function refresh() {
    const isNewest = newest()
    isCurrent = false
    const record = await fetch().catch(() => undefined)
    // Nobody loses what they are typing.
    if (!record || !isNewest() || form.visible) return
    form.record = record
    isCurrent = true
  }

  function edit() {
    if (!isCurrent) return form.open(title, fetch)
    form.title = title
    form.visible = true
  }

  return { form, shown, refresh, edit }
}
