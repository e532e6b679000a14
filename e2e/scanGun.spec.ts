import type { Page } from '@playwright/test'
import { delay } from 'es-toolkit'
import { expect, hideScanTable, menu, OWNER, press, rest, scan, signIn, test } from './fixtures'

const TEE = '6900000010020'
const SWEATER = '6900000220016'
/** So quick a person may be. */
const BY_HAND = 60

test.beforeEach(hideScanTable)

const slowDown = async (page: Page) =>
  (await page.context().newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: 4 })

test('on a slow till a scan is a piece in the cart, whatever amount is being typed', async ({ page }) => {
  await signIn(page)
  await menu(page, '收银').click()
  const cart = page.locator('.cart-list')
  const search = page.getByLabel('搜索商品')
  await expect(page.locator('.goods-panel')).toContainText('纯棉圆领短袖')
  await slowDown(page)
  await search.fill('短')
  await scan(page, SWEATER)
  await expect(cart).toContainText('儿童印花卫衣')
  await expect(search).toHaveValue('短')

  const amount = page.getByRole('dialog').filter({ hasText: '请输入商品价格' })
  await search.fill('')
  await page.getByRole('button', { name: '无码商品' }).click()
  await expect(amount).toContainText('请输入收银金额')
  await scan(page, SWEATER)
  await expect(cart).toContainText('×2')
  await expect(amount).toContainText('请输入收银金额')
  // The field's keypad listens to keys once it has opened.
  await expect(amount).not.toHaveClass(/-active/)
  // Two fingers are as quick as a gun.
  await scan(page, '12', 15)
  await expect(amount).toContainText('价格12')
  await scan(page, '.5', BY_HAND)
  await expect(amount).toContainText('价格0.5')
  await press(page, '取消')

  await cart.getByText('×2').click()
  const discount = page.locator('[aria-label=折扣] input')
  await discount.click()
  await scan(page, '90', BY_HAND)
  await expect(page.locator('.true-price')).toContainText('116.10')
  await discount.click()
  await scan(page, SWEATER)
  await expect(cart).toContainText('×3')
  await press(page, '关闭')
  await expect(cart).toContainText('387.00')
})

test('new goods take a scan as their bar code, and a member picker as a card', async ({ page }) => {
  await signIn(page)
  await menu(page, '商品').click()
  await press(page, '编辑分类')
  await expect(page.getByRole('button', { name: '新增分类' })).toBeVisible()
  await scan(page, TEE)
  await expect(page.getByText('请先关闭商品分类再扫码')).toBeVisible()
  await press(page, '返回')
  await page.getByRole('button', { name: '添加商品' }).click()
  const name = page.getByPlaceholder('请输入名称')
  const code = page.getByRole('textbox', { name: '商品条码' })
  const price = page.getByPlaceholder('0.00').last()
  await expect(name).toBeFocused()
  await scan(page, '4006381333931')
  await expect(code).toHaveValue('4006381333931')
  await expect(name).toHaveValue('')
  await price.click()
  await scan(page, '59.9', BY_HAND)
  await scan(page, TEE)
  await expect(code).toHaveValue(TEE)
  // In full, once the scan has ended the number.
  await expect(price).toHaveValue(/^59\.90?$/)
  await code.click()
  await scan(page, '4006381333931')
  await expect(code).toHaveValue('4006381333931')

  // Who asks for the codes of single pieces means them, though that popup's file is still on its way.
  await page.route('**/SkuBarcodesSheet*', async (route) => {
    await delay(1000)
    await route.continue()
  })
  await page.getByText('单品条码', { exact: true }).click()
  await scan(page, TEE)
  await expect(page.getByRole('textbox', { name: '条码：' })).toHaveValue(TEE)
  await press(page, '取消')
  await page.getByText('商品分类', { exact: true }).click()
  await scan(page, TEE)
  await expect(page.getByText('请先确定或取消再扫码')).toBeVisible()
  await press(page, '取消')
  await expect(code).toHaveValue('4006381333931')
  await page.getByText('单品条码', { exact: true }).click()
  await scan(page, SWEATER)
  await expect(page.getByRole('textbox', { name: '条码：' })).toHaveValue(SWEATER)
  await press(page, '取消')

  await menu(page, '收银').click()
  await press(page, '继续退出')
  await press(page, '散客')
  await page.getByPlaceholder('姓名/手机/卡号').fill('王')
  await scan(page, '8800101')
  await expect(page.getByRole('button', { name: '王思雨', exact: true })).toBeVisible()
})

test('what is scanned while the till works is for what comes after it', async ({ page }) => {
  await signIn(page)
  const answersLate = (path: string) =>
    page.request.post('/sandbox/desk/trouble', { data: { path, answersLate: 2000 } })
  const cart = page.locator('.cart-list')
  await menu(page, '收银').click()
  await press(page, '散客')
  await expect(page.getByText('王思雨')).toBeVisible()
  await answersLate('clientListJSON')
  await scan(page, '8800101')
  // Key by key, as a busy till hears of it: none of them looks for another member.
  await scan(page, SWEATER, BY_HAND)
  await expect(page.getByRole('button', { name: '王思雨', exact: true })).toBeVisible()
  await expect(cart).toContainText('儿童印花卫衣')

  await press(page, '结算')
  // A sum that still changes is agreed to by nobody.
  await expect(page.getByText('已选1张优惠券')).toBeVisible()
  await press(page, '收银')
  await answersLate('approvalConfirmWholesaleOrders')
  await press(page, '完成收银')
  await expect(page.getByText('正在提交...')).toBeVisible()
  await scan(page, TEE)
  await expect(cart).toContainText('纯棉圆领短袖')
  await expect(cart).not.toContainText('儿童印花卫衣')

  await press(page, '返回收银')
  await press(page, '结算')
  await press(page, '直接出售')
  await answersLate('wholesaleOrdersSaveDraft')
  const holding = page.waitForRequest(/wholesaleOrdersSaveDraft/)
  await press(page, '挂单')
  await press(page, '确认挂单')
  await holding
  await scan(page, SWEATER)
  await expect(cart).toContainText('儿童印花卫衣')
  await expect(cart).not.toContainText('纯棉圆领短袖')
})

test('what is scanned right after the tap on 收银 is in the cart, however slowly the till paints', async ({ page }) => {
  await signIn(page)
  await page.evaluate(() => void (window.requestAnimationFrame = () => 0))
  await menu(page, '收银').click()
  await scan(page, TEE)
  await expect(page.locator('.cart-list')).toContainText('纯棉圆领短袖')
})

test('a slow gun puts pieces into the cart, and its codes are no money', async ({ page }) => {
  await signIn(page)
  await menu(page, '收银').click()
  const cart = page.locator('.cart-list')
  await scan(page, SWEATER, BY_HAND)
  await expect(cart).toContainText('儿童印花卫衣')
  await scan(page, SWEATER, BY_HAND)
  await expect(cart).toContainText('×2')
  await press(page, '结算')
  await page.getByText('组合支付').getByRole('switch').click()
  await page.getByRole('button', { name: '扫码支付' }).click()
  const lines = page.locator('.lines')
  await lines.locator('.amount').first().click()
  for (const key of '100') await page.keyboard.press(key, { delay: 100 })
  await expect(lines).toContainText(/100.*158/s)
  // A hand reaches for the gun.
  await rest(page, 300)
  await scan(page, TEE, BY_HAND)
  await expect(page.getByText('请先取消收银，再添加商品')).toBeVisible()
  await expect(lines).toContainText(/现金100\D.*158$/)

  // Nor while the form opens.
  await press(page, '取消')
  await page.request.post('/sandbox/desk/trouble', { data: { path: 'queryPromotionRecordBySku', answersLate: 1000 } })
  await scan(page, '6900000220023', BY_HAND)
  await press(page, '结算')
  await scan(page, TEE, BY_HAND)
  await expect(lines).toContainText(/现金387\.00/)
})

test('at a terminal whose scanner types, a piece is in the cart, and neither a quantity nor a name', async ({
  page
}) => {
  // Its model is listed.
  const listed = page.waitForResponse(/e5c06/)
  await page.route(/e5c06/, (route) => route.fulfill({ json: [{ model: 'Till-10' }] }))
  await signIn(page, OWNER, 'tablet')
  await listed
  await menu(page, '收银').click()
  const cart = page.locator('.cart-list')
  for (const quantity of ['×1', '×2']) {
    await scan(page, TEE, 300)
    await expect(cart).toContainText(quantity)
  }
  await menu(page, '商品').click()
  await page.getByRole('button', { name: '添加商品' }).click()
  const name = page.getByPlaceholder('请输入名称')
  const code = page.getByPlaceholder('可设置自动生成').last()
  await name.fill('短袖')
  await scan(page, '2000000000015', 300)
  await expect(code).toHaveValue('2000000000015')
  await expect(name).toHaveValue('短袖')
  await code.click()
  await scan(page, '2000000000022', 300)
  await expect(code).toHaveValue('2000000000022')
})

test('a label is whole and the name stays, though an input method makes words of its letters', async ({ page }) => {
  await signIn(page)
  await menu(page, '商品').click()
  await page.getByRole('button', { name: '添加商品' }).click()
  const name = page.getByPlaceholder('请输入名称')
  await name.fill('短裤')
  const keyboard = await page.context().newCDPSession(page)
  let timestamp = Date.now() / 1000
  const press = (code: string, digit?: string) =>
    keyboard.send('Input.dispatchKeyEvent', {
      type: digit ? 'keyDown' : 'rawKeyDown',
      key: digit ?? 'Process',
      text: digit,
      code,
      windowsVirtualKeyCode: digit ? digit.charCodeAt(0) : 229,
      timestamp: (timestamp += 0.008)
    })
  const spell = (text: string) => keyboard.send('Input.imeSetComposition', { text, selectionStart: 1, selectionEnd: 1 })
  const choose = (text: string) => keyboard.send('Input.insertText', { text })
  const first = [press('KeyT'), spell('t'), press('Digit1'), choose('他')]
  const digits = [press('Digit0', '0'), press('Digit7', '7')]
  const last = [press('KeyL'), spell('l'), press('Enter'), choose('l')]
  await Promise.all([...first, ...digits, ...last])
  await expect(page.getByRole('textbox', { name: '商品条码' })).toHaveValue('t107l')
  await expect(name).toHaveValue('短裤')
})
