import type { Page } from '@playwright/test'
import type { Trouble } from '../sandbox/trouble.ts'
import {
  CASHIER,
  expect,
  fillLogin,
  hideScanTable,
  menu,
  OWNER,
  press,
  rest,
  scan as scanIntoWindow,
  shopOf,
  signIn,
  takeLocks,
  test
} from './fixtures'

/* Money that comes when the till has moved on. */

const TEE = '6900000010013'
/** One colour, one size. */
const SOCKS = 'S1025'
/** The last digit says what the customer does: 2 pays after seven seconds, 4 never. */
const paymentCode = (digit: number) => `13${'0'.repeat(15)}${digit}`
const scan = (page: Page, code: string) => page.request.post('/sandbox/desk/scan', { data: { code } })
const cause = (page: Page, trouble: Trouble) => page.request.post('/sandbox/desk/trouble', { data: trouble })
const count = (page: Page) => page.locator('footer', { hasText: '合计' }).first()
const closePhone = (page: Page) =>
  page.locator('.van-popup', { hasText: '正在收款...' }).getByRole('button', { name: '关闭' }).click()

async function openRegister(page: Page) {
  await menu(page, '收银').click()
  await expect(page.getByText('库存：').first()).toBeVisible()
}
async function signOut(page: Page) {
  await page.getByRole('button', { name: '账号信息' }).click()
  await press(page, '交接班并退出登录')
  await page
    .getByRole('button', { name: /确定|确认/ })
    .last()
    .click()
  await expect(page.getByPlaceholder('账号/手机号')).toBeVisible()
}
async function signInAgain(page: Page, account: string) {
  await fillLogin(page, account)
  await page.getByRole('button', { name: '同意并登录' }).click()
  await page.waitForURL(/#\/home/)
}

test.beforeEach(hideScanTable)

test('a customer who pays after the cashier has signed out is told of at the next login, and their sale is sold', async ({
  page,
  sandbox
}) => {
  await signIn(page)
  const { documents } = await shopOf(page, sandbox)
  await openRegister(page)
  await scan(page, TEE)
  await expect(count(page)).toContainText('合计 1')
  await scan(page, paymentCode(2))
  await expect(page.getByText('正在收款...')).toBeVisible()
  await closePhone(page)
  await signOut(page)
  await signInAgain(page, CASHIER)
  await expect(page.getByText(/扫码收款￥79.00已成功/)).toBeVisible({ timeout: 60_000 })
  expect(documents.at(-1)).toMatchObject({ state: 2, due: 7900 })
  await press(page, '确定')
  await signOut(page)
  await signInAgain(page, OWNER)
  await openRegister(page)
  await expect(count(page)).toContainText('合计 0')
  await expect(page.getByText('存在未出售的单据')).toBeHidden()
})

test("a late answer to a payment changes nothing of the next customer's sale", async ({ page, sandbox }) => {
  await signIn(page)
  const { documents } = await shopOf(page, sandbox)
  await openRegister(page)
  await scan(page, TEE)
  await expect(count(page)).toContainText('合计 1')
  await scan(page, paymentCode(4))
  await expect(page.getByText('正在收款...')).toBeVisible()
  await closePhone(page)
  // The shirt is put back: whoever comes next buys something else.
  await page.locator('.sale .cross').first().click()
  await scan(page, SOCKS)
  await expect(count(page)).toContainText('合计 1')
  await cause(page, { path: 'barpay', customer: 'confirms', answersLate: 4000 })
  await scan(page, paymentCode(2))
  await expect(page.getByText('收银记账成功！')).toBeVisible({ timeout: 30_000 })
  const [shirt, socks] = documents.slice(-2)
  expect(shirt).toMatchObject({ state: 1, due: 7900 })
  expect(socks).toMatchObject({ state: 2 })
  expect(socks!.sn).not.toBe(shirt!.sn)
})

for (const engine of ['with locks', 'without'])
  test(`each of two windows keeps its own sale, over reloads too (${engine})`, async ({ page, context }) => {
    if (engine === 'without') await takeLocks(page)
    await signIn(page)
    await openRegister(page)
    await scanIntoWindow(page, TEE)
    await expect(count(page)).toContainText('合计 1')
    const other = await context.newPage()
    if (engine === 'without') await takeLocks(other)
    await other.goto('/?device=pc')
    await openRegister(other)
    await expect(other.getByText('存在未出售的单据')).toBeHidden()
    for (const _piece of [1, 2]) await scanIntoWindow(other, SOCKS)
    await expect(count(other)).toContainText('合计 2')

    await page.reload()
    await press(page, '恢复')
    await expect(count(page)).toContainText('合计 1')
    await other.reload()
    await press(other, '恢复')
    await expect(count(other)).toContainText('合计 2')
    await expect(other.getByText('存在未出售的单据')).toBeHidden()
  })

test('a discount that is saved late only counts in its dialog: what was agreed to is booked', async ({
  page,
  sandbox
}) => {
  await signIn(page)
  const { documents } = await shopOf(page, sandbox)
  await openRegister(page)
  await scan(page, TEE)
  await expect(count(page)).toContainText('合计 1')
  await press(page, '结算')
  await press(page, '刷新价格')
  await press(page, '选择折扣')
  await press(page, '自定义折扣')
  await page.getByPlaceholder('请输入折扣，例如80').fill('70')
  await cause(page, { path: 'saveOrUpdateUserConfig', answersLate: 2000 })
  const saved = page.waitForResponse(/saveOrUpdateUserConfig/)
  await press(page, '确认并保存')
  await press(page, '取消')
  await page.getByPlaceholder('请输入折扣', { exact: true }).fill('50')
  await expect(page.locator('footer .amount')).toContainText('39.50')
  await page.locator('.pay').click()
  await expect(page.getByText('请确认收款已到账')).toBeVisible()
  await (await saved).finished()
  await press(page, '完成收银')
  await expect.poll(() => documents.at(-1)).toMatchObject({ state: 2, due: 3950 })
})

test('a recharge that was paid in cash and then by phone as well is told, and the member shows both', async ({
  page
}) => {
  await signIn(page)
  await menu(page, '会员').click()
  await page.getByText('刘洋').click()
  await press(page, '充值')
  await page.getByText('本次充值金额').click()
  await page.keyboard.type('500', { delay: 80 })
  // What it brings is part of what is submitted.
  await expect(page.getByText('600', { exact: true })).toBeVisible()
  await page.getByRole('button', { name: /^扫码支付/ }).click()
  // An amount that was only just typed is refused.
  await rest(page, 500)
  await press(page, '充值')
  await expect(page.getByText('请扫码收款')).toBeVisible()
  await scan(page, paymentCode(2))
  await closePhone(page)
  await page.getByRole('button', { name: /^现金/ }).click()
  await press(page, '充值')
  await press(page, '完成收银')
  await press(page, '重新充值')
  await expect(page.getByText('充值成功')).toBeVisible()
  await expect(page.getByText(/同一笔款项重复收到.*退还￥500.00/)).toBeVisible()
  await press(page, '确定')
  await press(page, '返回')
  await expect(page.getByText('￥1120.00')).toBeVisible()
})
