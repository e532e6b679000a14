import { delay } from 'es-toolkit'
import { ref } from 'vue'
import { deployment } from '@/core/base/deployment'

/** What the captcha service gives whoever has passed; good for one request. */
interface Passed {
  sessionId: string
  sig: string
  token: string
}
export type CaptchaResult = Passed & { appKey: string; scene: string }

interface Widget {
  reset(): void
}
interface WidgetFactory {
  init(options: {
    appkey: string
    scene: string
    /** Id of the element that it draws itself into. */
    renderTo: string
    hideErrorCode: boolean
    success(passed: Passed): void
    fail(reason: unknown): void
    error(reason: unknown): void
  }): Widget
}
interface CaptchaService {
  use(kind: 'nc', ready: (factory: WidgetFactory) => void): void
}
const service = () => window.AWSC as CaptchaService | undefined

/** Without a network there is no service, and the next call tries again. */
const loadService = () =>
  new Promise<void>((resolve) => {
    const script = document.createElement('script')
    script.src = deployment.captchaScript
    script.onload = script.onerror = () => resolve()
    document.head.append(script)
  })

/** The slider that the backend may ask for before it sends an SMS. Its place is the element with the id "nc". */
export function useCaptcha(onPass: (result: CaptchaResult) => void) {
  const scene = 'nc_message'
  const appKey = deployment.captchaKey
  const isShowNC = ref(false)
  let nc: Widget | undefined

  function success({ sessionId, sig, token }: Passed) {
    isShowNC.value = false
    if (token) onPass({ appKey, scene, sessionId, sig, token })
  }

  async function initAwsc() {
    if (nc) nc.reset()
    else {
      if (!service()) await loadService()
      // The form may have been closed meanwhile.
      if (!service() || !document.getElementById('nc')) return
      service()!.use('nc', (factory) => {
        const options = { appkey: appKey, scene, renderTo: 'nc', hideErrorCode: true }
        nc = factory.init({ ...options, success, fail: console.warn, error: console.warn })
      })
      // The slider takes a moment to draw itself.
      await delay(300)
    }
    isShowNC.value = true
  }

  return { isShowNC, initAwsc }
}
