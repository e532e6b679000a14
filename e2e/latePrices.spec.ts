import { expect, menu, press, signIn, test } from './fixtures'

test('who is quicker than the prices sells all the same: they follow, and without them 结算 asks', async ({ page }) => {
  await signIn(page)
  await menu(page, '收银').click()
  await expect(page.getByText('春熙店仓')).toBeVisible()
  const total = page.locator('.sale > footer')

  let arrive = () => {}
  let answers = new Promise<void>((resolve) => (arrive = resolve))
  let areRefused = false
  await page.route('**/getClientWithPrices*', async (route) => {
    await answers
    await (areRefused ? route.fulfill({ json: { statusCode: 0, content: '系统繁忙' } }) : route.continue())
  })
  const choose = async (size: string) => {
    await page.getByRole('button', { name: 'T1001' }).click()
    await press(page, size)
    await press(page, '选好了')
    await expect(page.getByRole('button', { name: '选好了' })).toBeHidden()
  }

  // XXL costs 10 more than the others.
  await choose('XXL')
  await expect(total).toContainText('合计 1')
  await expect(total).toContainText('79.00')
  arrive()
  await expect(total).toContainText('89.00')

  // A row has its price.
  answers = new Promise((resolve) => (arrive = resolve))
  await page.getByRole('button', { name: '白色 /XXL' }).click()
  await page.getByRole('dialog').getByRole('spinbutton').fill('2')
  await press(page, '选好了')
  await expect(total).toContainText('178.00')

  await choose('M')
  areRefused = true
  await press(page, '结算')
  arrive()
  await expect(page.getByText('的价格获取失败，将按零售价出售')).toBeVisible()
  await press(page, '取消')
  areRefused = false
  await press(page, '结算')
  await press(page, '直接出售')
  await expect(page.locator('footer').getByRole('button', { name: '收银', exact: true })).toBeVisible()
  await expect(total).toContainText('257.00')
})
