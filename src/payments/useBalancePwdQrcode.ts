import { onScopeDispose, ref, watch } from 'vue'
import { getBalancePayPwdQrcode, type getClientBalanceAuthPage } from '@/api/balancePasswords'
import type { Id } from '@/api/replies'
import { readStored, writeStored } from '@/core/base/kept/storage'
import { showText } from '@/core/base/messages'

/** The member types the password on their own phone, on a page that a QR code opens. */
export function useBalancePwdQrcode({
  isOpen,
  storageKey,
  requestPage,
  onVerifyPass
}: {
  isOpen: () => boolean
  /** Where this device remembers that the code is wanted. */
  storageKey: 'clientBalanceVerify_qrcodeExpanded' | 'clientBalanceChangePwd_qrcodeExpanded'
  /** Nothing without a member. */
  requestPage: () => ReturnType<typeof getClientBalanceAuthPage> | undefined
  onVerifyPass: (qrcodeId: Id) => unknown
}) {
  const expanded = ref(false)
  const qrText = ref('')
  const waiting = ref(false)
  const expired = ref(false)
  let qrcodeId: Id = ''
  let timer: ReturnType<typeof setInterval> | undefined

  function stopPolling() {
    clearInterval(timer)
    timer = undefined
  }
  function clear() {
    qrText.value = ''
    qrcodeId = ''
    waiting.value = expired.value = false
  }

  async function poll() {
    if (!expanded.value || !qrText.value || expired.value) return
    const [asked, running] = [qrcodeId, timer]
    const reply = await getBalancePayPwdQrcode({ qrcodeId }).catch(() => undefined)
    if (timer !== running || !timer || asked !== qrcodeId) return
    const status = reply?.object?.status?.toLowerCase()
    if (reply?.statusCode === 0) {
      waiting.value = false
      expired.value = true
      if (reply.content) showText(reply.content)
    }
    if (reply?.statusCode !== 1 || status === 'verify_pass') stopPolling()
    if (reply?.statusCode !== 1) return
    if (status === 'verify_pass') onVerifyPass(asked)
    else if (status === 'wait_verify') waiting.value = true
  }
  const startPolling = () => void (timer ??= setInterval(poll, 2000))

  async function load() {
    const isStillOpen = timer
    const reply = await requestPage()?.catch(() => undefined)
    if (timer !== isStillOpen || reply?.statusCode !== 1 || !reply.object) return
    qrText.value = reply.object.page ?? ''
    qrcodeId = reply.object.qrcodeId
  }

  watch(
    isOpen,
    (open) => {
      stopPolling()
      clear()
      if (!open) return
      expanded.value = readStored(storageKey) === true
      startPolling()
      if (expanded.value) void load()
    },
    { immediate: true }
  )
  onScopeDispose(stopPolling)

  return {
    expanded,
    qrText,
    waiting,
    expired,
    toggle() {
      expanded.value = !expanded.value
      writeStored(storageKey, expanded.value)
      if (expanded.value && !qrText.value) void load()
    },
    refresh() {
      clear()
      startPolling()
      void load()
    }
  }
}
export type BalancePwdQrcode = ReturnType<typeof useBalancePwdQrcode>
