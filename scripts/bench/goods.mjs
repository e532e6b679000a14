// The goods list with the sixty styles of the sandbox, and with 20,000: what the till itself works, without the backend.
import { grow } from '../../sandbox/shop/growth.ts'
import { asQuickAs, median, openTill } from './till.mjs'

const RUNS = 9
const STYLES = 20_000
const LIST = '**/getGoodsWithStoredList.ac*'

async function startAtHome({ page, open }) {
  await open('首页')
  await page.waitForURL(/#\/home/)
  await page.reload()
  await page.getByRole('navigation').waitFor()
  await page.waitForLoadState('networkidle')
}

async function measureList(till) {
  const { page, open, watch } = till
  const search = page.getByPlaceholder('货号/条码/名称')
  const scroller = page.locator('.goods-grid .lh-table')
  /** Until what the reply has brought is on the screen. */
  async function work(act) {
    const worked = await watch()
    const reply = page.waitForResponse(LIST)
    await act()
    await reply
    await page.locator('.goods-grid article').first().waitFor()
    await page.evaluate(() => new Promise((shown) => requestAnimationFrame(() => requestAnimationFrame(shown))))
    return worked()
  }
  const times = { opening: [], searching: [], nextPage: [] }
  for (let run = 0; run < RUNS; run++) {
    await startAtHome(till)
    times.opening.push(await work(() => open('商品')))
    times.searching.push(await work(() => search.fill('外')))
    await work(() => search.fill(''))
    times.nextPage.push(await work(() => scroller.evaluate((list) => (list.scrollTop = list.scrollHeight))))
  }
  return Object.fromEntries(Object.entries(times).map(([name, runs]) => [name, median(runs)]))
}

/** All styles at once, as after a long way down. */
async function longestFrame(till) {
  const { page, open, watch } = till
  await page.route(LIST, (route) => route.continue({ postData: `${route.request().postData()}&pageSize=${STYLES}` }))
  await startAtHome(till)
  await open('商品')
  const scroller = page.locator('.goods-grid .lh-table')
  await page.waitForFunction(
    (height) => document.querySelector('.goods-grid .lh-table')?.scrollHeight > height,
    (STYLES / 3) * 100
  )
  let longest = 0
  for (let step = 1; step <= 200; step++) {
    const worked = await watch()
    await scroller.evaluate(
      (list, by) =>
        new Promise((shown) => {
          list.scrollTop += by
          requestAnimationFrame(() => requestAnimationFrame(shown))
        }),
      step % 50 ? 300 : 200_000
    )
    longest = Math.max(longest, await worked())
  }
  return longest
}

export async function measure(world) {
  const till = await openTill(world)
  const few = await measureList(till)
  grow(till.shop, { goods: STYLES })
  const many = await measureList(till)
  const frame = await longestFrame(till)
  await till.page.close()
  return [
    ['Opening the goods list, 20,000 styles', many.opening, asQuickAs(few.opening, 'with sixty')],
    ['  one search in it', many.searching, asQuickAs(few.searching, 'with sixty')],
    ['  one page more', many.nextPage, asQuickAs(few.nextPage, 'with sixty')],
    ['  longest frame while it is scrolled', frame, 'wanted: under 50 ms']
  ]
}
