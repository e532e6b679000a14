import type { Page } from '@playwright/test'
import type { Trouble } from '../sandbox/trouble.ts'
import { expect, hideScanTable, menu, press, shopOf, signIn, test, scan as scanCard } from './fixtures'

const TEE = '6900000010013'
/** The last digit says what the customer does. */
const paymentCode = (digit: number) => `13${'0'.repeat(15)}${digit}`

const scan = (page: Page, code: string) => page.request.post('/sandbox/desk/scan', { data: { code } })
const cause = (page: Page, trouble: Trouble) => page.request.post('/sandbox/desk/trouble', { data: trouble })

async function openRegister(page: Page) {
  await signIn(page)
  await menu(page, '收银').click()
  await expect(page.getByText('库存：').first()).toBeVisible()
}
async function toForm(page: Page) {
  await press(page, '结算')
  await press(page, '直接出售')
}
/** Two shirts for the member with this card. */
async function ringUpFor(page: Page, card: string) {
  for (const count of [1, 2]) {
    await scan(page, TEE)
    await expect(page.locator('footer', { hasText: '合计' }).first()).toContainText(`合计 ${count}`)
  }
  await press(page, '散客')
  await expect(page.getByPlaceholder('姓名/手机/卡号')).toBeFocused()
  await scanCard(page, card)
  await press(page, '确认')
}
const pay = (page: Page) => page.locator('.pay').click()

test.beforeEach(hideScanTable)

test("the customer's phone declines and then pays in the sale form, and confirms at the register", async ({ page }) => {
  await openRegister(page)
  await scan(page, TEE)
  await toForm(page)
  await page.getByText('扫码支付', { exact: true }).click()
  await pay(page)
  await expect(page.getByText('请扫码收款')).toBeVisible()
  await scan(page, paymentCode(3))
  await expect(page.getByText('正在收款...')).toBeVisible()
  await expect(page.getByText('收款失败！')).toBeVisible({ timeout: 20_000 })
  await press(page, '确定')
  await scan(page, paymentCode(1))
  await expect(page.getByText('收银记账成功！')).toBeVisible()
  await press(page, '返回收银')
  await expect(page.getByText('扫码/点击右侧商品收银')).toBeVisible()

  await scan(page, TEE)
  await expect(page.getByText('白色/S')).toBeVisible()
  await scan(page, paymentCode(2))
  await expect(page.getByText('正在收款...')).toBeVisible()
  await expect(page.getByText('收银记账成功！')).toBeVisible({ timeout: 20_000 })
})

test('on small tablets the keypad is whole below two amounts, and no account is out of reach', async ({ page }) => {
  await page.setViewportSize({ width: 1024, height: 768 })
  await openRegister(page)
  await ringUpFor(page, '8800101')
  await toForm(page)
  await page.getByText('组合支付').getByRole('switch').click()
  await page.getByText('余额支付', { exact: true }).click()
  await expect(page.getByText('本单可用余额：')).toBeVisible()
  const means = page.locator('.means')
  const needed = [
    means.getByRole('button', { name: '0', exact: true }),
    means.locator('.amount').first(),
    means.locator('.amount').last(),
    means.getByRole('button', { name: '微信记账' }),
    page.locator('.pay')
  ]
  for (const [width, height] of [
    [1024, 768],
    [960, 600],
    [1024, 576]
  ] as const) {
    await page.setViewportSize({ width, height })
    for (const one of needed) await expect(one).toBeInViewport({ ratio: 1 })
  }
})

test('goods that are refused are marked; a sale whose answer was lost is not booked again unasked', async ({
  page,
  sandbox
}) => {
  await openRegister(page)
  const { documents } = await shopOf(page, sandbox)
  const before = documents.length
  await scan(page, TEE)
  await toForm(page)
  await cause(page, { path: 'approvalConfirm', refusal: 'goods' })
  await pay(page)
  await press(page, '完成收银')
  await expect(page.getByText('无法出售')).toBeVisible()

  await cause(page, { path: 'approvalConfirm', lost: 'after' })
  await pay(page)
  await press(page, '完成收银')
  await expect(page.getByText('没有收到收银结果')).toBeVisible()
  await page.reload()
  await press(page, '恢复')
  await toForm(page)
  await pay(page)
  await press(page, '完成收银')
  await expect(page.getByText('上次收银没有收到结果')).toBeVisible()
  await press(page, '先去核对')
  expect(documents.length - before).toBe(1)
})

test('a coupon, points and the balance with its password pay one sale, and the books agree', async ({
  page,
  sandbox
}) => {
  await openRegister(page)
  const shop = await shopOf(page, sandbox)
  const member = shop.members.find(({ clientName }) => clientName === '王思雨')!
  const balance = () => member.principal + member.gift
  const before = balance()
  await ringUpFor(page, '8800101')
  await expect(page.getByText('余额: 156.00 元')).toBeVisible()
  await toForm(page)
  await expect(page.getByText('已选1张优惠券')).toBeVisible()
  await page.getByRole('button', { name: '积分抵现' }).click()
  await cause(page, { path: 'AvailableBalance', answersLate: 1000, times: 2 })
  await page.getByPlaceholder('请输入积分').pressSequentially('20b0', { delay: 60 })
  await expect(page.getByPlaceholder('请输入积分')).toHaveValue('200')
  await press(page, '确定')
  await page.getByText('余额支付', { exact: true }).click()
  await pay(page)
  // By hands that don't wait for the popup: neither lost nor an amount.
  const password = page.getByPlaceholder('请输入密码')
  for (const typed of ['1234', '8888']) {
    await page.keyboard.type(typed, { delay: 150 })
    await expect(password).toHaveValue(typed)
    if (typed === '8888') break
    await page.keyboard.press('Enter')
    await expect(page.getByText('密码错误')).toBeVisible()
  }
  await press(page, '确定')
  await press(page, '完成收银')
  await expect(page.getByText('收银记账成功！')).toBeVisible()

  const sold = shop.documents.at(-1)!
  if (sold.kind !== 'sale') throw new Error(`a ${sold.kind}`)
  const { sn, due, earned, lines, reductions } = sold
  const takenOff = reductions.reduce((sum, { amount }) => sum + amount, 0)
  expect(reductions.map(({ type }) => type)).toEqual([100, 2])
  expect(lines.reduce((sum, { trueAmount }) => sum + trueAmount, 0) - takenOff - sold.wipeZero).toBe(due)
  expect(balance()).toBe(before - due + (earned?.cashback ?? 0))
  expect(shop.coupons.filter(({ usedBy }) => usedBy === sn)).toHaveLength(1)
  expect(shop.pointRecords.filter((one) => one.sn === sn).map(({ points }) => points)).toContain(-200)
})

test('a member chooses another balance password: Enter after the old one leaves it as it is', async ({ page }) => {
  await openRegister(page)
  await ringUpFor(page, '8800101')
  await toForm(page)
  await page.getByText('余额支付', { exact: true }).click()
  await pay(page)
  await press(page, '密码修改')
  const old = page.getByPlaceholder('原密码（4位）')
  await old.click()
  await page.keyboard.type('8888', { delay: 100 })
  await page.keyboard.press('Enter')
  await page.keyboard.type('1357', { delay: 100 })
  await expect(old).toHaveValue('8888')
  for (const name of ['输入新的密码（4位）', '再次输入新的密码（4位）'])
    await page.getByPlaceholder(name, { exact: true }).fill('1357')
  await press(page, '确定')
  await expect(old).toBeHidden()
})

test('coupons that come late are shown in their open popup; one that is dropped there is not used', async ({
  page,
  sandbox
}) => {
  await openRegister(page)
  const { documents } = await shopOf(page, sandbox)
  await ringUpFor(page, '8800101')
  await cause(page, { path: 'getGoodsApplyCoupon', answersLate: 1500 })
  await toForm(page)
  const row = page.getByRole('button', { name: /^优惠券/ })
  await row.click()
  const popup = page.locator('.van-popup', { hasText: '请选择优惠券' })
  await expect(popup.getByText('正在计算优惠信息...')).toBeVisible()
  const coupon = popup.getByRole('button', { name: '新人满100减10' })
  await expect(coupon).toHaveAttribute('aria-pressed', 'true')
  await coupon.click()
  await expect(coupon).toHaveAttribute('aria-pressed', 'false')
  await popup.getByRole('button', { name: '关闭' }).click()

  await press(page, '取消')
  await toForm(page)
  await expect(row).toContainText('已选0张优惠券')
  await pay(page)
  await press(page, '完成收银')
  await expect.poll(() => documents.at(-1)).toMatchObject({ state: 2, reductions: [] })
})
