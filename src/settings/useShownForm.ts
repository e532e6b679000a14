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

  const newest = latest()
  /** What is on show stays until there is something newer, and nobody loses what they are typing. */
  async function refresh() {
    const isNewest = newest()
    const record = await fetch().catch(() => undefined)
    if (record && isNewest() && !form.visible) form.record = record
  }

  function edit() {
    if (!form.record) return form.open(title, fetch)
    form.title = title
    form.visible = true
  }

  return { form, refresh, edit }
}
