// The goods list with the sixty styles of the sandbox, and with 20,000: what the till itself works, without the backend.
import { menu, signIn } from '../../e2e/fixtures.ts'
import { grow } from '../../sandbox/shop/growth.ts'
import { ownWork } from './register.mjs'

const RUNS = 9
const STYLES = 20_000
const LIST = '**/getGoodsWithStoredList.ac*'
const median = (numbers) => numbers.sort((a, b) => a - b)[Math.floor(numbers.length / 2)]

async function startAtHome(page) {
  await menu(page, '首页').click()
  await page.reload()
  await menu(page, '商品').waitFor()
  await page.waitForLoadState('networkidle')
}

async function measureList(page) {
  const worked = await ownWork(page)
  const search = page.getByPlaceholder('货号/条码/名称')
  const scroller = page.locator('.goods-grid .lh-table')
  /** Until what the reply has brought is on the screen. */
  async function work(act) {
    const before = await worked()
    const reply = page.waitForResponse(LIST)
    await act()
    await reply
    await page.locator('.goods-grid article').first().waitFor()
    await page.evaluate(() => new Promise((shown) => requestAnimationFrame(() => requestAnimationFrame(shown))))
    return (await worked()) - before
  }
  const times = { opening: [], searching: [], nextPage: [] }
  for (let run = 0; run < RUNS; run++) {
    await startAtHome(page)
    times.opening.push(await work(() => menu(page, '商品').click()))
    times.searching.push(await work(() => search.fill('外')))
    await work(() => search.fill(''))
    times.nextPage.push(await work(() => scroller.evaluate((list) => (list.scrollTop = list.scrollHeight))))
  }
  return Object.fromEntries(Object.entries(times).map(([name, runs]) => [name, median(runs)]))
}

/** All styles at once, as after a long way down. */
async function longestFrame(page) {
  await page.route(LIST, (route) => route.continue({ postData: `${route.request().postData()}&pageSize=${STYLES}` }))
  await startAtHome(page)
  await menu(page, '商品').click()
  const scroller = page.locator('.goods-grid .lh-table')
  await page.waitForFunction(
    (height) => document.querySelector('.goods-grid .lh-table')?.scrollHeight > height,
    (STYLES / 3) * 100
  )
  const worked = await ownWork(page)
  let longest = 0
  let last = await worked()
  for (let step = 1; step <= 200; step++) {
    await scroller.evaluate(
      (list, by) =>
        new Promise((shown) => {
          list.scrollTop += by
          requestAnimationFrame(() => requestAnimationFrame(shown))
        }),
      step % 50 ? 300 : 200_000
    )
    const now = await worked()
    longest = Math.max(longest, now - last)
    last = now
  }
  return longest
}

export async function measureGoods(browser, app) {
  const page = await browser.newPage({ viewport: { width: 1280, height: 800 }, locale: 'zh-CN', baseURL: app.url })
  await signIn(page)
  const few = await measureList(page)
  const { value } = (await page.context().cookies()).find(({ name }) => name === 'sandboxShop')
  grow(app.shops.get(value)[0], { goods: STYLES })
  const many = await measureList(page)
  const frame = await longestFrame(page)
  await page.close()
  return { few, many, longestFrame: frame }
}
