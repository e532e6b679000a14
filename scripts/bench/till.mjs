// What the sections share: a till with its owner at the home page, and how its work is reckoned.
import { hideScanTable, menu, shopOf, signIn } from '../../e2e/fixtures.ts'

export const SCREEN = { viewport: { width: 1280, height: 800 }, locale: 'zh-CN' }

export const median = (numbers) => numbers.sort((a, b) => a - b)[Math.floor(numbers.length / 2)]
export const ms = (time) => `${time.toFixed(time < 10 ? 1 : 0)} ms`
/** Nobody feels 20 ms. */
export const asQuickAs = (time, when = 'with few') => `wanted: at most ${ms(time + 20)}, as ${when}`

/** How long the page has worked so far: script, style and layout, neither the backend nor the wait for the next frame. */
async function ownWork(page) {
  const cdp = await page.context().newCDPSession(page)
  await cdp.send('Performance.enable')
  return async () => {
    const { metrics } = await cdp.send('Performance.getMetrics')
    const own = ['ScriptDuration', 'LayoutDuration', 'RecalcStyleDuration']
    return metrics.reduce((sum, { name, value: seconds }) => sum + (own.includes(name) ? seconds * 1000 : 0), 0)
  }
}

/** A till with a shop of its own, which a section may let grow. A script that it brings runs before the app. */
export async function openTill({ browser, app }, ...script) {
  const page = await browser.newPage({ ...SCREEN, baseURL: app.url })
  await hideScanTable({ page })
  if (script.length) await page.addInitScript(...script)
  await signIn(page)
  return {
    page,
    shop: await shopOf(page, app),
    open: (title) => menu(page, title).click(),
    button: (name) => page.getByRole('button', { name, exact: true }),
    worked: await ownWork(page)
  }
}

/** Runs in the page: mostly a steady finger, now and then a jump. */
export async function longestFrame(scroller, leastHeight) {
  if (scroller.scrollHeight < leastHeight) throw new Error('The list is not all there')
  const frame = () => new Promise(requestAnimationFrame)
  let longest = 0
  let last = await frame()
  for (let step = 0; step < 300; step++) {
    scroller.scrollTop += step % 50 ? 300 : leastHeight / 4
    const now = await frame()
    longest = Math.max(longest, now - last)
    last = now
  }
  return longest
}
