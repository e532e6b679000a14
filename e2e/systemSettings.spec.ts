import type { Page } from '@playwright/test'
import { CASHIER, expect, menu, signIn, test } from './fixtures'

const setting = (page: Page, name: string) => page.getByRole('group', { name, exact: true })
const turn = (page: Page, name: string) => setting(page, name).getByRole('switch').click()
const save = (page: Page) => page.getByRole('button', { name: '保存', exact: true }).click()

test('the owner changes how the company sells, and finds it so after a restart', async ({ page }) => {
  await signIn(page)
  await menu(page, '设置').click()
  await page.route('**/getCompanyConfigJson.ac', (route) => route.abort())
  await page.getByRole('button', { name: '系统配置' }).click()
  const retry = page.getByText('点击重新加载')
  await expect(retry).toBeVisible()
  await expect(page.getByRole('button', { name: '保存' })).toBeDisabled()
  await page.unroute('**/getCompanyConfigJson.ac')
  await retry.click()

  await turn(page, '收银允许选择散客')
  await expect(page.getByText('如需停用散客')).toBeVisible()
  await setting(page, '收银默认客户').getByText('上次收银客户').click()
  const switches = ['收银允许选择散客', '自动生成货号', '允许负库存销售', '快速收银', '超退提醒']
  for (const name of switches) await turn(page, name)
  await setting(page, '开单默认销售员').getByText('上次开单销售员').click()
  await setting(page, '库存预警上限').getByRole('textbox').fill('1')
  await save(page)
  await expect(page.getByText('库存下限必须小于库存上限')).toBeVisible()
  await setting(page, '库存预警上限').getByRole('textbox').fill('50')

  const refusal = { status: 200, json: { statusCode: 0, content: '公司已停用' } }
  await page.route('**/saveCompanyConfig.ac', (route) => route.fulfill(refusal))
  await save(page)
  await expect(page.getByText('公司已停用')).toBeVisible()
  await page.unroute('**/saveCompanyConfig.ac')
  await save(page)
  await expect(page.getByText('保存成功')).toBeVisible()

  await page.reload()
  for (const name of switches) await expect(setting(page, name).getByRole('switch')).not.toBeChecked()
  await expect(setting(page, '收银默认客户').getByRole('radio', { name: '上次收银客户' })).toBeChecked()
  await expect(setting(page, '收银默认客户').getByText('散客')).toBeHidden()
  await expect(setting(page, '开单默认销售员').getByRole('radio', { name: '上次开单销售员' })).toBeChecked()
  await expect(setting(page, '库存预警上限').getByRole('textbox')).toHaveValue('50')

  // What another page has changed since must not be saved over.
  await page.route('**/getCompanyConfigJson.ac', (route) => route.abort())
  await page.getByRole('button', { name: '收银设置' }).click()
  await expect(setting(page, '商品库存显示')).toBeVisible()
  await page.getByRole('button', { name: '系统配置' }).click()
  await expect(retry).toBeVisible()
})

test('a cashier sets up the register for themselves, and nothing for the company', async ({ page }) => {
  await signIn(page, CASHIER)
  await menu(page, '设置').click()
  await page.getByRole('button', { name: '系统配置' }).click()
  await expect(page.getByText('权限不足，请联系贵公司负责人授权')).toBeVisible()

  const switches = ['商品库存显示', '无码商品显示', '收银收款提示', '岚禾支付播报']
  for (const name of switches) await turn(page, name)
  await turn(page, '抹零设置')
  await save(page)
  await expect(page.getByText('请将抹零规则设置完整')).toBeVisible()
  await page.getByText('向下抹零').click()
  await page.getByText('精确到“角”').click()
  await setting(page, '默认结算账户').getByRole('button').click()
  await page.getByRole('radio', { name: '微信记账' }).click()
  await setting(page, '搜索范围').getByText('条码').click()
  await setting(page, '语音播报音量').locator('.el-slider__runway').click()
  await expect(page.getByText('操作失败，请重试')).toBeHidden()
  await setting(page, '语音播报音量').getByRole('button', { name: '试听' }).click()
  await expect(setting(page, '语音播报音量').getByRole('button', { name: '停止播放' })).toBeVisible()
  await save(page)
  await expect(page.getByText('保存成功')).toBeVisible()

  await page.reload()
  for (const name of switches) await expect(setting(page, name).getByRole('switch')).not.toBeChecked()
  await expect(setting(page, '抹零设置').getByRole('switch')).toBeChecked()
  await expect(page.getByRole('radio', { name: '精确到“角”' })).toBeChecked()
  await expect(setting(page, '默认结算账户')).toContainText('微信记账')
  await expect(page.getByRole('checkbox', { name: '条码' })).not.toBeChecked()
  await expect(setting(page, '语音播报音量')).toContainText('50%')

  // The account is stopped since: saved like this, nobody has it chosen again when it comes back.
  await page.route('**/allAccount.ac*', async (route) => {
    const reply = await (await route.fetch()).json()
    await route.fulfill({
      json: { ...reply, rows: reply.rows.filter(({ name }: { name: string }) => name !== '微信记账') }
    })
  })
  await page.reload()
  await expect(setting(page, '默认结算账户')).toContainText('无')
  await save(page)
  await expect(page.getByText('保存成功')).toBeVisible()
  await page.unroute('**/allAccount.ac*')
  await page.reload()
  await expect(setting(page, '默认结算账户')).toContainText('无')
})
