import { expect, hideScanTable, menu, rest, scan, signIn, test } from './fixtures'

test.beforeEach(hideScanTable)

test('a member is found by her card, and a new one signed up in the middle of a sale', async ({ page }) => {
  await signIn(page)
  await menu(page, '收银').click()
  const buyer = (name: string) => page.getByRole('button', { name, exact: true })
  const type = page.getByPlaceholder('姓名/手机/卡号')
  await buyer('散客').click()
  await expect(type).toBeFocused()
  // As the scanner gun of a PC does: into the field that has the focus.
  await scan(page, '7700000')
  await expect(page.getByText(/没有找到会员/)).toBeVisible()
  await scan(page, '8800101')
  await expect(page.getByText('余额: 156.00 元')).toBeVisible()

  await buyer('王思雨').click()
  await page.getByRole('button', { name: '添加会员' }).click()
  const name = page.getByPlaceholder('必填')
  const phone = page.getByPlaceholder('可用作会员卡号')
  await expect(name).toBeFocused()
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
  const birthday = page.getByPlaceholder('可发送祝福短信')
  await birthday.fill('900305')
  await birthday.press('Enter')
  await expect(birthday).toHaveValue('1990-03-05')
  const calendar = page.locator('.calendar')
  const pick = async (steps: string[]) => {
    await birthday.click()
    for (const step of steps) await calendar.getByText(step, { exact: true }).click()
  }
  // Whoever leaves before the day has chosen none.
  await pick(['1990 年', '1992', '二月'])
  await name.click()
  await expect(calendar).toBeHidden()
  await expect(birthday).toHaveValue('1990-03-05')
  await pick(['1990 年', '1992', '二月', '15'])
  await expect(calendar).toBeHidden()
  await expect(birthday).toHaveValue('1992-02-15')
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
  const dialog = page.getByRole('dialog')
  await dialog.getByRole('button', { name: '设置' }).click()
  await page.getByPlaceholder('请输入金额').fill('1500')
  await button('保存').click()
  await expect(page.getByText('保存成功').first()).toBeVisible()
  await gold.getByRole('button', { name: '升降级规则' }).click()
  await expect(page.getByText('单次充值达1500元')).toBeVisible()
  await page.keyboard.press('Escape')

  await button('积分规则').click()
  const times = page.getByRole('textbox', { name: '金卡会员' })
  await times.fill('2.55')
  await expect(times).toHaveValue('2.5')
  await button('保存').click()
  await expect(page.getByText('保存成功').first()).toBeVisible()

  // 张敏 is a gold member: what is in the cart gets her price once the cashier agrees.
  const codes = await page.request.get('/sandbox/desk/codes').then((reply) => reply.json())
  await menu(page, '收银').click()
  await scan(page, codes.find(({ goodsSn }: { goodsSn: string }) => goodsSn === 'T1001').skus[0].code)
  const cart = page.locator('.cart-list')
  await expect(cart).toContainText('纯棉圆领短袖')
  await button('散客').click()
  await page.getByPlaceholder('姓名/手机/卡号').fill('张敏')
  await page.getByRole('button', { name: /张敏/ }).click()
  await expect(page.getByText('是否刷新已选商品的价格、折扣等信息？')).toBeVisible()
  await button('确认').click()
  await expect(button('张敏')).toBeVisible()
  await expect(page.locator('.sale > footer strong')).toHaveText('63.20')
})

test('a category that is changed again before the list has come keeps both changes', async ({ page }) => {
  await signIn(page)
  await menu(page, '会员').click()
  await page.getByRole('button', { name: '筛选' }).click()
  await page.getByRole('button', { name: '编辑分类' }).click()
  const row = page.locator('.member-categories .lh-table__row').first()
  await page.request.post('/sandbox/desk/trouble', { data: { path: 'getAllClientItems', answersLate: 2000 } })
  for (const [field, text] of [
    ['分类名称', '老街坊'],
    ['分类描述', '住在附近']
  ] as const) {
    await row.getByRole('button', { name: '编辑' }).click()
    await page.getByLabel(field).fill(text)
    await page.getByRole('button', { name: '保存' }).click()
    await expect(page.getByLabel(field)).toBeHidden()
  }
  await page.reload()
  await page.getByRole('button', { name: '筛选' }).click()
  await page.getByRole('button', { name: '编辑分类' }).click()
  await expect(row).toContainText('老街坊住在附近')
})

test('a member is looked up, changed and recharged, and the sale that follows is theirs', async ({ page }) => {
  await signIn(page)
  await menu(page, '会员').click()
  const sheet = page.getByRole('dialog')
  const button = (name: string) => sheet.getByRole('button', { name, exact: true })
  await page.getByPlaceholder('姓名/手机号').fill('13911220004')
  await expect(page.getByText('会员数量： 1')).toBeVisible()
  await page.getByText('刘洋').click()
  await button('编辑').click()
  const phone = page.getByPlaceholder('可用作会员卡号')
  await phone.fill('13911220001')
  await button('保存').click()
  await expect(page.getByText('存在重复手机号客户，请先修改。')).toBeVisible()
  await phone.fill('13700002222')
  await button('保存').click()
  await expect(page.getByRole('heading', { name: '刘洋' })).toBeHidden()

  // The list has her new number.
  await page.getByPlaceholder('姓名/手机号').fill('13700002222')
  await page.getByText('刘洋').click()
  await button('充值').click()
  await page.getByText('本次充值金额').click()
  for (const key of '500') await page.keyboard.press(key, { delay: 80 })
  await expect(page.getByText('充500送60').first()).toBeVisible()
  await expect(page.getByText('赠送积分')).toBeVisible()
  // An amount that was only just typed is refused: what comes with it is still changing.
  await rest(page, 600)
  await button('充值').last().click()
  await page.getByRole('button', { name: '完成收银' }).click()
  await expect(page.getByText('充值成功')).toBeVisible()
  await expect(page.getByText('560.00').first()).toBeVisible()
  await page.keyboard.press('Escape')
  await button('开单').click()
  await expect(page.getByText('余额: 560.00 元')).toBeVisible()

  // On the way to the balance and back, the register keeps its sale.
  await page.getByText('余额: 560.00 元').click()
  await expect(page.getByText('会员充值', { exact: true }).first()).toBeVisible()
  await button('返回').click()
  await expect(page).toHaveURL(/#\/cash-register/)
})

test("a member's coupons that didn't come are there after a tap on the line that says so", async ({ page }) => {
  await signIn(page)
  await menu(page, '会员').click()
  await page.getByText('王思雨').click()
  await page.request.post('/sandbox/desk/trouble', { data: { path: 'eceivedCoupon', refusal: 'broken' } })
  await page.getByRole('button', { name: '查看', exact: true }).click()
  await page.getByText('获取列表数据失败，点击重试').click()
  await expect(page.locator('.coupon').first()).toBeVisible()
})

test('whoever joins with the code on her own phone is served at once', async ({ page }) => {
  await signIn(page)
  await menu(page, '收银').click()
  await page.getByRole('button', { name: '散客', exact: true }).click()
  await page.getByRole('button', { name: '邀请顾客扫码入会' }).click()
  await expect(page.getByAltText('会员注册码')).toBeVisible()
  await expect(page.getByText('暂无新用户注册~')).toBeVisible()
  await page.request.post('/sandbox/desk/join', { data: { clientName: '何小雨', cellphone: '13700003333' } })
  await page.getByRole('button', { name: '刷新' }).last().click()
  await page.getByRole('button', { name: '开单' }).last().click()
  await expect(page.getByRole('button', { name: '何小雨', exact: true })).toBeVisible()
  await expect(page.getByAltText('会员注册码')).toBeHidden()

  // Until the sale is paid she stands over the register: what is missing about her can be added.
  await page.getByRole('button', { name: '编辑资料' }).click()
  await expect(page.getByPlaceholder('必填')).toHaveValue('何小雨')
  await expect(page.getByPlaceholder('可用作会员卡号')).toHaveValue('13700003333')
})

test('a register that is open at the start asks who has joined, too', async ({ page }) => {
  const isAsked = () => page.waitForRequest(/queryRecentCreateUserByMemberCode/)
  await signIn(page)
  await Promise.all([isAsked(), menu(page, '收银').click()])
  await Promise.all([isAsked(), page.reload()])
})
