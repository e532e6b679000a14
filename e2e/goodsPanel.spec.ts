import { expect, menu, press, signIn, test } from './fixtures'

test('goods are found by category, promotion and name, and go into the cart with a tap', async ({ page }) => {
  await signIn(page)
  await menu(page, '收银').click()
  const goods = (name: string) => page.locator('.goods-panel').getByRole('button', { name })
  await expect(goods('纯棉圆领短袖')).toBeVisible()
  await expect(goods('无码商品')).toBeVisible()

  await page.getByRole('button', { name: '鞋靴', exact: true }).click()
  await expect(goods('纯棉圆领短袖')).toBeHidden()
  await expect(goods('复古小白鞋')).toBeVisible()
  await page.getByRole('button', { name: '全部', exact: true }).click()

  // A promotion shows its own goods, and none without a code. Until they are there, no tile takes another's place.
  const column = async () => (await goods('纯棉圆领短袖').boundingBox())?.x
  const before = await column()
  let answer = () => {}
  const asked = new Promise<void>((resolve) => (answer = resolve))
  await page.route('**/promotionGoods/queryList.ac', async (route) => {
    await asked
    await route.continue()
  })
  await page.getByRole('button', { name: '当前活动' }).click()
  await page.getByRole('button', { name: '棉袜买二送一' }).click()
  await expect(page.getByRole('button', { name: '清除活动' })).toBeVisible()
  expect(await column()).toBe(before)
  answer()
  await expect(goods('中筒棉袜三双装')).toBeVisible()
  await expect(goods('无码商品')).toBeHidden()
  await expect(goods('纯棉圆领短袖')).toBeHidden()
  await page.getByRole('button', { name: '清除活动' }).click()
  await expect(goods('无码商品')).toBeVisible()

  await page.getByPlaceholder('货号/条码/名称').fill('棉袜')
  await expect(goods('纯棉圆领短袖')).toBeHidden()
  await goods('中筒棉袜三双装').click()
  await expect(page.locator('.cart-list')).toContainText('均色/均码')
  await expect(page.locator('.goods-panel .badge', { hasText: /^1$/ })).toBeVisible()

  await page.getByPlaceholder('货号/条码/名称').fill('T1001')
  await goods('纯棉圆领短袖').click()
  await expect(page.getByRole('dialog')).toContainText('纯棉圆领短袖')
})

test('goods and colours stay under the finger between two customers, and while pieces are taken', async ({ page }) => {
  await signIn(page)
  await menu(page, '收银').click()
  const heightOf = async (name: string) => (await page.getByRole('button', { name }).last().boundingBox())?.y
  await expect(page.getByRole('button', { name: '当前活动' })).toBeVisible()
  const goods = await heightOf('纯棉圆领短袖')
  await press(page, '不选会员')
  await expect(page.getByRole('button', { name: '当前活动' })).toBeHidden()
  expect(await heightOf('纯棉圆领短袖')).toBe(goods)

  await page.getByRole('button', { name: '纯棉圆领短袖' }).click()
  const color = await heightOf('雾蓝')
  await press(page, '确认选择')
  await expect(page.getByText('已选择商品')).toBeVisible()
  expect(await heightOf('雾蓝')).toBe(color)
})
