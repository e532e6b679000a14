import type { Locator, Page } from '@playwright/test'
import type { LabelLayout } from '../src/core/trade/labels/template'
import { expect, signIn, test } from './fixtures'

async function openLabels(page: Page) {
  await signIn(page)
  await page.goto('/#/setting/printSetting?isFromGoodsList=true')
  await expect(page.getByRole('button', { name: '鞋盒标签' })).toBeVisible()
}
const button = (page: Page, name: string) => page.getByRole('button', { name })
/** An element on the canvas, by what stands in it. */
const element = (page: Page, text: string) => page.locator('[data-no-touch-simulate] > *', { hasText: text })

/** From the middle of something by so many millimetres. */
async function drag(page: Page, what: Locator, right: number, down: number) {
  const millimetre = (await page.locator('[data-no-touch-simulate]').boundingBox())!.width / 40
  const { x, y, width, height } = (await what.boundingBox())!
  const [fromX, fromY] = [x + width / 2, y + height / 2]
  await page.mouse.move(fromX, fromY)
  await page.mouse.down()
  await page.mouse.move(fromX + right * millimetre * 0.5, fromY + down * millimetre * 0.5)
  await page.mouse.move(fromX + right * millimetre, fromY + down * millimetre)
  await page.mouse.up()
}

async function addText(page: Page, data: string, prefix: string) {
  await button(page, '系统数据/文本').click()
  await page.getByPlaceholder('请选择').click()
  await page.getByRole('checkbox', { name: data, exact: true }).click()
  await button(page, '确定').click()
  await page.getByPlaceholder('请输入前缀文本').fill(prefix)
}

test('a label is designed, turned, aligned, undone and saved, and is found again as it was', async ({ page }) => {
  await openLabels(page)
  await button(page, '新增模板').click()
  await page.getByPlaceholder('请输入模板名称').fill('吊牌')
  await button(page, '下一步').click()
  await expect(page.getByText('吊牌 - 40mm×30mm')).toBeVisible()

  const grip = page.locator('.grip.right')
  for (const [place, [data, prefix]] of [
    ['商品名称', ''],
    ['零售价', '￥'],
    ['员工内购分类价', '']
  ].entries()) {
    await addText(page, data!, prefix!)
    await drag(page, grip, 21, 0)
    await drag(page, element(page, `<${data}>`), 2 + place, 2 + place * 5)
  }
  await page.locator('aside').getByRole('button', { name: '条码', exact: true }).click()
  await drag(page, element(page, '0000'), 6, 18)
  await button(page, '旋转').click()
  // Each press is a step, however quick: the turn, and where it was dragged to.
  await button(page, '撤销').dblclick()
  await button(page, '恢复').click()

  await button(page, '全选').click()
  await button(page, '左对齐').click()
  const saved = page.waitForRequest('**/saveTscTemplate.ac')
  await button(page, '保存').click()
  const { id, jsonContent } = (await saved).postDataJSON()
  expect(id).toBeUndefined()
  const { document, content } = JSON.parse(jsonContent) as LabelLayout
  expect(document).toMatchObject({ width: 40, height: 30, paperType: 'gap' })
  const drawn = content.map(({ x, y, width, height, rotation, param, paramList }) =>
    [param ?? paramList![0]!.param, x, y, width, height, rotation].join(' ')
  )
  expect(drawn).toEqual([
    'goodsName 2 2 30 4 ROTATION_0',
    'retailPriceArea 2 7 30 4 ROTATION_0',
    expect.stringMatching(/^clientItemPrice_\d+ 2 12 30 4 ROTATION_0$/),
    'barCode 2 18 16 5 ROTATION_0'
  ])

  await button(page, '吊牌').click()
  await button(page, '编辑').click()
  await expect(element(page, '￥<零售价>')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(element(page, '￥<零售价>')).toBeHidden()
  await button(page, '吊牌').click()
  await button(page, '编辑').click()
  await element(page, '￥<零售价>').click()
  await button(page, '右移').click()
  await page.keyboard.press('Escape')
  await expect(page.getByText('模板本次修改信息暂未保存，是否确认退出？')).toBeVisible()
})

test('a template is taken into use, and then can’t be deleted; its copy can', async ({ page }) => {
  await openLabels(page)
  const card = button(page, '鞋盒标签')
  await card.click()
  await button(page, '使用该模板').click()
  await expect(card).toContainText('使用中')
  await expect(button(page, '基础模板')).not.toContainText('使用中')

  await card.click()
  await button(page, '复制').click()
  await button(page, '保存').click()
  const copy = button(page, '鞋盒标签(1)')
  await expect(copy.locator('.paper')).toBeVisible()

  const remove = async () => {
    await button(page, '删除').click()
    await button(page, '确定删除').click()
  }
  await card.first().click()
  await remove()
  await expect(page.getByText('已设为默认模板,不允许删除')).toBeVisible()
  await button(page, '返回').click()
  await copy.click()
  await remove()
  await expect(copy).toBeHidden()
  await expect(card).toBeVisible()

  // That nobody says which one is in use doesn't mean the basic one.
  await page.request.post('/sandbox/desk/trouble', { data: { path: 'getUserConfig.ac', refusal: 'deleted' } })
  await button(page, '基础模板').click()
  await button(page, '使用该模板').click()
  await expect(button(page, '基础模板')).toContainText('使用中')
})

test('a new label whose save got no answer is there once, as it was saved last', async ({ page }) => {
  await openLabels(page)
  await button(page, '新增模板').click()
  await page.getByPlaceholder('请输入模板名称').fill('吊牌')
  await button(page, '下一步').click()
  await addText(page, '商品名称', '名')
  await page.request.post('/sandbox/desk/trouble', { data: { path: 'saveTscTemplate', lost: 'after' } })
  await button(page, '保存').click()
  await expect(page.getByText('网络错误，请检查网络后重试')).toBeVisible()
  await page.getByPlaceholder('请输入前缀文本').fill('品名')
  await button(page, '保存').click()
  await expect(page.getByText('保存模板成功')).toBeVisible()
  await expect(button(page, '吊牌')).toHaveCount(1)
  await expect(button(page, '吊牌')).toContainText('品名<商品名称>')
})
