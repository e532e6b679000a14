import axios from 'axios'
import { delay } from 'es-toolkit'
import type { RouteLocationNormalized, Router } from 'vue-router'
import { seenTo } from '@/core/base/backend/answer'
import { confirmed, showFail } from '@/core/base/messages'
import { ASK_AGAIN, isOfSteadyPart, isPassedOver } from '@/core/base/pages/parts'

/** What the page names, all of which it needs before it shows anything. */
const START = 'script[type=module], link[rel=modulepreload], link[rel=stylesheet]'
const addressOf = (part: Element) => part.getAttribute('src') ?? part.getAttribute('href')!

/** Servers may answer for a missing file with the app's page. */
const canBeHad = (address: string) =>
  axios.head(new URL(address, location.href).href, { timeout: 5000 }).then(
    ({ headers }) => !String(headers['content-type']).includes('html'),
    () => false
  )

/**
 * What the server has: the version that runs here, a new one, or one that is still being uploaded. What isn't the app's
 * own page says nothing about it.
 */
async function versionOnServer() {
  const { data } = await axios.get<Document>(location.href, {
    params: { t: Date.now() },
    responseType: 'document',
    timeout: 5000
  })
  const script = data.querySelector('#app') && data.querySelector('script[type=module]')?.getAttribute('src')
  if (!script || Array.from(document.scripts, (loaded) => loaded.getAttribute('src')).includes(script)) return 'same'
  const parts = await Promise.all(Array.from(data.querySelectorAll(START), addressOf).map(canBeHad))
  return parts.every(Boolean) ? 'new' : 'incomplete'
}

/** A network that is back after so long, in ms, has lost nothing for good. */
const SHORT_GAP = 2000

/**
 * Screens load when they are first opened, or ahead. One that can't be had is told about here, whoever asked for it:
 * there is no network, or a new version has taken its place. Then the app has to start anew; a payment may have to end
 * before.
 */
export function explainMissingParts(router: Router) {
  let wanted: RouteLocationNormalized | undefined
  /** What the till begins with. */
  let first: RouteLocationNormalized | undefined
  router.onError((_failure, to) => {
    wanted = to
    first ??= to
  })

  /** At the start there is no other page to stay on. */
  const openFirst = () => void (first && !router.currentRoute.value.matched.length && router.replace(first.fullPath))

  async function offerNewStart(title: string) {
    const agreed = await confirmed({
      title,
      message: '需要重新打开后才能继续使用，未完成的单据和草稿都会保留。',
      confirmButtonText: '重新打开',
      cancelButtonText: '稍后'
    })
    if (!agreed) return
    if (wanted) history.replaceState(null, '', router.resolve(wanted.fullPath).href)
    location.reload()
  }

  /** Old web views never ask again for a part that has failed once: with the server there, only a new start brings it. */
  const firstFailed = new Map<string, number>()
  let explaining = false
  let offered = false
  window.addEventListener('vite:preloadError', async ({ payload }) => {
    seenTo(payload)
    if (!explaining) wanted = undefined
    const since = firstFailed.get(payload.message) ?? Date.now()
    firstFailed.set(payload.message, since)
    const isLost = Date.now() - since > SHORT_GAP
    // By then, whoever has asked for it has the failure too.
    await delay(0)
    if (explaining || isPassedOver(payload)) return
    const isSteady = isOfSteadyPart(payload)
    explaining = !isSteady
    const version = await versionOnServer().catch(() => undefined)
    const remedy = version === 'new' ? '系统已更新' : isLost && version === 'same' ? '页面加载失败' : undefined
    // Nobody has asked for it: once is enough.
    if (isSteady && (explaining || offered || !remedy)) return
    explaining = true
    if (remedy) await offerNewStart(remedy)
    else showFail(version === 'incomplete' ? '系统正在更新，请稍后再试' : '网络错误，请检查网络后重试')
    offered ||= Boolean(remedy)
    explaining = false
    setTimeout(openFirst, ASK_AGAIN)
  })
}
