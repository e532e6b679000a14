import { onScopeDispose, ref } from 'vue'
import { getSmsForLoginSecondVerify } from '@/api/session'
import { yesTo } from '@/core/base/backend/answer'
import { latest } from '@/core/base/latest'
import { showFail } from '@/core/base/messages'
import { countDown } from './countDown'

/** Seconds until another code may be asked for. */
const WAIT = 60

/** The button that has a code sent to the phone of the account that is signing in. */
export function useSmsCode() {
  const getCodeBtn = ref(false)
  const getMessageText = ref('')
  const isSendSecondaryCode = ref(false)
  const newest = latest()
  let stopWaiting: (() => void) | undefined

  function offer(text: string) {
    stopWaiting?.()
    getMessageText.value = text
    getCodeBtn.value = true
  }

  async function getLoginSecondaryCode() {
    if (!getCodeBtn.value) return
    const isNewest = newest()
    getMessageText.value = '正在发送验证码...'
    getCodeBtn.value = false
    const tell = (message: string) => void (isNewest() && showFail(message))
    const reply = await yesTo(getSmsForLoginSecondVerify(), '验证码发送失败', tell)
    if (!isNewest()) return
    if (!reply) return offer('重新获取验证码')
    isSendSecondaryCode.value = true
    stopWaiting = countDown(
      WAIT,
      (sesconds) => (getMessageText.value = `${sesconds}秒后可重发`),
      () => offer('重新获取验证码')
    )
  }

  /** A code that is still on its way to the phone no longer counts. */
  function reset() {
    newest()
    isSendSecondaryCode.value = false
    offer('获取验证码')
  }
  reset()
  onScopeDispose(reset)

  return { getCodeBtn, getMessageText, isSendSecondaryCode, getLoginSecondaryCode, reset }
}
