import { expect, hideScanTable, menu, press, rest, scan, signIn, test } from './fixtures'

test('pieces are scanned, chosen, settled and paid in cash', async ({ page }) => {
  await signIn(page)
  await menu(page, '收银').click()
  const total = page.locator('footer', { hasText: '合计' }).first()
  await expect(page.getByText('春熙店仓')).toBeVisible()

  // Socks have one colour and size: they need no choice.
  await Promise.all(['S1025', 'S1025', 'nobody-knows'].map((code) => scan(page, code)))
  await expect(total).toContainText('合计 2')
  const scans = page.getByRole('dialog').filter({ hasText: '本次扫码跟踪表' })
  await expect(scans).toContainText('找不到nobody-knows的商品')
  // A slow answer would open it again.
  await scans.getByText('不再显示').click()
  await scans.getByRole('button', { name: '关闭' }).click()

  await scan(page, 'T1001')
  await page.getByRole('button', { name: 'XXL' }).click()
  await page.getByRole('button', { name: '选好了' }).click()
  await expect(total).toContainText('合计 3')

  await page.getByRole('button', { name: '结算' }).click()
  await page.getByRole('button', { name: '刷新价格' }).click()
  // The customer has held out the money already.
  await page.keyboard.type('2000', { delay: 40 })
  const pay = page.locator('footer').getByRole('button', { name: '收银', exact: true })
  await expect(pay).toBeVisible()
  await expect(page.getByText('2000', { exact: true })).toBeVisible()
  // What nearly fits has a scrollbar over the amounts, which only a shop's browser draws.
  const lines = page.locator('.lines')
  expect(await lines.evaluate(({ scrollHeight, clientHeight }) => scrollHeight - clientHeight)).toBe(0)
  await scan(page, 'S1025')
  await expect(page.getByText('请先取消收银')).toBeVisible()
  await expect(total).toContainText('合计 3')
  await pay.click()
  await page.getByRole('button', { name: '完成收银' }).click()
  await expect(page.getByText('收银记账成功！')).toBeVisible()
  await page.getByRole('button', { name: '返回收银' }).click()
  await expect(total).toContainText('合计 0')
})

test('the company’s own prices are offered though the sign-in went on without them', async ({ page }) => {
  await hideScanTable({ page })
  await page.route('**/queryPriceTypeList*', (route) => route.fulfill({ json: { statusCode: 0 } }))
  await signIn(page)
  await page.unrouteAll()
  await menu(page, '收银').click()
  await page.getByRole('button', { name: 'T1001' }).click()
  await press(page, 'M')
  await page.getByRole('button', { name: '更多价格' }).click()
  await expect(page.getByRole('button', { name: 'VIP价' })).toBeVisible()
})

test('crosses that are clicked one after another each take a row', async ({ page }) => {
  await hideScanTable({ page })
  await signIn(page)
  await menu(page, '收银').click()
  const total = page.locator('.sale > footer')
  for (const [index, code] of ['6900000050019', '6900000050026', '6900000050033'].entries()) {
    await scan(page, code)
    await expect(total).toContainText(`合计 ${index + 1}`)
  }
  const { x, y } = (await page.locator('.cart-list .cross').first().boundingBox())!
  for (let clicks = 0; clicks < 3; clicks++) {
    await page.mouse.click(x + 10, y + 20)
    await rest(page, 350)
  }
  await expect(total).toContainText('合计 0')
})

test.describe('on a PC with a touch screen', () => {
  test.use({ hasTouch: true })
  test('a mouse draws a row aside and closes popovers as a finger does, whose tap counts once; a double click on 删除 takes one row', async ({
    page
  }) => {
    await hideScanTable({ page })
    await signIn(page)
    await menu(page, '收银').click()
    const total = page.locator('.sale > footer')
    for (const [index, code] of ['6900000010013', '6900000010020', 'S1025'].entries()) {
      await scan(page, code)
      await expect(total).toContainText(`合计 ${index + 1}`)
    }
    const row = page.locator('.sale .van-swipe-cell').first()
    const { x, y, height } = (await row.boundingBox())!
    await page.mouse.move(x + 200, y + height / 2)
    await page.mouse.down()
    await page.mouse.move(x + 40, y + height / 2, { steps: 5 })
    await page.mouse.up()
    await row.locator('.remove').dblclick()
    await expect(total).toContainText('合计 2')
    await expect(page.getByRole('button', { name: '选好了' })).toBeHidden()

    await row.tap()
    const prices = page.locator('.van-popover')
    await page.getByRole('button', { name: '更多价格' }).click()
    await expect(prices).toBeVisible()
    await page.getByText('已选择商品').click()
    await expect(prices).toBeHidden()
    await page.getByRole('button', { name: '关闭' }).tap()
    await page.getByRole('button', { name: 'S1025' }).tap()
    await expect(total).toContainText('合计 3')
  })
})
