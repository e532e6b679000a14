import { expect, menu, open, PASSWORD, test } from './fixtures'

test('a new company registers, its owner is signed in, and comes back', async ({ page }) => {
  // Whoever goes back from the home page leaves the till.
  await page.goto('about:blank')
  await open(page)
  const account = page.getByPlaceholder('账号/手机号')
  const phone = page.getByPlaceholder('注册手机号')

  // A phone that is known already belongs to the login form, and a step back closes the registration alone.
  await page.getByText('免费注册').click()
  await phone.fill('13800000002')
  await page.getByText('发送验证码').click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(account).toHaveValue('13800000002')
  await page.getByText('免费注册').click()
  await expect(phone).toBeVisible()
  await page.goBack()
  await expect(account).toHaveValue('')

  await page.getByText('免费注册').click()
  await phone.fill('13712345678')
  await page.getByText('发送验证码').click()
  await expect(page.getByText('请完成验证后接收短信')).toBeVisible()
  const slider = (await page.getByRole('slider').boundingBox())!
  await page.mouse.move(slider.x + 20, slider.y + 20)
  await page.mouse.down()
  await page.mouse.move(slider.x + 400, slider.y + 20, { steps: 5 })
  await page.mouse.up()
  await expect(page.getByText('秒后重新获取')).toBeVisible()
  await page.getByPlaceholder('短信验证码').fill('246810')
  await page.locator('.van-checkbox').click()
  await page.getByText('立即注册').click()

  await page.getByPlaceholder('请输入密码').fill(`${PASSWORD}!`)
  await page.getByRole('button', { name: '母婴童装' }).click()
  await page.getByText('完成注册').click()
  await page.waitForURL(/#\/home/)
  const settings = await page.evaluate(async () => {
    const reply = await fetch('/is/admin/system/companyConfig/getCompanyConfigJson.ac', { method: 'POST' })
    const { object } = (await reply.json()) as { object: { companyConfigList: { configKey: string }[] } }
    return object.companyConfigList
  })
  expect(settings).toContainEqual({ configKey: 'returnGoodValidDay', configValue: '15' })
  expect(settings).toContainEqual({ configKey: 'retailInterface', configValue: '1' })
  // The login page has left the history with the registration.
  await page.reload()
  await page.waitForURL(/#\/home/)
  await page.goBack()
  await expect(page).toHaveURL('about:blank')
  await page.goForward()
  await menu(page, '账号信息').click()
  await expect(page.getByText('母婴童装(零售)')).toBeVisible()
})

test('the first start shows pictures, the second the launch ad, once a day', async ({ page }) => {
  const skip = page.getByRole('button', { name: '跳过' })
  await page.goto('/')
  const agree = page.getByRole('button', { name: '同意', exact: true })
  await agree.click()
  await expect(agree).toBeHidden()
  // A mouse turns the pictures as a finger does: what it drags isn't pressed.
  const turn = async (from: number, to: number) => {
    await page.mouse.move(from, 300)
    await page.mouse.down()
    await page.mouse.move(to, 300, { steps: 5 })
    await page.mouse.up()
  }
  await turn(900, 200)
  await expect(page.getByText('开启新零售')).toBeInViewport({ ratio: 1 })
  await turn(200, 900)
  await expect(page.getByText('岚禾进销存App')).toBeInViewport({ ratio: 1 })
  await expect.poll(() => page.evaluate(() => localStorage.getItem('splashScreen'))).toBe('true')
  await page.reload()
  await expect(skip).toBeVisible()
  // On a PC nothing but the countdown has to end.
  await expect(skip).toBeHidden()
  await page.reload()
  await page.getByPlaceholder('账号/手机号').click()
  await page.waitForLoadState('networkidle')
  await expect(skip).toBeHidden()
})
