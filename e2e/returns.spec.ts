import type { Locator } from '@playwright/test'
import { settle } from '../sandbox/shop/books.ts'
import type { Payment, Sale, Shop } from '../sandbox/shop/types.ts'
import { expect, menu, PASSWORD, press, scan, shopOf, signIn, test } from './fixtures'

const accountOf = (shop: Shop, method: string) =>
  shop.accounts.find(({ settlementMethod }) => settlementMethod === method)!.id

/** Three pieces for 100. */
function sell(shop: Shop, payments: Payment[]) {
  const { goodsSn, skus } = shop.goods[0]!
  const { colorId, sizeId } = skus[0]!
  const line = { goodsSn, colorId: Number(colorId), sizeId: Number(sizeId), quantity: 3, discount: 100 }
  return settle(shop, {
    kind: 'sale',
    userId: 1,
    warehouse: '1-1',
    memberId: 0,
    salespeople: [{ id: 1, rate: 100 }],
    lines: [{ ...line, price: 3333, truePrice: 3333, amount: 10000, trueAmount: 10000, back: false, gift: false }],
    reductions: [],
    wipeZero: 0,
    payments
  })
}

test('of three pieces one comes back, one is exchanged for dearer goods, and the last gives back what is left', async ({
  page,
  sandbox
}) => {
  await signIn(page)
  const shop = await shopOf(page, sandbox)
  const cash = accountOf(shop, 'cash')
  const { sn } = sell(shop, [{ accountId: cash, amount: 10000 }])
  const returns = () => shop.documents.filter((one): one is Sale => one.kind === 'return' && one.saleSn === sn)

  const row = page.locator('.lh-table__row:visible', { hasText: sn })
  const fewer = page.locator('.document .van-stepper__minus')
  await menu(page, '单据').click()

  await row.getByRole('button', { name: '退货' }).click()
  await fewer.click({ clickCount: 2, delay: 50 })
  await expect(page.getByText('商品数量：1 金额：33.33')).toBeVisible()
  await press(page, '退货')
  await press(page, '确认退货')
  await expect(page.getByText('生成退换货单成功')).toBeVisible()
  expect(returns()).toMatchObject([{ due: -3333, payments: [{ accountId: cash, amount: -3333 }] }])

  await row.getByRole('button', { name: '换货' }).click()
  await fewer.click()
  await press(page, '下一步')
  await press(page, '选择商品')
  await press(page, '列表')
  await page.getByRole('checkbox', { name: '选择' }).nth(1).click()
  await press(page, '确认选择')
  await press(page, '结算')
  await page.locator('.field', { hasText: '结算账户' }).locator('.el-select').click()
  await page.getByRole('option', { name: '扫码支付' }).click()
  await press(page, '确认换货')
  await expect(page.getByText('请扫码收款')).toBeVisible()
  await scan(page, '130000000000000003')
  await expect(page.getByText('等待用户付款')).toBeVisible()
  await expect(page.getByText('收款失败！')).toBeVisible({ timeout: 20_000 })
  await press(page, '确定')
  await scan(page, '130000000000000001')
  await expect(page.getByText('生成退换货单成功')).toBeVisible()
  expect(returns()).toHaveLength(2)

  await row.getByRole('button', { name: '退货' }).click()
  await expect(page.getByText('商品数量：1 金额：33.34')).toBeVisible()
  await press(page, '退货')
  await press(page, '确认退货')
  await expect(row).toContainText('有退货')
  await expect(row.getByRole('button')).toHaveCount(0)
  expect(returns().map(({ state }) => state)).toEqual([2, 2, 2])
  // What is undone can come back again.
  await page.locator('.lh-table__row:visible', { hasText: returns()[2]!.sn }).click()
  await press(page, '撤销')
  await press(page, '确定')
  await expect(page.getByText('单据撤销成功')).toBeVisible()
  await row.getByRole('button', { name: '退货' }).click()
  await expect(page.getByText('商品数量：1 金额：33.34')).toBeVisible()
})

test('after a wrong password for a refund the right one can be typed at once, and costs no second try', async ({
  page,
  sandbox
}) => {
  await signIn(page)
  const shop = await shopOf(page, sandbox)
  shop.settings.refundValidPasswordConfig = '1'
  await page.reload()
  const { sn } = sell(shop, [{ accountId: accountOf(shop, 'onlinePay'), amount: 10000 }])
  await menu(page, '单据').click()
  await page.locator('.lh-table__row:visible', { hasText: sn }).getByRole('button', { name: '退货' }).click()
  await expect(page.getByText('商品数量：3 金额：100.00')).toBeVisible()
  await press(page, '退货')
  await press(page, '确认退货')
  const password = page.getByPlaceholder('请输入登录密码')
  await expect(password).toBeFocused()
  await password.pressSequentially('shop1234')
  await press(page, '确认')
  await expect(page.getByText('密码错误，请重新输入')).toBeVisible()
  await password.click()
  await password.pressSequentially(PASSWORD)
  await page.keyboard.press('Enter')
  await expect(page.getByText('生成退换货单成功')).toBeVisible()
})

test('no more goes back by phone than came in by phone, and what is typed shows as it counts', async ({
  page,
  sandbox
}) => {
  await signIn(page)
  const shop = await shopOf(page, sandbox)
  const payments = [
    { accountId: accountOf(shop, 'onlinePay'), amount: 6000 },
    { accountId: accountOf(shop, 'cash'), amount: 4000 }
  ]
  const { sn } = sell(shop, payments)
  const [phone, cash] = [0, 1].map((place) => page.locator('.amount input').nth(place)) as [Locator, Locator]
  await menu(page, '单据').click()
  await page.locator('.lh-table__row:visible', { hasText: sn }).getByRole('button', { name: '退货' }).click()
  await expect(page.getByText('商品数量：3 金额：100.00')).toBeVisible()
  await press(page, '退货')
  await expect(phone).toHaveValue('60')
  await phone.fill('90')
  await expect(page.getByText('扫码支付退款金额不得大于60.00')).toBeVisible()
  await expect(phone).toHaveValue('60')
  await cash.fill('45.678')
  await expect(cash).toHaveValue('45.67')
  await expect(phone).toHaveValue('54.33')

  // Leaving asks first.
  await press(page, '确认退货')
  await expect(page.getByText('本次退款有54.33元通过原路退款的方式')).toBeVisible()
  await press(page, '取消')
  await press(page, '关闭')
  await menu(page, '会员').click()
  await expect(page.getByText('关闭后不会保存该单据，是否确认离开？')).toBeVisible()
  await press(page, '确认')
  await expect(page.getByText('会员数量：')).toBeVisible()
})
