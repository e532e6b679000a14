import type { Route } from '@playwright/test'
import { CASHIER, expect, fillLogin, menu, open, press, signIn, test } from './fixtures'

test('the back button closes the topmost thing on show, then leaves the page, then the app', async ({ page }) => {
  const pressBack = () => page.evaluate(() => document.dispatchEvent(new Event('backbutton')))
  const left = page.getByText('应用已退出')
  await open(page, 'tablet')
  await fillLogin(page, CASHIER)
  const agree = page.getByRole('button', { name: '同意并登录' })
  await expect(agree).toBeVisible()
  await pressBack()
  await expect(agree).toBeHidden()
  await page.getByText('免费注册').click()
  await expect(page.getByPlaceholder('注册手机号')).toBeVisible()
  await pressBack()
  await expect(page.getByPlaceholder('注册手机号')).toBeHidden()
  await expect(left).toBeHidden()
  await pressBack()
  await expect(left).toBeVisible()

  await signIn(page, undefined, 'tablet')
  await menu(page, '设置').click()
  await page.getByRole('button', { name: '供应商管理' }).click()
  await page.getByText('删除', { exact: true }).first().click()
  const question = page.getByText(/是否确认删除供应商/)
  await expect(question).toBeVisible()
  await pressBack()
  await expect(question).toBeHidden()
  expect(page.url()).toContain('#/setting/supplierListManagement')
  await pressBack()
  await page.waitForURL(/#\/setting\/cashierSetting/)
})

test('a till that is open while the server gets a new version says so, and starts anew where it was going', async ({
  page
}) => {
  // From the start: pages also load ahead.
  await page.route('**/assets/CashierSettingPage*', (route) => route.fulfill({ status: 404 }))
  await signIn(page)
  await page.route(/\?.*t=\d+$/, async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, body: (await response.text()).replace(/index-[^.]+\.js/, 'index-next.js') })
  })
  await menu(page, '设置').click()
  await expect(page.getByText('系统正在更新，请稍后再试')).toBeVisible()
  expect(await page.getByText('操作失败').count()).toBe(0)
  await page.route('**/assets/index-next.js', (route) => route.fulfill({ contentType: 'text/javascript', body: '' }))
  await menu(page, '设置').click()
  await expect(page.getByText('系统已更新')).toBeVisible()
  expect(page.url()).toContain('#/home')

  await page.unrouteAll()
  await page.getByRole('button', { name: '重新打开' }).click()
  await expect(page.getByText('收银收款提示')).toBeVisible()
})

test('a page that can’t be had again, though the server is there, comes with a new start', async ({ page }) => {
  await page.route('**/assets/CashierSettingPage*', (route) => route.abort())
  await signIn(page)
  await menu(page, '设置').click()
  await expect(page.getByText('网络错误，请检查网络后重试').first()).toBeVisible()
  await page.getByText('网络错误，请检查网络后重试').first().waitFor({ state: 'hidden' })
  await menu(page, '设置').click()
  await expect(page.getByText('页面加载失败')).toBeVisible()
  await page.unrouteAll()
  await page.getByRole('button', { name: '重新打开' }).click()
  await expect(page.getByText('收银收款提示')).toBeVisible()
})

test('on a slow line the menu answers at once, and other pages come before anybody asks for them', async ({ page }) => {
  const ahead = page.waitForRequest('**/assets/SupplierManagementPage*')
  await page.route('**/assets/GoodsListPage*', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 5000))
    await route.continue()
  })
  await signIn(page)
  const goods = menu(page, '商品')
  await goods.click()
  await expect(goods).toHaveAttribute('aria-current', 'page')
  expect(page.url()).toContain('#/home')
  await page.waitForURL(/#\/goods\/goodsList/)
  await ahead
})

test('a gap in the network leaves no part of the till dead', async ({ page }) => {
  let back = 0
  const gap = (route: Route) => ((back ||= Date.now() + 1000) > Date.now() ? route.abort() : route.continue())
  await page.route('**/assets/{home,SentPayments}*', gap)
  await signIn(page)
  await menu(page, '收银').click()
  await expect(page.getByRole('button', { name: '取单' })).toBeVisible()
  await page.route('**/assets/**', (route) => route.abort())
  await press(page, '取单')
  await expect(page.getByText('没有更多挂起的单据了')).toBeVisible()
  await page.getByText('返回收银').click()
  await press(page, '无商品收银')
  await expect(page.getByText('请输入收银金额')).toBeVisible()
})
