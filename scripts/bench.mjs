// npm run bench: how heavy and how quick the start is, what a cashier waits for, and what must stay quick with much in it.
import path from 'node:path'
import { build, findChromium, installChromium, installPackages, root, tool } from './prepare.mjs'

const RUNS = 7
await installPackages()
await installChromium()
const dist = await build()
const bareFolder = path.join(root, 'node_modules', '.cache', 'bare')
await tool('vite', [
  'build',
  'scripts/bench',
  '--config',
  'scripts/bench/vite.config.ts',
  '--outDir',
  bareFolder,
  '--logLevel',
  'error'
])

const { register } = await import('tsx/esm/api')
register()
const { chromium } = await import('@playwright/test')
const { startSandbox } = await import('../sandbox/server.ts')
const { skipPictures } = await import('../e2e/fixtures.ts')
const { measureRegister } = await import('./bench/register.mjs')
const { measureDesigner } = await import('./bench/designer.mjs')
const { measureGoods } = await import('./bench/goods.mjs')
const { measureMembers } = await import('./bench/members.mjs')
const { measureReports } = await import('./bench/reports.mjs')
const { measureStocktake } = await import('./bench/stocktake.mjs')

const browser = await chromium.launch({ executablePath: await findChromium() })
const median = (numbers) => numbers.sort((a, b) => a - b)[Math.floor(numbers.length / 2)]

/** Notes when an element that matches is first on the page. */
const watchFor = (selector) => {
  const look = () => {
    if (document.querySelector(selector)) window.seenAt = performance.now()
    else requestAnimationFrame(look)
  }
  look()
}
const scriptBytes = () =>
  performance
    .getEntriesByType('resource')
    .filter(({ name }) => new URL(name).pathname.endsWith('.js') && !name.includes('/sandbox/'))
    .reduce((sum, { encodedBodySize }) => sum + encodedBodySize, 0)

async function open(url, selector) {
  const context = await browser.newContext({ viewport: { width: 1280, height: 800 }, locale: 'zh-CN' })
  const page = await context.newPage()
  await skipPictures(page)
  await page.addInitScript(watchFor, selector)
  await page.goto(url)
  await page.waitForFunction(() => window.seenAt)
  return { page, seenAt: await page.evaluate(() => window.seenAt), bytes: await page.evaluate(scriptBytes) }
}

/** From the tap on 登录 to the home page, less the time in which the backend was being waited for. */
async function signIn(page) {
  await page.getByPlaceholder('账号/手机号').fill('13800000001')
  await page.getByPlaceholder('密码').fill('Shop1234')
  await page.locator('.van-checkbox').first().click()
  await page.evaluate(() => {
    performance.clearResourceTimings()
    performance.setResourceTimingBufferSize(1000)
    const button = [...document.querySelectorAll('button')].find(({ innerText }) => innerText.trim() === '登录')
    const begun = performance.now()
    button.click()
    const look = () => {
      if (location.hash !== '#/home') return requestAnimationFrame(look)
      const home = performance.now()
      const waits = performance
        .getEntriesByType('resource')
        .filter(({ name }) => /\.ac\b/.test(name))
        .map(({ requestStart, responseEnd }) => [requestStart, Math.min(responseEnd, home)])
        .sort((a, b) => a[0] - b[0])
      let waited = 0
      let until = begun
      for (const [from, to] of waits) {
        if (to <= until) continue
        waited += to - Math.max(from, until)
        until = to
      }
      window.signedIn = { whole: home - begun, own: home - begun - waited }
    }
    look()
  })
  await page.waitForFunction(() => window.signedIn)
  return page.evaluate(() => window.signedIn)
}

const app = await startSandbox({ dist })
const bare = await startSandbox({ dist: bareFolder })
const starts = []
const signIns = []
const bares = []
for (let run = 0; run < RUNS; run++) {
  const kits = await open(`${bare.url}/bare.html`, 'input')
  bares.push(kits)
  await kits.page.context().close()
  const start = await open(app.url, 'input[placeholder="账号/手机号"]')
  starts.push(start)
  signIns.push(await signIn(start.page))
  await start.page.context().close()
}
const till = await measureRegister(browser, app)
const dragStep = await measureDesigner(browser, app)
const goods = await measureGoods(browser, app)
const members = await measureMembers(browser, app)
const reports = await measureReports(browser, app)
const counted = await measureStocktake(browser, app)
const tablePage = await browser.newPage({ viewport: { width: 1280, height: 800 } })
await tablePage.goto(`${bare.url}/table.html`)
const table = await tablePage.evaluate(() => window.measureTable())
await Promise.all([app.close(), bare.close(), browser.close()])

const kb = (bytes) => `${(bytes / 1024).toFixed(0)} KB`
const ms = (time) => `${time.toFixed(time < 10 ? 1 : 0)} ms`
const row = (what, value, beside = '') => console.info(`${what.padEnd(52)}${value.padStart(9)}  ${beside}`)

row(
  'Script before the login form works, compressed',
  kb(median(starts.map(({ bytes }) => bytes))),
  'wanted: at most 200 KB'
)
row('  the two widget kits alone', kb(median(bares.map(({ bytes }) => bytes))))
row('Time to the login form', ms(median(starts.map(({ seenAt }) => seenAt))))
row('  to a field on a page with the two kits alone', ms(median(bares.map(({ seenAt }) => seenAt))))
row(
  'From 登录 to the home page, without the backend',
  ms(median(signIns.map(({ own }) => own))),
  '300 ms of it: a second tap is waited for'
)
row('  with the backend', ms(median(signIns.map(({ whole }) => whole))))

row('A table of 10,000 rows: one page more', ms(table.onePageMore))
row('  longest frame while it is scrolled', ms(table.longestFrame), 'wanted: under 50 ms')

for (const [lines, time] of Object.entries(till.scans))
  row(`From the reply to a scan to its row, ${lines} lines`, ms(time), `wanted: under ${lines === '500' ? 34 : 17} ms`)
row('One press on a quantity, 500 lines', ms(till.quantity), 'wanted: under 34 ms')
row('From the last digit to the amounts, 500 lines', ms(till.digit), 'wanted: under 17 ms')
row('From 收银 to the next customer', ms(till.sale), 'wanted: under 100 ms')
row('  with 500 lines', ms(till.biggestSale))
row('10,000 goods beside the cart: longest frame', ms(till.longestFrame), 'wanted: under 50 ms')

row('From the reply to a scan to its new count, 500 counted', ms(counted), 'wanted: under 17 ms')
row('One step of dragging among 100 elements of a label', ms(dragStep), 'wanted: under 17 ms')

const goodsSteps = [
  ['Opening the goods list', 'opening'],
  ['  one search in it', 'searching'],
  ['  one page more', 'nextPage']
]
for (const [what, step] of goodsSteps)
  row(`${what}, 20,000 styles`, ms(goods.many[step]), `wanted: as with sixty, ${ms(goods.few[step])}, or 20 ms more`)
row('  longest frame while it is scrolled', ms(goods.longestFrame), 'wanted: under 50 ms')
const { few, many } = members
const asQuick = (before) => `wanted: at most ${ms(before + 20)}, as with few`
row('The member list, opened with 20,000', ms(many.opened), asQuick(few.opened))
row('  searched', ms(many.searched), asQuick(few.searched))
row('  the next page, with 19,000 on show', ms(many.lastPage), asQuick(many.nextPage))
row('  longest frame while it is scrolled', ms(many.frame), 'wanted: under 50 ms')
row('  and in the register’s picker', ms(many.pickerFrame), 'wanted: under 50 ms')

row(
  'Sold goods of a year, 100,000 lines: the first page',
  ms(reports.year),
  asQuick(reports.day).replace('with few', 'for a day')
)

const { measureCart } = await import('../src/core/trade/bench.ts')
row('A cart of 500 lines: groups, totals, tips', ms(measureCart(500)), 'wanted: under 5 ms')
