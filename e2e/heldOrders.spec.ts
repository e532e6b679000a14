import type { Page } from '@playwright/test'
import type { Sale, Shop } from '../sandbox/shop/types.ts'
import { expect, hideScanTable, menu, scan, shopOf, signIn, test } from './fixtures'

const cart = (page: Page) => page.locator('.sale')
const total = (page: Page) => page.locator('.sale > footer strong')
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const popupButton = (page: Page, name: string) => page.locator('.van-popup').getByRole('button', { name, exact: true })

/** The first colour and size of these goods. */
async function scanned(page: Page, shop: Shop, goodsSn: string, count: number) {
  const before = Number(await page.locator('.sale > footer b').innerText())
  const { skuBarCode = '' } = shop.goods.find((goods) => goods.goodsSn === goodsSn)!.skus[0]!
  for (let piece = 1; piece <= count; piece++) {
    await scan(page, skuBarCode)
    await expect(page.locator('.sale > footer b')).toHaveText(String(before + piece))
  }
}

test.beforeEach(hideScanTable)

test('an order held with all that a cart can hold is taken back in another window and sold to the cent', async ({
  page,
  sandbox
}) => {
  await signIn(page)
  const shop = await shopOf(page, sandbox)
  await menu(page, '收银').click()
  await expect(button(page, '春熙店仓')).toBeVisible()

  await button(page, '无商品收银').click()
  for (const key of ['1', '2', '.', '5']) await popupButton(page, key).click()
  await button(page, '添加为无码商品').click()
  await expect(total(page)).toHaveText('12.50')
  // Two pairs of socks bring a third, and three T-shirts cost 199.
  await scanned(page, shop, 'S1025', 2)
  await cart(page).getByRole('button', { name: '活动' }).first().click()
  await page.getByRole('button', { name: /棉袜买二送一/ }).click()
  await cart(page).getByRole('button', { name: '赠品' }).click()
  await page.locator('.van-popup .van-stepper__plus').first().click()
  await popupButton(page, '确定').click()
  await expect(cart(page).getByText('赠品', { exact: true })).toHaveCount(2)
  await scanned(page, shop, 'T1001', 3)
  // Until then, the last choice is that of the socks.
  await expect(cart(page).getByText('满300减50')).toBeVisible()
  await cart(page).getByRole('button', { name: '活动' }).last().click()
  await page.getByRole('button', { name: /T恤任选3件199元/ }).click()
  await expect(cart(page).getByText('已满足')).toBeVisible()
  const due = await total(page).innerText()

  await button(page, '结算').click()
  await page.getByRole('button', { name: /收银员/ }).click()
  await page.locator('.van-popup .van-switch').click()
  await page.locator('.van-popup').getByRole('button', { name: '周婷' }).click()
  await popupButton(page, '确定').click()
  await page.getByRole('button', { name: /微信记账/ }).click()
  await button(page, '挂单').click()
  await expect(page.getByText('挂单成功')).toBeVisible()
  await expect(button(page, '取单')).toBeVisible()

  const other = await page.context().newPage()
  await other.goto('/?device=pc')
  await menu(other, '收银').click()
  await button(other, '取单').click()
  await other.locator('article').first().click()
  await expect(total(other)).toHaveText(due)
  await expect(cart(other).getByText('赠品', { exact: true })).toHaveCount(2)
  await button(other, '结算').click()
  await expect(other.getByRole('button', { name: /微信记账/ })).toHaveAttribute('aria-pressed', 'true')
  await button(other, '收银').last().click()
  // More socks than there are.
  await button(other, '确认').click()
  await popupButton(other, '完成收银').click()
  await expect
    .poll(() => shop.documents.at(-1))
    .toMatchObject({
      state: 2,
      due: Math.round(Number(due) * 100),
      salespeople: [{ rate: 50 }, { rate: 50 }],
      payments: [{ accountId: 3 }]
    })

  // One that is deleted there while it is rung up here.
  await scanned(page, shop, 'S1022', 1)
  await button(page, '挂单').click()
  await expect(button(page, '取单')).toBeVisible()
  await button(page, '取单').click()
  await page.locator('article').first().click()
  await expect(total(page)).toHaveText(/[1-9]/)
  await button(other, '返回收银').click()
  await button(other, '取单').click()
  await other.locator('article').getByRole('button', { name: '删除' }).click()
  await popupButton(other, '确定').click()
  await expect(other.getByText('没有更多挂起的单据了')).toBeVisible()
  await button(page, '结算').click()
  await button(page, '收银').last().click()
  await popupButton(page, '完成收银').click()
  await expect(page.getByText('这张单已经被其他端删除了')).toBeVisible()
  await button(page, '清空重开').click()
  await expect(total(page)).toHaveText('0.00')
})

test('one of a hundred held orders is found by day and member; deleted elsewhere, it is paid with another code', async ({
  page,
  sandbox
}) => {
  await signIn(page)
  const shop = await shopOf(page, sandbox)
  await menu(page, '收银').click()
  await expect(button(page, '春熙店仓')).toBeVisible()
  await scanned(page, shop, 'S1022', 1)
  await button(page, '挂单').click()
  await expect(button(page, '取单')).toBeVisible()
  const model = shop.documents.at(-1) as Sale
  const noon = new Date().setHours(12, 0, 0, 0)
  const [first, second] = shop.members
  for (let count = 0; count < 100; count++) {
    const [id, sn] = [900_000 + count, `held${count}`]
    const memberId = count % 10 ? first!.id : second!.id
    shop.documents.push({ ...model, id, sn, memberId, time: noon - Math.floor(count / 5) * 86_400_000 })
  }

  await button(page, '取单').click()
  const filters = page.locator('.held-orders header')
  await filters.getByText('近30天').click()
  await page.getByRole('option', { name: '昨天' }).click()
  await expect(page.locator('article')).toHaveCount(5)
  await filters.getByText('全部会员').click()
  await page.getByRole('option', { name: first!.clientName }).click()
  await expect(page.locator('article')).toHaveCount(5)
  await filters.getByText('昨天').click()
  await page.getByRole('option', { name: '近30天' }).click()
  await filters.getByText(first!.clientName).click()
  await page.getByRole('option', { name: second!.clientName }).click()
  await expect(page.locator('article')).toHaveCount(10)
  await expect(page.getByText('没有更多挂起的单据了')).toBeVisible()

  await page.locator('article').first().click()
  await expect(total(page)).toHaveText(/[1-9]/)
  shop.documents.splice(shop.documents.findIndex(({ sn }) => sn === 'held0'))
  await button(page, '结算').click()
  await page.getByRole('button', { name: '扫码支付' }).click()
  await button(page, '收银').last().click()
  await expect(page.getByText('请扫码收款')).toBeVisible()
  await scan(page, '130000000000000001')
  await expect(page.getByText('这张单已经被其他端删除了')).toBeVisible()
  await button(page, '重新扫码').click()
  await expect(page.getByText('收款失败')).toBeVisible()
  await scan(page, '130000000000000005')
  await expect(page.getByText('收银记账成功')).toBeVisible()
  expect(shop.documents.at(-1)).toMatchObject({ state: 2, memberId: second!.id })
})

test('vouchers pay their part; what was redeemed for a payment that failed can be given back', async ({
  page,
  sandbox
}) => {
  await signIn(page)
  const shop = await shopOf(page, sandbox)
  await menu(page, '收银').click()
  await expect(button(page, '春熙店仓')).toBeVisible()
  await scanned(page, shop, 'S1022', 1)
  await button(page, '结算').click()

  await page.getByRole('button', { name: '抖音验券' }).click()
  const code = page.getByPlaceholder('输入券码或扫码')
  await expect(code).toBeFocused()
  await code.fill('123')
  await code.press('Enter')
  await expect(page.getByText('券码不存在')).toBeVisible()
  await code.fill('100200300401')
  await code.press('Enter')
  await page.locator('.van-popup .van-stepper__plus').click()
  await popupButton(page, '关闭').click()
  await expect(page.getByText('已选2张,共优惠20.2元')).toBeVisible()

  await page.getByRole('button', { name: '扫码支付' }).click()
  await button(page, '收银').last().click()
  await expect(page.getByText('请扫码收款')).toBeVisible()
  await scan(page, '130000000000000003')
  await button(page, '确定').click()
  await popupButton(page, '关闭').click()

  await page.getByRole('button', { name: '抖音验券' }).click()
  await expect(page.getByText('已核销 2 张')).toBeVisible()
  await page.locator('.van-popup .van-stepper__minus').click()
  await button(page, '撤销').click()
  await expect(page.getByText('已核销 1 张')).toBeVisible()
  await popupButton(page, '关闭').first().click()
  await expect(page.getByText('已选1张,共优惠10.1元')).toBeVisible()
  await button(page, '收银').last().click()
  await expect(page.getByText('请扫码收款')).toBeVisible()
  await scan(page, '130000000000000005')
  await expect
    .poll(() => shop.documents.at(-1))
    .toMatchObject({ state: 2, payments: [{}, { accountId: 6, amount: 3990 }] })
  await expect(total(page)).toHaveText('0.00')
})
