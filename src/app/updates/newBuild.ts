import axios from 'axios'
import { delay } from 'es-toolkit'
import type { RouteLocationNormalized, Router } from 'vue-router'
import { confirmed, showFail } from '@/core/base/messages'

/** The server has another version than the one that runs here. What isn't the app's own page says nothing about it. */
async function isReplaced() {
  const { data } = await axios.get<Document>(location.href, {
    params: { t: Date.now() },
    responseType: 'document',
    timeout: 5000
  })
  const script = data.querySelector('#app') && data.querySelector('script[type=module]')?.getAttribute('src')
  return Boolean(script) && !Array.from(document.scripts, (loaded) => loaded.getAttribute('src')).includes(script!)
}

const unwanted = new WeakSet<Error>()
/** For a part that nobody has asked for yet: that it can't be had is no news. False then. */
export const loadedAhead = (part: Promise<unknown>) =>
  part.then(
    () => true,
    (failure: Error) => {
      unwanted.add(failure)
      return false
    }
  )

/**
 * Screens load when they are first opened, or ahead. One that can't be had is told about here, whoever asked for it:
 * there is no network, or a new version has taken its place. Then the app has to start anew; a payment may have to end
 * before.
 */
export function explainMissingParts(router: Router) {
  let wanted: RouteLocationNormalized | undefined
  router.onError((_failure, to) => void (wanted = to))

  /** Old web views never ask again for a part that has failed once: with the server there, only a new start brings it. */
  const failedBefore = new Set<string>()
  async function explain(isLost: boolean) {
    const replaced = await isReplaced().catch(() => undefined)
    if (!replaced && !(isLost && replaced === false)) return showFail('网络错误，请检查网络后重试')
    const agreed = await confirmed({
      title: replaced ? '系统已更新' : '页面加载失败',
      message: '需要重新打开后才能继续使用，未完成的单据和草稿都会保留。',
      confirmButtonText: '重新打开',
      cancelButtonText: '稍后'
    })
    if (!agreed) return
    if (wanted) history.replaceState(null, '', router.resolve(wanted.fullPath).href)
    location.reload()
  }

  let explaining = false
  window.addEventListener('vite:preloadError', async ({ payload }) => {
    if (!explaining) wanted = undefined
    const isLost = failedBefore.has(payload.message)
    failedBefore.add(payload.message)
    // By then, whoever has asked for it has the failure too.
    await delay(0)
    if (explaining || unwanted.has(payload)) return
    explaining = true
    await explain(isLost)
    explaining = false
  })
}
