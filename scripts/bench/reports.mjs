// A busy shop's year must be as quick to open as a day of it.
import { grow } from '../../sandbox/shop/growth.ts'
import { asQuickAs, median, openTill } from './till.mjs'

const RUNS = 20
/** With two lines each, near enough. */
const SALES = 55_000
const YEAR = 365 * 86_400_000

export async function measure(world) {
  const { page, shop, open, button, watch } = await openTill(world)
  grow(shop, { documents: SALES })

  await open('报表')
  await button('知道了').click()
  await button('已售商品').click()
  await page.locator('.lh-table__row').first().waitFor()
  await button('筛选').click()
  /** From both replies, the rows and their totals, to the screen: while it waits, the till only turns its spinner. */
  async function search(time) {
    const times = []
    for (let run = 0; run < RUNS; run++) {
      let worked
      let missing = 2
      let letGo
      const bothHere = new Promise((resolve) => (letGo = resolve))
      await page.route('**/soldGoods*', async (route) => {
        const beginTime = new Date(Date.now() - time)
        const response = await route.fetch({ postData: { ...route.request().postDataJSON(), beginTime } })
        if (!--missing) {
          worked = await watch()
          letGo()
        }
        await bothHere
        await route.fulfill({ response })
      })
      await page.evaluate(() => document.querySelector('form').requestSubmit())
      await bothHere
      await page.waitForTimeout(200)
      times.push(await worked())
      await page.unrouteAll({ behavior: 'wait' })
    }
    return median(times)
  }
  const day = await search(YEAR / 365)
  const year = await search(YEAR)
  await page.close()
  return [['Sold goods of a year, 100,000 lines: the first page', year, asQuickAs(day, 'for a day')]]
}
