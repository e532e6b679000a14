import { debounce } from 'es-toolkit'
import { getCurrentScope, onScopeDispose, ref, watch } from 'vue'
import { getSmsByM } from '@/api/session'
import { deployment } from '@/core/base/deployment'
import { showAlert, showText } from '@/core/base/messages'
import { isPhoneNumber } from '@/core/base/text'
import { countDown } from '../countDown'
import type { DialCodeRow } from './dialCodes'
import { useCaptcha, type CaptchaResult } from './useCaptcha'

/** The phone that a company registers with, and the code that is sent to it. */
export function useSignUpSms(onKnownPhone: () => void) {
  const form = getCurrentScope()!
  const phone = ref('')
  const selectInternational = ref<DialCodeRow>({ val: '', text: '中国大陆', code: '+86' })
  const phonevalid = ref(true)
  const loading = ref(false)
  const smsDisable = ref(false)
  const messageText = ref('发送验证码')
  const { isShowNC, initAwsc } = useCaptcha((result) => void sendsms(result))

  const validPhone = () =>
    (phonevalid.value = !phone.value || isPhoneNumber(phone.value, selectInternational.value.val))
  watch([phone, selectInternational], debounce(validPhone, 300))

  /** False once the user has read what is wrong with the number. */
  function checkPhone() {
    const isRight = validPhone() && phone.value !== ''
    if (!isRight) showText(phone.value ? '手机号格式有误' : '请输入手机号')
    return isRight
  }

  let stopWaiting: (() => void) | undefined
  function wait() {
    smsDisable.value = true
    messageText.value = '60秒后重新获取'
    stopWaiting = countDown(
      60,
      (sesconds) => (messageText.value = `${sesconds}秒后重新获取`),
      () => {
        smsDisable.value = false
        messageText.value = '发送验证码'
      }
    )
  }
  onScopeDispose(() => stopWaiting?.())

  async function sendsms(captchaResult?: CaptchaResult) {
    if (!checkPhone()) return
    const { val } = selectInternational.value
    loading.value = true
    const reply = await getSmsByM({
      smsType: 1,
      cellphone: val ? val + phone.value.replace(/^0/, '') : phone.value,
      verifyCode: deployment.smsVerifyCode,
      ...(val && { pre: val }),
      ...captchaResult
    }).catch(() => undefined)
    if (reply?.statusCode === 5) await initAwsc()
    loading.value = false
    if (!form.active) return
    if (reply?.statusCode === 1) wait()
    else if (reply?.statusCode === 3) showAlert('该手机号已经注册过，点击确定前往登录', onKnownPhone)
    else if (reply !== undefined && reply.statusCode !== 5) showText(reply.content || '验证码发送失败')
  }

  return {
    phone,
    selectInternational,
    phonevalid,
    checkPhone,
    loading,
    smsDisable,
    messageText,
    sendsms,
    isShowNC
  }
}
