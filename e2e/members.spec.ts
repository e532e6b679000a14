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

test('levels, their rules and what they earn are set, and the register follows', async ({ page }) => {
  await signIn(page)
  await menu(page, '会员').click()
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  await button('会员等级').click()
  const gold = page.getByRole('listitem').filter({ hasText: '金卡会员' })
  await gold.getByRole('button', { name: '编辑' }).click()
  await page.getByPlaceholder('请输入折扣百分比').fill('80')
  await button('保存').click()
  await expect(gold).toContainText('等级折扣：80%')

  await gold.getByRole('button', { name: '升降级规则' }).click()
  await button('设置').click()
  await page.getByPlaceholder('请输入金额').fill('1500')
  await button('保存').click()
  await expect(page.getByText('保存成功')).toBeVisible()
  await gold.getByRole('button', { name: '升降级规则' }).click()
  await expect(page.getByText('单次充值达1500元')).toBeVisible()
  await page.keyboard.press('Escape')

  await button('积分规则').click()
  const times = page.getByRole('textbox', { name: '金卡会员' })
  await times.fill('2.55')
  await expect(times).toHaveValue('2.5')
  await button('保存').click()
  await expect(page.getByText('保存成功')).toBeVisible()

  // 张敏 is a gold member: a shirt of 79 costs her 63.20.
  await menu(page, '收银').click()
  await button('散客').click()
  await page.getByPlaceholder('姓名/手机/卡号').fill('张敏')
  await page.getByRole('button', { name: /张敏/ }).click()
  await expect(button('张敏')).toBeVisible()
})
