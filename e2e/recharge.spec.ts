import { expect, hideScanTable, menu, press, scan, shopOf, signIn, test } from './fixtures'

const TEE = '6900000010013'

test.beforeEach(hideScanTable)

test('a balance that is too short is recharged in the middle of the sale, which then goes on by itself', async ({
  page,
  sandbox
}) => {
  await signIn(page)
  const shop = await shopOf(page, sandbox)
  // Any balance may pay any sale, and needs no password.
  Object.assign(shop.settings, { clientBalanceUseRestrict: '0', clientBalancePayVerify: '0' })
  const member = shop.members.find(({ clientName }) => clientName === '张敏')!
  const balance = () => member.principal + member.gift

  await page.reload()
  await menu(page, '收银').click()
  await expect(page.getByText('库存：').first()).toBeVisible()
  await press(page, '散客')
  await page.getByText('张敏').first().click()
  await expect(page.getByText('余额: ')).toBeVisible()
  for (const sold of [1, 2, 3, 4, 5]) {
    await scan(page, TEE)
    await expect(page.getByText(`×${sold}`, { exact: true })).toBeVisible()
  }
  await press(page, '结算')
  await page.getByText('余额支付', { exact: true }).click()
  await expect(page.getByText('已选1张优惠券')).toBeVisible()
  const before = balance()
  await page.locator('.pay').click()

  await expect(page.getByText('会员充值')).toBeVisible()
  await page.getByRole('dialog').getByText('请选择', { exact: true }).click()
  await page.getByText('充500送60').click()
  await press(page, '充值')
  await press(page, '完成收银')
  await expect(page.getByText('充值成功')).toBeVisible()
  expect(balance()).toBe(before + 56_000)
  await press(page, '返回')
  // The recharge's own confirmation is still on its way out.
  await page.getByRole('dialog').filter({ hasText: '余额支付' }).getByRole('button', { name: '完成收银' }).click()
  await expect(page.getByText('收银记账成功！')).toBeVisible()
  const [sale] = shop.documents
    .flatMap((one) => (one.kind === 'sale' && one.memberId === member.id ? one : []))
    .slice(-1)
  expect(sale!.due).toBeGreaterThan(before)
  expect(balance()).toBe(before + 56_000 - sale!.due + sale!.earned!.cashback)
})
