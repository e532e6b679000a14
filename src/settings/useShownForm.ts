import { computed, ref, shallowRef } from 'vue'
import type { ServerReply } from '@/api/replies'
import { latest } from '@/core/base/latest'
import { useSettingsForm } from '@/widgets/useSettingsForm'

/** A form whose record the page shows too: what is typed into its dialog stands on the page for as long as it's open. */
export function useShownForm<R extends object>(
  title: string,
  fetch: () => Promise<R | undefined>,
  send: (record: R) => Promise<ServerReply>,
  saved?: () => unknown
) {
  const stored = shallowRef<R>()
  const failed = ref(false)
  const newest = latest()
  /** The last record stays on the page while a newer one is on its way, or when that doesn't come. */
  async function refresh() {
    const isNewest = newest()
    failed.value = false
    const record = await fetch().catch(() => undefined)
    if (!isNewest()) return
    stored.value = record ?? stored.value
    failed.value = !record
  }

  const form = useSettingsForm<R>({
    send,
    saved() {
      stored.value = form.record
      void refresh()
      saved?.()
    },
    successText: '保存成功！'
  })
  // Others change the backend's records too: one that is saved whole has just been loaded.
  const edit = () => form.open(title, fetch)

  const shown = computed(() => (form.visible && form.record) || stored.value)
  /** What the page says as long as it has nothing to show. */
  const missing = computed(() => (shown.value ? undefined : failed.value ? 'failed' : 'loading'))

  return { form, shown, missing, refresh, edit }
}
