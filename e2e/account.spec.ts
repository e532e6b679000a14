import type { Page } from '@playwright/test'
import { CASHIER, expect, menu, signIn, signInByForm, test } from './fixtures'

const DOT = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8DwHwAFBQIAX8jx0gAAAABJRU5ErkJggg==',
  'base64'
)
const card = (page: Page, name: string) => page.getByRole('region', { name })
const edit = (page: Page, name: string) => card(page, name).getByRole('button', { name: '编辑' }).click()
const save = (page: Page) => page.getByRole('button', { name: '保存' }).last().click()

test('the owner changes her account, the company and its logo, and hands over', async ({ page }) => {
  await signIn(page)
  await menu(page, '账号信息').click()

  await edit(page, '账号信息')
  await page.getByPlaceholder('请输入数字或字母').fill(CASHIER)
  await save(page)
  await expect(page.getByText('账号名重复，请修改')).toBeVisible()
  await page.getByPlaceholder('请输入数字或字母').fill('qinghe')
  await save(page)
  await expect(page.getByPlaceholder('请输入数字或字母')).toBeHidden()

  await edit(page, '公司信息')
  await page.getByPlaceholder('请输入公司名称').fill('青禾鞋服')
  await page.getByPlaceholder('请选择行业属性').click()
  await page.getByRole('button', { name: '批发', exact: true }).click()
  await save(page)
  await expect(page.getByPlaceholder('请选择行业属性')).toHaveValue('服装鞋帽(批发)')

  await page.getByRole('button', { name: '更换Logo' }).click()
  const file = page.locator('input[type=file]')
  await file.setInputFiles({ name: 'a.png', mimeType: 'image/png', buffer: Buffer.alloc(8 * 1024 * 1024 + 1) })
  await expect(page.getByText('不能上传超过8M的图片！')).toBeVisible()
  await file.setInputFiles({ name: 'a.png', mimeType: 'image/png', buffer: DOT })
  await expect(page.getByText('图片上传成功！')).toBeVisible()
  await page.getByRole('button', { name: '选择图片' }).first().click()

  const logo = menu(page, '账号信息').locator('img')
  await expect(logo).toHaveAttribute('src', /\/store\//)
  await page.reload()
  await expect(logo).toHaveAttribute('src', /\/store\//)
  await expect(card(page, '公司信息')).toContainText('青禾鞋服')
  await expect(card(page, '公司信息')).toContainText('服装鞋帽(批发)')
  await expect(card(page, '账号信息')).toContainText('qinghe')

  await page.getByRole('button', { name: '交接班并退出登录' }).click()
  await page.getByRole('button', { name: '确认交接' }).click()
  await page.waitForURL(/#\/login/)
  await signInByForm(page, CASHIER)
  await menu(page, '账号信息').click()
  await expect(card(page, '公司信息')).toContainText('青禾鞋服')
  await expect(card(page, '账号信息')).not.toContainText('qinghe')
  await expect(page.getByRole('button', { name: '编辑' })).toHaveCount(0)
})
