import { debounce } from 'es-toolkit'
import { getCurrentInstance, nextTick, reactive, ref } from 'vue'
import type { CompanyInfo } from '@/api/company'
import { submitLogin } from '@/api/session'
import { passwordDigest } from '@/core/base/backend/digest'
import { isReply } from '@/core/base/backend/reply'
import { StorageService } from '@/core/base/kept/credentials'
import { showFail, whileBusy } from '@/core/base/messages'
import { replacePage } from '@/core/base/pages/navigation'
import { appStore } from '@/core/store'
import { hasAgreed } from '@/core/store/agreement'
import { keepText } from '@/core/store/keepText'
import { loadAfterLogin } from './afterLogin'
import { applyFirstLoginDefaults } from './firstLogin'
import { signOutEnded } from './signOut'

/** Signing in from a form. Start-up uses it outside any component: then it loads everything and stays on the page. */
export function useLogin() {
  const isForm = Boolean(getCurrentInstance())
  const loginState = reactive({ userName: '', password: '' })
  const loading = ref(false)
  const agreeVisible = ref(false)
  /** The account needs a code by SMS, sent to this masked number. */
  const validateCodeVisible = ref(false)
  const encryptVerifiedPhone = ref('')

  /** Set from the accepted login until Home opens: Enter still reaches the form, and mustn't send it again. */
  let entering = false

  /** A company that has just registered brings its record and its industry. */
  async function afterLogin(firstLogin = false, company: CompanyInfo | null = null, industry?: string) {
    entering = true
    if (firstLogin && industry) await applyFirstLoginDefaults(company, industry)
    await loadAfterLogin(!isForm, async () => {
      if (isForm) await replacePage('Home', { fromLogin: true })
      await nextTick()
      // Emptied in front of the user, the form would look as if it had refused them.
      loginState.password = ''
    })
    entering = false
  }

  function loginSuccessHandler() {
    void afterLogin()
    keepText('lastAccount', JSON.stringify(loginState.userName))
    // The last sign-out has made the device forget where it is; the next start has to know.
    const { lineEnName } = appStore.state.serverDomain.currentService
    if (lineEnName) keepText('lineEnName', lineEnName)
  }

  const onSubmit = debounce(async () => {
    const { userName, password } = loginState
    if (loading.value || entering) return
    if (!userName) return showFail('请输入账号')
    if (!password) return showFail('请输入密码')
    if (!hasAgreed()) return void (agreeVisible.value = true)

    loading.value = true
    const digest = passwordDigest(password)
    const reply = await whileBusy('正在登录...', async () => {
      await signOutEnded()
      return submitLogin({ userName, password: digest })
    }).catch(() => undefined)
    loading.value = false
    if (reply?.statusCode === 1) {
      void StorageService.setPassword(digest)
      loginSuccessHandler()
    } else if (reply?.statusCode === 1800) {
      encryptVerifiedPhone.value = reply.object?.encryptVerifiedPhone ?? ''
      validateCodeVisible.value = true
    } else if (isReply(reply)) {
      showFail(reply.content || '帐号或密码错误')
      loginState.password = ''
    } else if (reply !== undefined) showFail('网络错误，请检查网络后重试')
  }, 300)

  return {
    loading,
    onSubmit,
    loginState,
    afterLogin,
    agreeVisible,
    closePopup: () => void (agreeVisible.value = false),
    validateCodeVisible,
    encryptVerifiedPhone,
    loginSuccessHandler
  }
}
