import type { Page } from '@playwright/test'
import { expect, menu, press, scan, shopOf, signIn, test, topButton } from './fixtures'

/** Each stays where it was while others are taken. */
const choose = async (page: Page, group: string, names: string[]) => {
  const list = page.getByRole('group', { name: group, exact: true })
  const places = new Set<number | undefined>()
  for (const name of names) {
    await list.getByRole('button', { name, exact: true }).click()
    places.add((await list.boundingBox())?.y)
  }
  expect(places.size).toBe(1)
}

test('goods are made from a scanned bar code, found again, and lose a colour that has been in stock', async ({
  page
}) => {
  await signIn(page)
  await menu(page, '商品').click()
  // Pressed before the form is there.
  await page.route('**/GoodsEdit-*.js', async (route) => {
    await page.waitForTimeout(1000)
    await route.continue()
  })
  await page.getByRole('button', { name: '添加商品' }).click()
  await page.getByRole('button', { name: '从岚禾海量数据导入' }).click()
  await expect(page.getByPlaceholder('请输入商品条码')).toBeVisible()
  await page.request.post('/sandbox/desk/trouble', { data: { path: 'getBarcodeInfo', refusal: 'deleted' } })
  await scan(page, '6920000000021')
  await expect(page.getByText('找不到单据信息')).toBeVisible()
  await expect(page.getByText('未查询到条码为6920000000021的商品信息')).toBeVisible()
  await scan(page, '6920000000014')
  await press(page, '导入此商品')
  await expect(page.getByPlaceholder('请输入名称')).toHaveValue('法兰绒格子衬衫')

  await press(page, '设置商品颜色')
  await choose(page, '颜色', ['均色', '白色', '黑色'])
  await press(page, '确定')
  await press(page, '设置商品尺码')
  await choose(page, '尺码', ['均码', 'S', 'M', 'L'])
  await press(page, '确定')
  await page.getByRole('button', { name: '初始库存' }).click()
  await press(page, '批量设置')
  await press(page, '确定')
  await expect(page.getByText('请输入库存数', { exact: true })).toBeVisible()
  await page.getByPlaceholder('请输入库存数', { exact: true }).fill('5')
  await press(page, '确定')
  await expect(page.getByText('批量设置库存')).toBeHidden()
  await press(page, '确定')
  await expect(page.getByRole('button', { name: '初始库存' })).toContainText('30')
  await press(page, '保存')
  await expect(page.getByPlaceholder('请输入名称')).toBeHidden()

  await page.getByPlaceholder('货号/条码/名称').fill('6920000000014')
  await page.getByText('法兰绒格子衬衫').click()
  await press(page, '编辑')
  await press(page, '设置商品颜色')
  await choose(page, '已选', ['白色'])
  await expect(page.getByRole('group', { name: '已停用' })).toContainText('白色')
  await press(page, '确定')

  // Nobody leaves with it unsaved by mistake.
  await menu(page, '首页').click()
  await press(page, '返回保存')
  await press(page, '保存')
  await expect(page.locator('.goods-edit')).toBeHidden()
  await page.getByText('法兰绒格子衬衫').click()
  await press(page, '编辑')
  await expect(page.locator('.goods-edit .shades')).not.toContainText('白色')
  await expect(page.locator('.goods-edit .shades')).toContainText('黑色')
})

test('brands and categories that the sign-in was refused come where they are needed', async ({ page }) => {
  const refused = ['getAllBlandJSON', 'categoryListJSON'].map((path) => `**/${path}.ac*`)
  for (const path of refused) await page.route(path, (route) => route.fulfill({ json: { statusCode: 0 } }))
  await signIn(page)
  await menu(page, '商品').click()
  await expect(page.getByText('纯棉圆领短袖')).toBeVisible()
  await page.unrouteAll()
  await press(page, '编辑分类')
  await expect(page.getByRole('row', { name: '鞋靴' })).toBeVisible()
  await press(page, '返回')
  await page.getByRole('button', { name: '添加商品' }).click()
  await page.getByText('选择品牌').click()
  await press(page, '木棉')
})

test('a colour that another till has added shows once its name is taken', async ({ page, sandbox }) => {
  await signIn(page)
  const { colors } = await shopOf(page, sandbox)
  await menu(page, '商品').click()
  await page.getByRole('button', { name: '添加商品' }).click()
  await press(page, '设置商品颜色')
  await page.getByRole('button', { name: '添加颜色' }).click()
  colors.push({ ...colors[0]!, id: 990, name: '星空蓝' })
  await page.getByPlaceholder('颜色名称').fill('星空蓝')
  await press(page, '保存')
  await expect(page.getByText('颜色已存在')).toBeVisible()
  await press(page, '取消')
  await choose(page, '颜色', ['星空蓝'])
})

test('a code that nobody knows becomes goods at the register, and is sold', async ({ page }) => {
  await signIn(page)
  await menu(page, '收银').click()
  await expect(page.getByText('纯棉圆领短袖').first()).toBeVisible()
  await scan(page, '4006381333931')
  await press(page, '添加商品')
  await press(page, '立即新增')
  await page.getByPlaceholder('请输入名称').fill('手工围巾')
  await page.getByPlaceholder('0.00').last().fill('59')
  await press(page, '保存')
  await expect(page.locator('.cart')).toContainText('手工围巾')
  await expect(page.locator('.cart')).toContainText('59')
})

test('who looks for goods whose save got no answer finds them in the list', async ({ page }) => {
  await signIn(page)
  await menu(page, '商品').click()
  await expect(page.getByText('纯棉圆领短袖')).toBeVisible()
  await page.getByRole('button', { name: '添加商品' }).click()
  await page.getByPlaceholder('请输入名称').fill('手工围巾')
  await page.request.post('/sandbox/desk/trouble', { data: { path: 'goodsSkuInsert', lost: 'after' } })
  await press(page, '保存')
  await press(page, '确定')
  await press(page, '返回')
  await press(page, '继续退出')
  await expect(page.getByText('手工围巾')).toBeVisible()
})

test('a brand that another till has added shows once its name is taken', async ({ page, sandbox }) => {
  await signIn(page)
  const { brands } = await shopOf(page, sandbox)
  await menu(page, '商品').click()
  await page.getByRole('button', { name: '添加商品' }).click()
  await page.getByText('选择品牌').click()
  await page.getByRole('button', { name: '新增' }).click()
  brands.push({ ...brands[0]!, id: 990, name: '木绵' })
  await page.getByPlaceholder('请输入名称').last().fill('木绵')
  await press(page, '确认')
  await expect(page.getByText('名字已存在')).toBeVisible()
  await press(page, '确定')
  await press(page, '取消')
  await press(page, '木绵')
})

test('goods that two windows make at once get codes of their own; a pasted one is found at the till', async ({
  page,
  sandbox
}) => {
  await signIn(page)
  await menu(page, '收银').click()
  await scan(page, '4006381333931')
  await press(page, '添加商品')
  await press(page, '立即新增')
  await page.getByPlaceholder('请输入名称').fill('手工围巾')
  const colors = ['白色', '黑色', '灰色', '藏青', '雾蓝', '卡其', '军绿', '酒红']
  await choose(page, '颜色', colors)
  await choose(page, '颜色', colors)
  await page.getByRole('button', { name: '单品条码' }).click()
  await expect(page.getByPlaceholder('单品条码，扫码识别到单品')).toHaveValue(/^20\d{11}$/)

  const other = await page.context().newPage()
  await signIn(other)
  await menu(other, '商品').click()
  for (const [name, code] of [['棉线手套'], ['羊毛帽子', ' 4006381333948 ']]) {
    await other.getByRole('button', { name: '添加商品' }).click()
    await other.getByPlaceholder('请输入名称').fill(name!)
    const field = other.getByPlaceholder('可设置自动生成').last()
    await expect(field).toHaveValue(/^20\d{11}$/)
    if (code) await field.fill(code)
    await press(other, '保存')
    await expect(other.getByPlaceholder('请输入名称')).toBeHidden()
  }

  await press(page, '保存')
  await expect(page.locator('.cart')).toContainText('手工围巾')
  const { goods } = await shopOf(page, sandbox)
  const made = goods.flatMap(({ barCode, skus }) => [barCode, ...skus.map(({ skuBarCode }) => skuBarCode)])
  const codes = made.filter((code) => code?.startsWith('20'))
  expect(new Set(codes).size).toBe(codes.length)
  await scan(page, '4006381333948')
  await expect(page.locator('.cart')).toContainText('羊毛帽子')
})

test('goods that are edited before their pictures have come keep them, and get three more at once', async ({
  page
}) => {
  await signIn(page)
  await page.route('**/goodsMedias.ac*', async (route) => {
    await new Promise((done) => setTimeout(done, 1000))
    await route.continue()
  })
  await menu(page, '商品').click()
  await page.getByText('纯棉圆领短袖').first().click()
  await press(page, '编辑')
  await expect(page.locator('.goods-edit .pictures img')).toHaveCount(3)
  await page.getByText('添加图片').click()
  const buffer = await page.screenshot()
  const files = ['一', '二', '三'].map((name) => ({ name: `${name}.png`, mimeType: 'image/png', buffer }))
  await page.locator('.goods-images input[type=file]').setInputFiles(files)
  await press(page, '确定 6 / 9')
  await press(page, '保存')
  await expect(page.getByText('保存成功')).toBeVisible()
  await page.getByText('纯棉圆领短袖').first().click()
  await expect(page.getByRole('button', { name: '查看图片' }).filter({ visible: true, hasText: '主图' })).toBeVisible()
  await expect(page.locator('.goods-detail .pictures img')).toHaveCount(6)
})

test('a picture that fails when there is room for no other stops one save, and not the next', async ({ page }) => {
  await signIn(page)
  await menu(page, '商品').click()
  await page.getByText('纯棉圆领短袖').first().click()
  await press(page, '编辑')
  await page.getByText('添加图片').click()
  const files = Array.from({ length: 6 }, (_, index) => ({
    name: `${index}.png`,
    mimeType: 'image/png',
    buffer: Buffer.from('picture')
  }))
  const input = page.locator('.goods-images input[type=file]')
  await input.setInputFiles(files.slice(1))
  await expect(topButton(page, '确定 8 / 9')).toBeVisible()
  let fail = () => {}
  await page.route('**/store/', (route) => void (fail = () => void route.fulfill({ status: 500 })))
  const uploading = page.waitForRequest('**/store/')
  await input.setInputFiles(files.slice(0, 1))
  await uploading
  await page.locator('.goods-images [aria-pressed=false]').first().click()
  await press(page, '确定 9 / 9')
  await press(page, '保存')
  fail()
  await expect(page.getByText('有图片没有上传成功')).toBeVisible()
  await press(page, '确定')
  await press(page, '保存')
  await expect(page.getByText('保存成功')).toBeVisible()
})
