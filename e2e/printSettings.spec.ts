import type { Page } from '@playwright/test'
import { expect, shopOf, signIn, test } from './fixtures'

const row = (page: Page, name: string) => page.getByRole('group', { name, exact: true })
async function choose(page: Page, name: string, option: string) {
  await row(page, name).locator('.el-select').click()
  await page.getByRole('option', { name: option, exact: true }).click()
}
const save = (page: Page) => page.getByRole('button', { name: '保存', exact: true }).click()

test('columns, texts and codes are set, and the next ticket looks so', async ({ page, sandbox }) => {
  await signIn(page, undefined, 'tablet')
  await page.request.post('/sandbox/desk/trouble', {
    data: { path: 'getOnePrintTemplateMobile', refusal: 'broken' }
  })
  await page.evaluate(() => (location.hash = '#/setting/printSetting'))
  await page.getByText('请求失败，点击重新加载').click()

  await choose(page, '打印尺寸', '58mm')
  await choose(page, '打印方式', '按商品汇总明细')
  // Without it, a ticket's sums wouldn't add up.
  await expect(page.getByRole('checkbox', { name: '优惠' })).toBeChecked()
  await page.getByRole('checkbox', { name: '仓库' }).click()
  await page.getByRole('checkbox', { name: '原价合计' }).click()
  await row(page, '单据名称').getByRole('textbox').fill('春熙店小票')
  await row(page, '页眉').getByRole('textbox').fill('电话 028-85550101')
  await row(page, '页脚').getByRole('textbox').fill('七天内可换')
  await row(page, '商品相册二维码').getByRole('switch').click()
  await save(page)
  await expect(page.getByText('保存成功')).toBeVisible()

  const desk = await page.context().newPage()
  await desk.goto('/sandbox/')
  await page.bringToFront()
  const { documents } = await shopOf(page, sandbox)
  const orderSn = documents.filter(({ sn }) => sn.startsWith('PF')).at(-1)!.sn
  await page.evaluate((job) => window.handleOpenPrintDeviceDialog!(job), { orderSn, printType: 3 })
  await page.getByRole('button', { name: 'LH-L40-BLE', exact: true }).click()
  const ticket = desk.getByAltText(orderSn)
  await expect(ticket).toBeVisible()
  const text = (await ticket.getAttribute('alt'))!
  expect(text).toMatch(/^春熙店小票\n *电话 028-85550101\n/)
  expect(text).toMatch(/七天内可换$/)
  expect(text).toContain('原价合计')
  expect(text).not.toContain('仓库')
  expect(text).toMatch(/\[http.+\/tms\/static\/view#\/offlineOrderDetail\]/)
  expect(text).toMatch(/\[http.+\/bms\/is\/jump\.ac\?cid=\d+&p=1001\]\n *扫码看商品/)
})

test('the basic label says what is wrong with it, and is found again as it was saved', async ({ page }) => {
  await signIn(page)
  await page.goto('/#/setting/printSetting?isFromGoodsList=true')
  const card = page.getByRole('button', { name: '基础模板' })
  await card.click()
  await choose(page, '标签尺寸（宽*高）', '自定义')
  await row(page, '标签宽度(mm)').getByRole('textbox').fill('111')
  await row(page, '标签高度(mm)').getByRole('textbox').fill('25')
  await save(page)
  await expect(page.getByText('标签宽度需要大于等于5小于等于110的整数')).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  await row(page, '标签宽度(mm)').getByRole('textbox').fill('50')
  const copies = row(page, '默认打印份数').getByRole('textbox')
  await copies.fill('101')
  await expect(copies).toHaveValue('')
  await copies.fill('2')
  await page.getByRole('checkbox', { name: '品牌' }).click()
  await save(page)
  await expect(page.getByText('打印数据保存成功')).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.getByRole('checkbox', { name: '品牌' })).toBeChecked()
  await expect(copies).toHaveValue('2')
  await page.getByRole('button', { name: '返回' }).click()
  await expect(card).toContainText('50mm×25mm')
})
