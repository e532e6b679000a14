import { settle } from '../sandbox/shop/books.ts'
import type { Sale, Shop } from '../sandbox/shop/types.ts'
import { expect, menu, scan, signIn, test } from './fixtures'

test('of three pieces one comes back, one is exchanged for dearer goods, and the last gives back what is left', async ({
  page,
  sandbox
}) => {
  await signIn(page)
  const shop = [...sandbox.shops.values()].at(-1)![0] as Shop
  const cash = shop.accounts.find(({ settlementMethod }) => settlementMethod === 'cash')!
  const { goodsSn, skus } = shop.goods[0]!
  const { colorId, sizeId } = skus[0]!
  const line = { goodsSn, colorId: Number(colorId), sizeId: Number(sizeId), quantity: 3, discount: 100 }
  const { sn } = settle(shop, {
    kind: 'sale',
    userId: 1,
    warehouse: '1-1',
    memberId: 0,
    salespeople: [{ id: 1, rate: 100 }],
    lines: [{ ...line, price: 3333, truePrice: 3333, amount: 10000, trueAmount: 10000, back: false, gift: false }],
    reductions: [],
    wipeZero: 0,
    payments: [{ accountId: cash.id, amount: 10000 }]
  })
  const returns = () => shop.documents.filter((one): one is Sale => one.kind === 'return' && one.saleSn === sn)

  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
  const row = page.locator('.lh-table__row:visible', { hasText: sn })
  const fewer = page.locator('.document .van-stepper__minus')
  await menu(page, '单据').click()

  await row.getByRole('button', { name: '退货' }).click()
  await fewer.click({ clickCount: 2, delay: 50 })
  await expect(page.getByText('商品数量：1 金额：33.33')).toBeVisible()
  await press('退货')
  await press('确认退货')
  await expect(page.getByText('生成退换货单成功')).toBeVisible()
  expect(returns()).toMatchObject([{ due: -3333, payments: [{ accountId: cash.id, amount: -3333 }] }])

  await row.getByRole('button', { name: '换货' }).click()
  await fewer.click()
  await press('下一步')
  await press('选择商品')
  await press('列表')
  await page.getByRole('checkbox', { name: '选择' }).nth(1).click()
  await press('确认选择')
  await press('结算')
  await page.locator('.field', { hasText: '结算账户' }).locator('.el-select').click()
  await page.getByRole('option', { name: '扫码支付' }).click()
  await press('确认换货')
  await expect(page.getByText('请扫码收款')).toBeVisible()
  await scan(page, '130000000000000003')
  await expect(page.getByText('等待用户付款')).toBeVisible()
  await expect(page.getByText('收款失败！')).toBeVisible({ timeout: 20_000 })
  await press('确定')
  await scan(page, '130000000000000001')
  await expect(page.getByText('生成退换货单成功')).toBeVisible()
  expect(returns()).toHaveLength(2)

  await row.getByRole('button', { name: '退货' }).click()
  await expect(page.getByText('商品数量：1 金额：33.34')).toBeVisible()
  await press('退货')
  await press('确认退货')
  await expect(row).toContainText('有退货')
  await expect(row.getByRole('button')).toHaveCount(0)
  expect(returns().map(({ state }) => state)).toEqual([2, 2, 2])
})
