import { expect, menu, signIn, test } from './fixtures'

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
