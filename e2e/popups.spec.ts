import { expect, menu, press, signIn, test } from './fixtures'

test('popups obey the keyboard, and no scan presses their buttons', async ({ page }) => {
  await signIn(page)
  await menu(page, '设置').click()
  await page.getByRole('button', { name: '供应商管理' }).click()
  await page.getByRole('button', { name: '新增供应商' }).click()
  const form = page.getByRole('dialog').filter({ hasText: '新增供应商' })
  const name = form.getByLabel('供应商名称')
  const save = form.getByRole('button', { name: '保存' })
  await save.focus()
  await page.keyboard.press('Tab')
  await expect(name).toBeFocused()
  await page.keyboard.press('Shift+Tab')
  await expect(save).toBeFocused()

  // After a choice the field lets go; the first Esc is for its open list.
  const choice = form.getByRole('combobox')
  await form.locator('.el-select').click()
  await page.keyboard.press('Escape')
  await expect(choice).toHaveAttribute('aria-expanded', 'false')
  await form.locator('.el-select').click()
  await page.getByRole('option', { name: '关闭' }).click()
  await expect(choice).not.toBeFocused()
  await page.keyboard.press('Escape')
  await expect(form).toBeHidden()

  await page.getByRole('button', { name: '删除' }).first().click()
  const question = page.getByRole('dialog').filter({ hasText: '是否确认删除供应商' })
  await expect(question).toBeVisible()
  await page.keyboard.press('Enter')
  await expect(question).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(question).toBeHidden()
})

test('a press counts for what it fell on, though that slides away under it', async ({ page }) => {
  await signIn(page)
  await menu(page, '商品').click()
  await page.getByRole('button', { name: '添加商品' }).click()
  await page.getByRole('button', { name: '设置商品颜色' }).click()
  const white = page.getByRole('group', { name: '颜色', exact: true }).getByRole('button', { name: '白色' })
  await white.hover()
  await page.mouse.down()
  await page
    .locator('.shade-picker')
    .evaluate((sheet) => (sheet.style.cssText += 'transform: translateY(90px); transition: none'))
  await page.mouse.up()
  await expect(white).toHaveAttribute('aria-pressed', 'true')
})

test('the desktop window’s buttons work whatever is open, and touch none of it', async ({ page }) => {
  await signIn(page, undefined, 'shell')
  const messages: string[] = []
  await page.exposeFunction('heard', (message: string) => messages.push(message))
  await page.evaluate(() => Object.assign(window.desktopShell!, { send: Reflect.get(window, 'heard') }))
  await menu(page, '收银').click()
  await page.getByText('纯棉圆领短袖').first().click()
  const black = page.getByRole('dialog').getByRole('button', { name: '黑色' })
  await black.click()
  const bar = page.locator('.title-bar')
  await bar.getByRole('button', { name: '最小化' }).click()
  await bar.getByRole('button', { name: '关闭' }).click()
  await page.getByRole('button', { name: '继续使用' }).click()
  await expect(black).toHaveAttribute('aria-pressed', 'true')
  await bar.getByRole('button', { name: '关闭' }).click()
  await page.getByRole('button', { name: '确定退出' }).click()
  await expect.poll(() => messages).toEqual(['window-min', 'window-close'])
})

test('what a scan has said is one line at the top, keeps no tap, and goes when the sale is settled', async ({
  page
}) => {
  await signIn(page)
  await menu(page, '收银').click()
  await expect(page.getByText('库存：').first()).toBeVisible()
  await page.request.post('/sandbox/desk/scan', { data: { code: '6900000010013' } })
  const said = page.locator('.van-toast', { hasText: '已添加商品' })
  await expect(said).toBeVisible()
  const [line, area] = [await said.boundingBox(), await page.locator('.layout > main').boundingBox()]
  expect([line!.y, line!.height]).toEqual([68, 44])
  expect(line!.x + line!.width / 2).toBeCloseTo(area!.x + area!.width / 2, 0)
  const lies = ({ x, y }: { x: number; y: number }) => Boolean(document.elementFromPoint(x, y)?.closest('.van-toast'))
  expect(await page.evaluate(lies, { x: line!.x + 20, y: line!.y + 20 })).toBe(false)
  await press(page, '结算')
  await expect(said).toBeHidden({ timeout: 500 })
})
