// A busy shop's year must be as quick to open as a day of it. Only the till's own work counts (script, style, layout), not
// the backend's.
import { skipPictures } from '../../e2e/fixtures.ts'
import { grow } from '../../sandbox/shop/growth.ts'

const RUNS = 20
/** With two lines each, near enough. */
const SALES = 55_000
const YEAR = 365 * 86_400_000
const median = (numbers) => numbers.sort((a, b) => a - b)[Math.floor(numbers.length / 2)]

export async function measureReports(browser, app) {
  const context = await browser.newContext({ viewport: { width: 1280, height: 800 }, locale: 'zh-CN' })
  const page = await context.newPage()
  const button = (name) => page.getByRole('button', { name, exact: true })
  await skipPictures(page)
  await page.goto(app.url)
  await page.getByPlaceholder('账号/手机号').fill('13800000001')
  await page.getByPlaceholder('密码').fill('Shop1234')
  await page.locator('.van-checkbox').first().click()
  await button('登录').click()
  await page.waitForURL(/#\/home/)
  const { value } = (await context.cookies()).find(({ name }) => name === 'sandboxShop')
  const [shop] = app.shops.get(value)
  grow(shop, { documents: SALES })

  const cdp = await context.newCDPSession(page)
  await cdp.send('Performance.enable')
  const worked = async () => {
    const { metrics } = await cdp.send('Performance.getMetrics')
    const own = ['ScriptDuration', 'LayoutDuration', 'RecalcStyleDuration']
    return metrics.reduce((sum, { name, value: seconds }) => sum + (own.includes(name) ? seconds * 1000 : 0), 0)
  }

  await page.getByRole('navigation').getByRole('button', { name: '报表', exact: true }).click()
  await button('知道了').click()
  await button('已售商品').click()
  await page.locator('.lh-table__row').first().waitFor()
  await button('筛选').click()
  /** From both replies, the rows and their totals, to the screen: while it waits, the till only turns its spinner. */
  async function open(time) {
    const times = []
    for (let run = 0; run < RUNS; run++) {
      let before
      let missing = 2
      let letGo
      const bothHere = new Promise((resolve) => (letGo = resolve))
      await page.route('**/soldGoods*', async (route) => {
        const beginTime = new Date(Date.now() - time)
        const response = await route.fetch({ postData: { ...route.request().postDataJSON(), beginTime } })
        if (!--missing) {
          before = await worked()
          letGo()
        }
        await bothHere
        await route.fulfill({ response })
      })
      await page.evaluate(() => document.querySelector('form').requestSubmit())
      await bothHere
      await page.waitForTimeout(200)
      times.push((await worked()) - before)
      await page.unrouteAll({ behavior: 'wait' })
    }
    return median(times)
  }
  const day = await open(YEAR / 365)
  const year = await open(YEAR)
  await context.close()
  return { day, year }
}
