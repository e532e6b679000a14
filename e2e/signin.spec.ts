import { CASHIER, expect, fillLogin, menu, open, OWNER, PASSWORD, scan, signInByForm, test, WITH_SMS } from './fixtures'

test('a new user accepts the agreement, mistypes the password, and gets in', async ({ page }) => {
  await page.goto('/')
  await page.getByRole('button', { name: '同意', exact: true }).click()
  await page.evaluate(() => localStorage.setItem('splashScreen', 'true'))
  await page.reload()

  await fillLogin(page, OWNER, 'Shop12345')
  await page.getByRole('button', { name: '同意并登录' }).click()
  await expect(page.getByText(/密码/).last()).toBeVisible()
  await expect(page.getByPlaceholder('密码')).toHaveValue('')

  // Beside its field it looks like a code, which nobody names here.
  await page.getByText('沐柜星').click()
  await scan(page, PASSWORD)
  await expect(page.getByText('请先登录', { exact: true })).toBeVisible()
  await fillLogin(page, OWNER)
  await page.waitForURL(/#\/home/)
  await page.reload()
  await expect(menu(page, '首页')).toBeVisible()
  expect(page.url()).toContain('#/home')
})

test('the code by SMS completes the login, and the menu leads to what she may see', async ({ page }) => {
  await open(page)
  await fillLogin(page, WITH_SMS)
  await page.getByRole('button', { name: '同意并登录' }).click()
  await page.getByText('获取验证码').click()
  await expect(page.getByText(/已向手机号/)).toBeVisible()
  await page.locator('#input1').click()
  await page.keyboard.type('246810', { delay: 30 })
  await page.waitForURL(/#\/home/)
  // 商品列表 is not hers to see, 盘点单 is.
  await menu(page, '商品').click()
  await page.waitForURL(/#\/goods\/storeList/)
})

test('without the content host a cashier gets in all the same, and nothing is said of it', async ({ page }) => {
  await page.route(/\/(dms|res\/lib)\//, (route) => route.abort())
  await signInByForm(page)
  await expect(page.getByText('网络错误')).toHaveCount(0)
})

test('a page without the right is refused, and the present one stays', async ({ page }) => {
  await signInByForm(page, CASHIER)
  await menu(page, '会员').click()
  await expect(page.getByText('权限不足，请联系贵公司负责人授权')).toBeVisible()
  expect(page.url()).toContain('#/home')
  await menu(page, '单据').click()
  await page.waitForURL(/#\/orders\/allOrders/)
})

test('a session that the backend has ended leads to the login page, once, in every window', async ({ page }) => {
  await signInByForm(page)
  const other = await page.context().newPage()
  await other.goto(page.url())
  await expect(menu(other, '首页')).toBeVisible()
  await page.evaluate(() => fetch('/sandbox/endSession', { method: 'POST' }))
  await page.reload()
  await page.waitForURL(/#\/login/)
  await expect(page.getByPlaceholder('账号/手机号')).toHaveValue(OWNER)
  expect(await page.evaluate(() => localStorage.getItem('loginUserInfo'))).toBeNull()
  await other.waitForURL(/#\/login/)
})

test('a session that ends while the till loads is left at once, and takes along what was open', async ({ page }) => {
  await signInByForm(page)
  await page.route('**/getUserInfo.ac', () => {})
  const lost = { status: 403, json: { statusCode: 1403, content: '登录已失效，请重新登录' } }
  await page.route('**/saleDetailListSumSimple.ac', (route) => route.fulfill(lost))
  await page.reload()
  const home = page.locator('.home')
  await home.evaluate((element) => element.setAttribute('title', 'of the owner'))
  await page.getByRole('button', { name: '确定' }).click()
  // No waiting for requests that nobody answers.
  await page.waitForURL(/#\/login/, { timeout: 25_000 })

  await page.unrouteAll()
  await fillLogin(page, CASHIER)
  await page.getByRole('button', { name: '同意并登录' }).click()
  await expect(home).toBeVisible()
  await expect(home).not.toHaveAttribute('title')
})

test('without a network, and with local storage full, a cashier stays signed in', async ({ page }) => {
  await signInByForm(page)
  await page.evaluate(() => {
    let piece = 'x'.repeat(1 << 20)
    for (let n = 0; piece; n++)
      try {
        localStorage.setItem(`appVersion${n}`, piece)
      } catch {
        piece = piece.slice(piece.length / 2 + 1)
      }
  })
  await page.route(/\.ac\b/, (route) => route.abort())
  await page.reload()
  await expect(menu(page, '首页')).toBeVisible()
  await expect(page.getByText('网络错误，请检查网络后重试').first()).toBeVisible()
  expect(page.url()).toContain('#/home')
  await page.unroute(/\.ac\b/)
  await page.reload()
  await menu(page, '设置').click()
  await page.waitForURL(/#\/setting\/cashierSetting/)
})
