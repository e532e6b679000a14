import { expect, menu, signIn, test } from './fixtures'

test('a member is found by her card, and a new one signed up in the middle of a sale', async ({ page }) => {
  await signIn(page)
  await menu(page, '收银').click()
  const buyer = (name: string) => page.getByRole('button', { name, exact: true })
  const type = page.getByPlaceholder('姓名/手机/卡号')
  await buyer('散客').click()
  await expect(type).toBeFocused()
  // As the scanner gun of a PC does.
  await page.keyboard.type('8800101')
  await page.keyboard.press('Enter')
  await expect(page.getByText('余额: 156.00 元')).toBeVisible()

  await buyer('王思雨').click()
  await page.getByRole('button', { name: '添加会员' }).click()
  const name = page.getByPlaceholder('必填')
  const phone = page.getByPlaceholder('可用作会员卡号')
  await name.fill('周小满')
  await phone.fill('13911220001')
  await page.getByRole('button', { name: '保存' }).click()
  await expect(page.getByText('存在重复手机号客户，请先修改。')).toBeVisible()

  // Put aside, and taken up again once.
  await page.getByRole('button', { name: '返回' }).click()
  await page.getByRole('button', { name: '保存草稿' }).click()
  await page.getByRole('button', { name: '添加会员' }).click()
  await expect(name).toHaveValue('周小满')
  await phone.fill('13700001111')
  await page.getByRole('button', { name: '保存' }).click()
  await expect(buyer('周小满')).toBeVisible()
})
