// Whoever counts a shelf doesn't wait for the till: a piece that is scanned has its new count before the next one.
import { grow } from '../../sandbox/shop/growth.ts'
import { scanAll, watchWork } from './scans.mjs'
import { openTill } from './till.mjs'

const RUNS = 20
const LINES = 500

export async function measure(world) {
  const scanned = { pieces: '.editor .foot b', row: '.editor .latest-line', list: '.editor .lh-table' }
  const { page, shop, open, button } = await openTill(world, watchWork, { request: 'searchGoodsForSku', ...scanned })
  grow(shop, { goods: 200 })
  const codes = shop.goods
    .flatMap(({ skus, hiddenColors }) => skus.filter(({ colorId }) => !hiddenColors.includes(Number(colorId))))
    .map(({ skuBarCode }) => skuBarCode)
    .slice(0, LINES)

  await open('商品')
  await button('库存盘点').click()
  await page.getByRole('button', { name: '新增盘点单' }).click()
  await page.locator('.editor .el-select').click()
  await page.getByRole('option', { name: '春熙店-春熙店仓' }).click()
  await scanAll(page, codes)
  // Here and there in the list.
  const again = await scanAll(
    page,
    Array.from({ length: RUNS }, (_, run) => codes[(run * 197) % LINES])
  )
  await page.close()
  return [['From the reply to a scan to its new count, 500 counted', again, 'wanted: under 17 ms']]
}
