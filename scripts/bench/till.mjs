// What the sections share: a till with its owner at the home page, and how its work is reckoned.
import { groupBy } from 'es-toolkit'
import { hideScanTable, menu, shopOf, signIn } from '../../e2e/fixtures.ts'

export const SCREEN = { viewport: { width: 1280, height: 800 }, locale: 'zh-CN' }

export const median = (numbers) => numbers.sort((a, b) => a - b)[Math.floor(numbers.length / 2)]
export const ms = (time) => `${time.toFixed(time < 10 ? 1 : 0)} ms`
/** Nobody feels 20 ms. */
export const asQuickAs = (time, when = 'with few') => `wanted: at most ${ms(time + 20)}, as ${when}`

const CATEGORIES = ['devtools.timeline', 'v8', 'v8.execute', 'devtools', '__metadata']
const LAYOUT = ['UpdateLayoutTree', 'Layout']
const SCRIPT = ['EvaluateScript', 'v8.compileModule', 'v8.evaluateModule', 'MinorGC', 'MajorGC']
const COMMAND = 'DevToolsSession::DispatchProtocolCommandImpl'

/**
 * Whether an event of the trace is the till's work. What the test runs in the page has no address; a layout that it asks
 * for would have come all the same, and events go to the till. Promises go on for whoever was called last.
 */
function isOwn({ name, args }, around) {
  if (LAYOUT.includes(name) || name === 'EventDispatch') return true
  if (name === 'FunctionCall') return Boolean(args.data?.url)
  if (name === COMMAND) return false
  if (name === 'RunMicrotasks') return around?.called ?? around?.own ?? true
  return around?.own ?? (SCRIPT.includes(name) || undefined)
}

/** Script, what runs in promises included, style and layout: neither the backend nor the wait for the next frame. */
function ownWork({ traceEvents }) {
  const threadOf = ({ pid, tid }) => `${pid} ${tid}`
  const isMain = ({ name, args }) => name === 'thread_name' && args.name === 'CrRendererMain'
  const main = new Set(traceEvents.filter(isMain).map(threadOf))
  const whole = traceEvents.filter((event) => event.ph === 'X' && main.has(threadOf(event)))
  let work = 0
  for (const events of Object.values(groupBy(whole, threadOf))) {
    const open = []
    for (const event of events.sort((one, other) => one.ts - other.ts || other.dur - one.dur)) {
      while (open.length && open.at(-1).end <= event.ts) open.pop()
      const around = open.at(-1)
      const own = isOwn(event, around)
      if (['EventDispatch', 'FunctionCall'].includes(event.name)) for (const one of open) one.called = own
      // On the processor: what else this machine has to do is no work of the till's.
      const time = event.tdur ?? event.dur
      if (own) work += time
      if (around?.own) work -= time
      open.push({ own, end: event.ts + event.dur })
    }
  }
  return work / 1000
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
    /** From here on; what it gives ends it, and tells how long the till has worked. */
    async watch() {
      await browser.startTracing(page, { categories: CATEGORIES })
      return async () => ownWork(JSON.parse(await browser.stopTracing()))
    }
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
