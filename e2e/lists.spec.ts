import type { Page } from '@playwright/test'
import { grow } from '../sandbox/shop/growth.ts'
import { expect, menu, press, scan, shopOf, signIn, test } from './fixtures'

const rows = (page: Page) => page.locator('.lh-table__row--tappable:visible')

test('what a new shop gets is there at the next opening', async ({ page, sandbox }) => {
  await signIn(page)
  const shop = await shopOf(page, sandbox)
  const [goods, members, suppliers] = [shop.goods.splice(0), shop.members.splice(0), shop.suppliers.splice(0)]

  await menu(page, '收银').click()
  await expect(page.getByText('没有更多了')).toBeVisible()
  await press(page, '散客')
  await expect(page.locator('.picker').getByText('没有更多了')).toBeVisible()
  await press(page, '关闭')
  await menu(page, '商品').click()
  await press(page, '采购入库')
  await page.getByRole('button', { name: '新增采购入库' }).click()
  await page.locator('label', { hasText: '选择仓库' }).locator('.el-select').click()
  await page.getByRole('option', { name: '春熙店-春熙店仓', exact: true }).click()
  const supplier = page.locator('label', { hasText: '选择供应商' }).locator('.el-select')
  await supplier.click()
  await expect(page.getByRole('option', { name: '添加供应商' })).toBeVisible()
  await page.keyboard.press('Escape')
  await press(page, '选择商品')
  await expect(page.getByText('暂无更多数据').last()).toBeVisible()
  await press(page, '取消')

  shop.goods.push(...goods)
  shop.members.push(...members)
  shop.suppliers.push(...suppliers)
  await supplier.click()
  await page.getByRole('option', { name: '广州南风制衣' }).click()
  await press(page, '选择商品')
  await expect(page.locator('.goods-grid').getByText('纯棉圆领短袖').last()).toBeVisible()
  await press(page, '取消')
  await press(page, '关闭')
  await menu(page, '收银').click()
  await expect(page.locator('.goods-panel').getByText('纯棉圆领短袖')).toBeVisible()
  await press(page, '散客')
  await expect(page.locator('.picker').getByText('王思雨')).toBeVisible()
})

test('lists and reports have what was sold meanwhile, and stand where they were left', async ({ page, sandbox }) => {
  await signIn(page)
  const shop = await shopOf(page, sandbox)
  await menu(page, '单据').click()
  const list = page.locator('.lh-table:visible')
  await expect(rows(page)).toHaveCount(20)
  await list.evaluate((scroller) => (scroller.scrollTop = scroller.scrollHeight))
  await expect(rows(page)).toHaveCount(40)
  const place = await list.evaluate((scroller) => (scroller.scrollTop -= 100))
  await menu(page, '报表').click()
  await press(page, '知道了')
  const count = page.locator('.totals:visible dd').first()
  await expect(count).toHaveText(/\d/)
  const before = Number(await count.innerText())

  await menu(page, '首页').click()
  const known = shop.documents.length
  grow(shop, { documents: known + 3 })
  await menu(page, '单据').click()
  await expect(rows(page).first()).toContainText(shop.documents[known]!.sn)
  await expect(rows(page)).toHaveCount(40)
  expect(await list.evaluate((scroller) => scroller.scrollTop)).toBeCloseTo(place, -1)
  await menu(page, '报表').click()
  await expect(count).not.toHaveText(String(before))
})

test('prices, colours, categories and warehouses that were changed elsewhere are so at the next opening', async ({
  page,
  sandbox
}) => {
  await signIn(page)
  const shop = await shopOf(page, sandbox)
  const shirt = shop.goods.find(({ goodsSn }) => goodsSn === 'T1001')!
  const price = page.locator('.lh-table__row:visible', { hasText: 'T1001' }).first()
  const category = page.locator('.el-cascader:visible')
  await menu(page, '收银').click()
  await page.getByRole('button', { name: '春熙店仓' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '万象店仓' }).click()
  const panel = page.locator('.goods-panel')
  await panel.getByRole('button', { name: '鞋靴', exact: true }).click()
  await expect(panel.getByText('纯棉圆领短袖')).toBeHidden()
  await menu(page, '商品').click()
  for (const name of ['配饰', '配饰', '鞋靴']) {
    await category.click()
    await page.locator('.categories-to-choose').getByText(name, { exact: true }).click()
    await expect(category.locator('input').first()).toHaveValue(name)
  }
  await expect(page.locator('.goods-grid').getByText('纯棉圆领短袖')).toBeHidden()
  await press(page, '价格查询')
  await expect(price).toContainText('79.00')
  await menu(page, '首页').click()

  shirt.retailPriceArea = 85
  shop.colors.push({ ...shop.colors[0]!, id: 990, name: '星空蓝' })
  shirt.skus[0]!.colorId = 990
  shop.categories = shop.categories.filter(({ name }) => name !== '鞋靴')
  shop.warehouses.find(({ name }) => name === '万象店仓')!.status = 0
  await menu(page, '商品').click()
  await press(page, '价格查询')
  await expect(price).toContainText('85.00')
  await press(page, '商品列表')
  await expect(category.locator('input').first()).toHaveValue('全部')
  await expect(page.locator('.goods-grid').getByText('纯棉圆领短袖')).toBeVisible()
  await press(page, '采购入库')
  await page.getByRole('button', { name: '新增采购入库' }).click()
  await scan(page, '6900000010013')
  await expect(page.getByRole('row', { name: '星空蓝' })).toBeVisible()
  await press(page, '关闭')
  await press(page, '继续退出')
  await menu(page, '收银').click()
  await expect(page.getByText('仓库“万象店仓”已停用或删除')).toBeVisible()
  await expect(panel.getByText('纯棉圆领短袖')).toBeVisible()
})

test('nothing lies over the line to tap where the network fails a list and its sums', async ({ page }) => {
  await signIn(page)
  // What comes after the sign-in has had its turn.
  await page.waitForLoadState('networkidle')
  await page.route('**/*.ac*', (route) => route.abort())
  for (const [title, failure] of [
    ['单据', '获取单据列表失败，点击重新加载'],
    ['报表', /点击重新加载/]
  ] as const) {
    await menu(page, title).click()
    await expect(page.getByText(failure).filter({ visible: true })).toBeVisible()
    await expect(page.locator('.van-toast:visible')).toHaveCount(0, { timeout: 1000 })
  }
})

test('what a gap in the network has kept from the goods comes with the next tap', async ({ page }) => {
  await signIn(page)
  const gap = (path: string) => page.route(path, (route) => route.abort())
  await menu(page, '商品').click()
  const stock = page.locator('.totals', { hasText: '总库存' })
  await expect(stock).toContainText(/总库存：\s*\d/)
  await gap('**/*.ac*')
  await page.getByPlaceholder('货号/条码/名称').fill('T1001')
  const line = page.locator('.state:visible', { hasText: '获取商品列表失败，点击重新加载' })
  await expect(line).toBeVisible()
  await expect(stock).toContainText(/总库存：\s*-/)
  await page.unrouteAll()
  await line.click()
  await expect(stock).toContainText(/总库存：\s*\d/)

  await gap('**/getGoodsSkuJsonById.ac*')
  await page.getByText('纯棉圆领短袖').click()
  await press(page, '库存明细')
  const failure = page.getByRole('button', { name: '请求失败，点击重新加载' })
  await expect(failure).toBeVisible()
  await page.unrouteAll()
  await failure.click()
  await expect(page.locator('th', { hasText: '白色' })).toBeVisible()
  await press(page, '返回')

  await gap('**/comStoreListJSON.ac*')
  await press(page, '价格查询')
  await expect(page.getByText('网络错误')).toBeVisible()
  await page.unrouteAll()
  await page.locator('label', { hasText: '门店' }).locator('.el-select').click()
  await expect(page.getByRole('option', { name: '万象店' })).toBeVisible()
})

test('prices are those of the own shop, also where the till starts on their page', async ({ page }) => {
  await signIn(page)
  await menu(page, '商品').click()
  await press(page, '价格查询')
  const shop = page.locator('label', { hasText: '门店' })
  await expect(shop).toContainText('春熙店')
  await page.reload()
  await expect(shop).toContainText('春熙店')
})

test('each visit shows what the filter says', async ({ page }) => {
  await signIn(page)
  await menu(page, '单据').click()
  await rows(page).first().waitFor()
  await press(page, '筛选')
  await page.locator('label', { hasText: '查看已撤销单据' }).getByRole('switch').click()
  await press(page, '查询')
  await expect(page.getByText('当前条件未找到相关数据')).toBeVisible()
  await press(page, '筛选')
  await press(page, '清除')
  await press(page, '取消')
  await menu(page, '首页').click()
  await menu(page, '单据').click()
  await expect(rows(page).first()).toBeVisible()
})
