// Members are looked up with a customer waiting: a shop with twenty thousand must be as quick as one with twenty. Only the
// till's own work counts (script, style, layout), not the backend's.
import { skipPictures } from '../../e2e/fixtures.ts'
import { grow } from '../../sandbox/shop/growth.ts'

const RUNS = 20
const MANY = 20_000
/** Of the sandbox's lists. */
const PAGE = 20
const LIST = '**/clientListJSON.ac*'
const median = (numbers) => numbers.sort((a, b) => a - b)[Math.floor(numbers.length / 2)]

/** Runs in the page. */
async function longestFrame(scroller, rows) {
  if (scroller.scrollHeight < rows * 40) throw new Error('The members are not all there')
  const frame = () => new Promise(requestAnimationFrame)
  let longest = 0
  let last = await frame()
  for (let step = 0; step < 300; step++) {
    scroller.scrollTop += step % 50 ? 300 : 100_000
    const now = await frame()
    longest = Math.max(longest, now - last)
    last = now
  }
  return longest
}

async function measure(browser, app, members) {
  const context = await browser.newContext({ viewport: { width: 1280, height: 800 }, locale: 'zh-CN' })
  const page = await context.newPage()
  const button = (name) => page.getByRole('button', { name, exact: true })
  const menu = (title) => page.getByRole('navigation').getByRole('button', { name: title, exact: true })
  await skipPictures(page)
  await page.goto(app.url)
  await page.getByPlaceholder('账号/手机号').fill('13800000001')
  await page.getByPlaceholder('密码').fill('Shop1234')
  await page.locator('.van-checkbox').first().click()
  await button('登录').click()
  await page.waitForURL(/#\/home/)
  const { value } = (await context.cookies()).find(({ name }) => name === 'sandboxShop')
  const [shop] = app.shops.get(value)
  shop.members.length = Math.min(members, shop.members.length)
  grow(shop, { members })

  const cdp = await context.newCDPSession(page)
  await cdp.send('Performance.enable')
  const worked = async () => {
    const { metrics } = await cdp.send('Performance.getMetrics')
    const own = ['ScriptDuration', 'LayoutDuration', 'RecalcStyleDuration']
    return metrics.reduce((sum, { name, value: seconds }) => sum + (own.includes(name) ? seconds * 1000 : 0), 0)
  }
  /** How long the till works until this many replies are on the screen. */
  async function work(act, replies = 1) {
    const before = await worked()
    let missing = replies
    const all = page.waitForResponse((response) => /clientList|TotalBalance/.test(response.url()) && !--missing)
    await act()
    await (await all).finished()
    await page.waitForTimeout(50)
    return (await worked()) - before
  }

  const table = page.locator('.lh-table')
  const rows = table.locator('.lh-table__row')
  await menu('会员').click()
  await rows.first().waitFor()
  const openings = []
  const searches = []
  const search = page.getByPlaceholder('姓名/手机号')
  for (let run = 0; run < RUNS; run++) {
    searches.push(await work(() => search.fill(run % 2 ? '' : '1391122000'), 2))
    await menu('首页').click()
    await page.waitForTimeout(200)
    const before = await worked()
    await menu('会员').click()
    await rows.first().waitFor()
    await page.waitForTimeout(100)
    openings.push((await worked()) - before)
  }
  const result = { opened: median(openings), searched: median(searches) }
  if (members < MANY) {
    await context.close()
    return result
  }

  const nextPages = async () => {
    const times = []
    for (let run = 0; run < RUNS; run++)
      times.push(await work(() => table.evaluate((list) => (list.scrollTop = list.scrollHeight))))
    return median(times)
  }
  await work(() => search.fill('1'), 2)
  const nextPage = await nextPages()
  // All but the last pages are there, as after a long way down.
  const first = MANY - 2 * RUNS * PAGE
  await page.route(LIST, (route) => {
    const url = new URL(route.request().url())
    const { searchParams } = url
    if (searchParams.get('page') === '1') searchParams.set('pageSize', String(first))
    if (searchParams.get('page') === '2') searchParams.set('page', String(first / PAGE + 1))
    return route.continue({ url: url.href })
  })
  await work(() => search.fill(''), 2)
  const lastPage = await nextPages()
  const frame = await table.evaluate(longestFrame, first)

  // The register's picker shows them three to a row.
  await menu('收银').click()
  await button('散客').click()
  const tiles = page.locator('.picker .members')
  await tiles.locator('.tile').nth(1).waitFor()
  await page.waitForTimeout(500)
  const pickerFrame = await tiles.evaluate(longestFrame, first / 3)
  await context.close()
  return { ...result, nextPage, lastPage, frame, pickerFrame }
}

export const measureMembers = async (browser, app) => ({
  few: await measure(browser, app, 20),
  many: await measure(browser, app, MANY)
})
