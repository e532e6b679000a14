// Whoever counts a shelf doesn't wait for the till: a piece that is scanned has its new count before the next one.
import { skipPictures } from '../../e2e/fixtures.ts'
import { grow } from '../../sandbox/shop/growth.ts'
import { watchWork } from './register.mjs'

const RUNS = 20
const LINES = 500

export async function measureStocktake(browser, app) {
  const page = await browser.newPage({ viewport: { width: 1280, height: 800 }, locale: 'zh-CN' })
  const button = (name) => page.getByRole('button', { name })
  await skipPictures(page)
  const scanned = { pieces: '.editor .foot b', row: '.editor .latest-line', list: '.editor .lh-table' }
  await page.addInitScript(watchWork, { request: 'searchGoodsForSku', ...scanned })
  await page.goto(app.url)
  await page.getByPlaceholder('账号/手机号').fill('13800000001')
  await page.getByPlaceholder('密码').fill('Shop1234')
  await page.locator('.van-checkbox').first().click()
  await page.getByRole('button', { name: '登录', exact: true }).click()
  await page.waitForURL(/#\/home/)
  const { value } = (await page.context().cookies()).find(({ name }) => name === 'sandboxShop')
  const [shop] = app.shops.get(value)
  grow(shop, { goods: 200 })
  const codes = shop.goods
    .flatMap(({ skus, hiddenColors }) => skus.filter(({ colorId }) => !hiddenColors.includes(Number(colorId))))
    .map(({ skuBarCode }) => skuBarCode)
    .slice(0, LINES)

  await page.getByRole('navigation').getByRole('button', { name: '商品', exact: true }).click()
  await button('库存盘点').click()
  await button('新增盘点单').click()
  await page.locator('.editor .el-select').click()
  await page.getByRole('option', { name: '春熙店-春熙店仓' }).click()
  const scan = (wanted) =>
    page.evaluate(async (all) => {
      const times = []
      for (const code of all) times.push(await window.register.scan(code))
      return window.register.median(times)
    }, wanted)
  await scan(codes)
  // Here and there in the list.
  const again = await scan(Array.from({ length: RUNS }, (_, run) => codes[(run * 197) % LINES]))
  await page.close()
  return again
}
