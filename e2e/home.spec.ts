import { expect, menu, scan, shopOf, signIn, test } from './fixtures'

const FIGURES = '**/saleDetailListSumSimple.ac'

test('the day begins on the home page: figures, their filter and their mask, in any weather', async ({ page }) => {
  await signIn(page)
  const today = page.locator('article').filter({ hasText: '今日销售额' })
  await expect(today).toContainText(/￥\d+\.\d\d/)
  const everybody = await today.innerText()

  await page.getByRole('button', { name: '数据筛选' }).click()
  await page.getByText('销售员：').click()
  await page.getByRole('option', { name: '周婷' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect(today).toContainText('￥')
  const hers = await today.innerText()
  expect(hers).not.toBe(everybody)

  await today.getByLabel('显示或隐藏数据').click()
  await page.reload()
  await expect(today).toContainText('******')
  await today.getByLabel('显示或隐藏数据').click()
  await expect(today).toHaveText(hers, { useInnerText: true })

  await page.route(FIGURES, (route) => route.abort())
  await menu(page, '设置').click()
  await page.waitForURL(/#\/setting/)
  await menu(page, '首页').click()
  await expect(today).toContainText('加载失败，点击重试')
  await page.unroute(FIGURES)
  await today.getByText('加载失败，点击重试').click()
  await expect(today).toHaveText(hers, { useInnerText: true })
})

test('a scanned piece is looked up, and the next one before the pictures have come', async ({ page, sandbox }) => {
  await signIn(page)
  const { goods } = await shopOf(page, sandbox)
  const tee = goods.find(({ goodsSn }) => goodsSn === 'T1001')!
  const label = tee.skus[3]!

  await page.request.post('/sandbox/desk/trouble', { data: { path: 'goodsMedias', answersLate: 3000 } })
  const pictures = page.waitForRequest('**/goodsMedias.ac*')
  const popup = page.locator('.van-popup').filter({ hasText: '商品详情' })
  await scan(page, 'C1009')
  await expect(popup).toContainText('货号 C1009')
  await expect(popup).toContainText(/合计库存 \d+/)
  await scan(page, label.skuBarCode!)
  await expect(popup).toContainText('货号 T1001')
  await expect(popup.locator('.scanned')).toContainText(label.sizeName!)
  await expect(popup.getByLabel('查看图片')).toHaveCount(3)
  await (await pictures).response()
  await expect(popup.getByLabel('查看图片')).toHaveCount(3)

  const total = popup.getByText(/共 \d+ 条/)
  const here = await total.innerText()
  await popup.getByRole('switch').click()
  await expect(total).not.toHaveText(here)
  await popup.getByRole('button', { name: '查销售' }).click()
  await expect(page.locator('.lh-table__row:visible')).toContainText('T1001')
})
