import type { Page } from '@playwright/test'
import { expect, menu, signIn, test } from './fixtures'

const openSettings = async (page: Page, tab: string) => {
  await signIn(page)
  await menu(page, '设置').click()
  await page.getByRole('button', { name: tab }).click()
}
const rowOf = (page: Page, name: string) => page.getByRole('row').filter({ hasText: name })
const field = (page: Page, label: string) => page.getByRole('dialog').getByLabel(label)
const choose = async (page: Page, label: string, choice: string) => {
  await page.getByRole('dialog').locator('.van-field', { hasText: label }).locator('.el-select').click()
  await page.getByRole('option', { name: choice, exact: true }).click()
}
const press = (page: Page, name: string) => page.getByRole('dialog').getByRole('button', { name, exact: true }).click()

test('a supplier is added, found, changed and deleted, also when the list fails to come at first', async ({ page }) => {
  const LIST = '**/supplierListJSON.ac'
  await page.route(LIST, (route) => route.abort(), { times: 1 })
  await openSettings(page, '供应商管理')
  await page.getByText('获取列表数据失败，点击重试').click()
  await expect(rowOf(page, '广州南风制衣')).toBeVisible()

  await page.getByRole('button', { name: '新增供应商' }).click()
  await field(page, '供应商名称').fill('广州南风制衣')
  await press(page, '保存')
  await expect(page.getByText('供应商名称已存在')).toBeVisible()
  await field(page, '供应商名称').fill('成都锦织坊')
  await field(page, '手机号').fill('13912345678')
  await press(page, '保存')
  await expect(rowOf(page, '成都锦织坊')).toContainText('13912345678')

  await page.getByPlaceholder('名称/手机').fill('锦织')
  await expect(rowOf(page, '广州南风制衣')).toHaveCount(0)
  await rowOf(page, '成都锦织坊').getByRole('button', { name: '编辑' }).click()
  await field(page, '默认折扣').fill('88')
  await choose(page, '启用', '关闭')
  await press(page, '保存')
  await expect(rowOf(page, '成都锦织坊')).toContainText(/88.*关闭/)

  await page.reload()
  await rowOf(page, '成都锦织坊').getByRole('button', { name: '删除' }).click()
  await press(page, '确认删除')
  await expect(rowOf(page, '成都锦织坊')).toHaveCount(0)
  await rowOf(page, '广州南风制衣').getByRole('button', { name: '删除' }).click()
  await press(page, '确认删除')
  await expect(page.getByText('删除失败，不能删除已发生业务来往的供应商')).toBeVisible()
})

test('a warehouse is added, found, changed and deleted, also where the login was refused the list', async ({
  page
}) => {
  const LISTS = '**/allStorehouseJSON.ac*'
  await page.route(LISTS, (route) => route.fulfill({ json: { statusCode: 0, content: '系统繁忙' } }))
  await signIn(page)
  await page.unroute(LISTS)
  await menu(page, '设置').click()
  await page.getByRole('button', { name: '仓库管理' }).click()
  await expect(rowOf(page, '总仓')).toBeVisible()

  await page.getByRole('button', { name: '新增仓库' }).click()
  await field(page, '仓库名称').fill('换季仓')
  await press(page, '保存')
  await expect(page.getByText('请选择负责人')).toBeVisible()
  await choose(page, '仓库负责人', '周婷')
  await choose(page, '所属门店', '万象店')
  await press(page, '保存')
  await expect(rowOf(page, '换季仓')).toContainText(/周婷.*万象店.*100.*开启/)

  await page.getByPlaceholder('输入仓库名称').fill('换季')
  await expect(rowOf(page, '总仓')).toHaveCount(0)
  await rowOf(page, '换季仓').getByRole('button', { name: '编辑' }).click()
  await field(page, '备注').fill('三楼')
  await choose(page, '仓库负责人', '王磊')
  await press(page, '保存')
  await expect(rowOf(page, '换季仓')).toContainText(/王磊.*万象店.*三楼/)

  await page.reload()
  await rowOf(page, '换季仓').getByRole('button', { name: '删除' }).click()
  await press(page, '确认')
  await expect(rowOf(page, '换季仓')).toHaveCount(0)
})

test('a name whose save got no answer can be saved again, and stands in its list', async ({ page }) => {
  const lose = (path: string) => page.request.post('/sandbox/desk/trouble', { data: { path, lost: 'after' } })
  const saveTwice = async (name: string) => {
    await press(page, name)
    await expect(page.getByText('网络错误，请检查网络后重试')).toBeVisible()
    await press(page, name)
  }
  await openSettings(page, '供应商管理')
  await page.getByRole('button', { name: '新增供应商' }).click()
  await field(page, '供应商名称').fill('成都锦织坊')
  await lose('supplierBaseInfoAdd')
  await saveTwice('保存')
  await expect(page.getByText('供应商名称已存在')).toBeVisible()
  await expect(rowOf(page, '成都锦织坊')).toBeVisible()
  await press(page, '取消')

  await menu(page, '会员').click()
  await page.getByRole('button', { name: '会员等级' }).click()
  await page.getByRole('listitem').filter({ hasText: '金卡会员' }).getByRole('button', { name: '编辑' }).click()
  await field(page, '等级名称').fill('黄金会员')
  await lose('clientLevelSaveOrUpdate')
  await saveTwice('保存')
  await expect(page.getByText('编辑成功')).toBeVisible()

  await menu(page, '商品').click()
  await page.getByText('编辑分类').click()
  await rowOf(page, '鞋靴').getByRole('button').first().click()
  await page.getByPlaceholder('请输入分类名').fill('鞋履')
  await lose('categorySaveOrUpdate')
  await saveTwice('确定')
  await expect(page.getByText('编辑分类成功')).toBeVisible()
})

test('the cashier settings are changed over the register, and not lost unasked', async ({ page }) => {
  await signIn(page)
  // The account that they begin with is gone since.
  const configValue = JSON.stringify({ defaultAccountId: 999 })
  const data = { configKey: 'retailCashierConfig', configValue, device: 2 }
  await page.request.post('/is/admin/pubuser/saveOrUpdateUserConfigNew.ac', { data })
  await page.reload()
  await menu(page, '收银').click()
  const codeless = page.locator('.goods-panel').getByRole('button', { name: '无码商品' })
  await expect(codeless).toBeVisible()
  const openPopup = async () => {
    await page.getByRole('button', { name: '快捷菜单' }).click()
    await page.getByRole('button', { name: '收银设置' }).click()
  }
  await openPopup()
  await press(page, '取消')
  await expect(page.getByRole('dialog')).toBeHidden()
  await openPopup()
  await page.getByRole('switch').nth(1).click()
  await press(page, '取消')
  await expect(page.getByText('收银设置未保存，是否退出？')).toBeVisible()
  await page.getByRole('dialog').filter({ hasText: '未保存' }).getByRole('button', { name: '取消' }).click()
  await press(page, '保存')
  await expect(codeless).toBeHidden()
})
