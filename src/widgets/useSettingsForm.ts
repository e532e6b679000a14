import { cloneDeep } from 'es-toolkit'
import { reactive } from 'vue'
import type { ServerReply } from '@/api/replies'
import { yesTo } from '@/core/base/backend/answer'
import { refusalText } from '@/core/base/backend/reply'
import { latest } from '@/core/base/latest'
import { showFail, showSuccess, whileBusy } from '@/core/base/messages'

type Source<R> = () => R | undefined | Promise<R | undefined>

interface Steps<R> {
  /** What is wrong with the record, if anything. */
  faultOf?: (record: R) => string | undefined
  send: (record: R) => Promise<ServerReply>
  /** The backend has it: time to renew what shows it. */
  saved: (record: R) => unknown
  /** It was refused, or may be saved without an answer: what shows such records can be older than they are. */
  notSaved?: () => unknown
  /** What the mask says that lies over everything from the press on. */
  busyText?: string
  /** "" for the backend's own words, if it has any. */
  successText?: string
  /** How the user is told; by toasts unless a page says otherwise. */
  tell?: { success: (message: string) => void; fail: (message: string) => void }
}

export interface SettingsForm<R> {
  /** The form's own copy to type into; none while the record is on its way. */
  record?: R
  /** The record didn't come. */
  failed: boolean
  saving: boolean
  load(source: Source<R>): Promise<void>
  retry(): Promise<void>
  /** True when the record was saved and no other has taken its place. */
  save(): Promise<boolean>
  /** For a form in a dialog: see SettingsDialog. */
  visible: boolean
  title: string
  open(title: string, source: Source<R>): void
}

/**
 * A record that is edited and saved whole. It can't be saved before it is there, nor written in while it is being
 * saved; when that is refused or fails, everything stands as it was typed.
 */
export function useSettingsForm<R extends object>({
  faultOf,
  send,
  saved,
  notSaved,
  busyText = '保存中...',
  successText = '操作成功',
  tell = { success: showSuccess, fail: showFail }
}: Steps<R>) {
  const newest = latest()
  let lastSource: Source<R>
  let lastSave: Promise<unknown> | undefined

  const form = reactive({
    failed: false,
    saving: false,
    visible: false,
    title: '',

    async load(source) {
      lastSource = source
      const isNewest = newest()
      form.record = undefined
      form.failed = false
      try {
        // Whoever comes back while their save is still on its way finds what they saved.
        await lastSave
        const record = await source()
        if (isNewest()) form.record = cloneDeep(record)
      } catch (error) {
        const refusal = refusalText(error)
        if (refusal && isNewest()) tell.fail(refusal)
      }
      if (isNewest()) form.failed = !form.record
    },
    retry: () => form.load(lastSource),
    open(title, source) {
      form.title = title
      form.visible = true
      void form.load(source)
    },

    async save() {
      const { record } = form
      if (!record || form.saving) return false
      const fault = faultOf?.(record)
      if (fault) {
        tell.fail(fault)
        return false
      }
      form.saving = true
      const saving = yesTo(
        whileBusy(busyText, () => send(record)),
        '保存失败',
        tell.fail
      )
      lastSave = saving
      const reply = await saving
      form.saving = false
      if (!reply) {
        void notSaved?.()
        return false
      }
      tell.success(successText || reply.content || '保存成功')
      void saved(record)
      return form.record === record
    }
  } as SettingsForm<R>) as SettingsForm<R>
  return form
}
