import type { Page } from '@playwright/test'
import { expect, fillLogin, menu, OWNER, press, scan, shopOf, signIn, test } from './fixtures'

/** The backend has forgotten the login, which the till learns by its next request. */
async function loseLogin(page: Page, act: () => Promise<unknown>) {
  await page.request.post('/sandbox/endSession')
  await act()
  await press(page, '确定')
  await page.waitForURL(/#\/login/)
  await fillLogin(page, OWNER)
  // No question lies over the page.
  await press(page, '同意并登录')
  await page.waitForURL(/#\/home/)
  await menu(page, '商品').click()
}

test('what a lost login interrupts is there after the next one', async ({ page, sandbox }) => {
  await signIn(page)
  const code = (await shopOf(page, sandbox)).goods[0]!.skus[0]!.skuBarCode!
  await menu(page, '商品').click()
  await press(page, '采购入库')
  const add = page.getByRole('button', { name: '新增采购入库' })
  await add.click()
  await page.locator('label', { hasText: '选择仓库' }).locator('.el-select').click()
  await page.getByRole('option', { name: '春熙店-春熙店仓', exact: true }).click()
  await scan(page, code)
  const lines = page.locator('.editor .lh-table__row')
  await expect(lines).toHaveCount(1)
  await loseLogin(page, () => scan(page, code))
  await press(page, '采购入库')
  await add.click()
  await expect(lines).toHaveCount(1)
  await press(page, '关闭')
  await press(page, '继续退出')

  await press(page, '商品列表')
  const edit = async () => {
    await page.locator('.goods-grid').getByText('纯棉圆领短袖').click()
    await press(page, '编辑')
  }
  const retailPrice = page.locator('.goods-edit').getByPlaceholder('0.00').last()
  await edit()
  await retailPrice.fill('55')
  await loseLogin(page, () => press(page, '保存'))
  await edit()
  await expect(page.getByText('已恢复上次未保存的修改')).toBeVisible()
  await expect(retailPrice).toHaveValue('55.00')
})
