import type { Page } from '@playwright/test'
import { expect, hideScanTable, menu, press, signIn, test } from './fixtures'

const TEE_S = '6900000010013'
const TEE_M = '6900000010020'
const scan = (page: Page, code: string) => page.request.post('/sandbox/desk/scan', { data: { code } })
const rows = (page: Page) => page.locator('.lh-table__row--tappable:visible')

const choose = async (page: Page, account: string) => {
  await page.locator('.field', { hasText: '结算账户' }).locator('.el-select').click()
  await page.getByRole('option', { name: account }).click()
}

async function openEditor(page: Page) {
  await signIn(page)
  await menu(page, '收银').click()
  await page.getByRole('button', { name: '快捷菜单' }).click()
  await page.getByText('新增退换货单').click()
  await expect(page.getByText('请选择商品')).toBeVisible()
}
async function chooseMember(page: Page) {
  await page.getByText('散客/选择会员').click()
  await page.getByText('王思雨', { exact: true }).click()
  await expect(page.getByRole('button', { name: '清除会员' })).toBeVisible()
}

test.beforeEach(hideScanTable)

test("goods come back without their sale at a member's prices, after the draft was left and taken back", async ({
  page
}) => {
  await openEditor(page)
  await chooseMember(page)
  await scan(page, TEE_S)
  await expect(page.getByText('应退金额：￥67.15')).toBeVisible()
  await press(page, '关闭')
  await press(page, '保存草稿')
  await expect(page.getByText('请选择商品')).toBeHidden()

  await page.reload()
  await page.getByText('新增退换货单').click()
  await expect(page.getByText('应退金额：￥67.15')).toBeVisible()
  await press(page, '结算')
  await press(page, '确认换货')
  await expect(page.getByText('发生超退，是否确认操作？')).toBeVisible()
  await press(page, '确认')
  await expect(page.getByText('订单提交成功')).toBeVisible()
  await expect(rows(page).first()).toContainText('王思雨')
  await expect(rows(page).first()).toContainText('-67.15')
})

test('what is taken for goods that come back is paid by phone, once', async ({ page }) => {
  await openEditor(page)
  await scan(page, TEE_S)
  await scan(page, TEE_M)
  await scan(page, TEE_M)
  await expect(page.getByText('退货数量：3')).toBeVisible()
  await press(page, '退货')
  await expect(page.getByText('应收金额：￥79')).toBeVisible()
  await press(page, '结算')
  await choose(page, '扫码支付')
  await press(page, '确认换货')
  await expect(page.getByText('请扫码收款')).toBeVisible()
  await page.request.post('/sandbox/desk/trouble', { data: { path: 'barpayReject', refusal: 'goods' } })
  await scan(page, `13${'0'.repeat(15)}2`)
  await press(page, '确定')
  await expect(page.getByText('无法退货').first()).toBeVisible()
  await scan(page, `13${'0'.repeat(15)}2`)
  await expect(page.getByText('正在收款...')).toBeVisible()
  await expect(page.getByText('订单提交成功')).toBeVisible({ timeout: 20_000 })
  await expect(rows(page).first()).toContainText('79.00')
  await expect(rows(page).filter({ hasText: '79.00' })).toHaveCount(1)
})

test("what is taken for goods that come back is paid from the member's balance, once that is filled up", async ({
  page
}) => {
  await openEditor(page)
  await chooseMember(page)
  await scan(page, TEE_S)
  await expect(page.getByText('退货数量：1')).toBeVisible()
  await scan(page, TEE_M)
  await expect(page.getByText('退货数量：2')).toBeVisible()
  await press(page, '退货')
  await page.locator('.van-stepper__plus:visible').last().click({ clickCount: 3, delay: 50 })
  await expect(page.getByText('应收金额：￥201.45')).toBeVisible()
  await press(page, '结算')
  await choose(page, '余额支付')
  await expect(page.getByText('本单可用余额：156.00')).toBeVisible()
  await press(page, '确认换货')
  await expect(page.getByText('发生超退，是否确认操作？')).toBeVisible()
  await press(page, '确认')
  await expect(page.getByText('客户余额不足支付本单。')).toBeVisible()

  await page.getByRole('button', { name: '充值', exact: true }).click()
  await page.getByRole('dialog').getByText('请选择', { exact: true }).filter({ visible: true }).click()
  await page.getByText('充500送60').click()
  await press(page, '充值')
  await press(page, '完成收银')
  await expect(page.getByText('充值成功')).toBeVisible()
  await press(page, '返回')
  await expect(page.getByText('扣本金：201.45')).toBeVisible()
  await press(page, '确认换货')
  await press(page, '确认')
  await page.keyboard.type('8888', { delay: 50 })
  await expect(page.getByPlaceholder('请输入密码')).toHaveValue('8888')
  await press(page, '确定')
  await expect(page.getByText('订单提交成功')).toBeVisible()
  await expect(rows(page).first()).toContainText('201.45')
  await expect(rows(page).first()).toContainText('余额')
})

test('goods that are refused are marked, and a return without an answer is on the list before it is sent again', async ({
  page
}) => {
  const trouble = (data: object) =>
    page.request.post('/sandbox/desk/trouble', { data: { path: 'approvalConfirmReject', ...data } })
  await openEditor(page)
  await scan(page, TEE_S)
  await expect(page.getByText('应退金额：￥79')).toBeVisible()
  await press(page, '结算')
  await trouble({ refusal: 'goods' })
  await press(page, '确认换货')
  await expect(page.getByText('商品已失效')).toBeVisible()
  await expect(page.getByText('无法退货')).toBeVisible()

  await trouble({ lost: 'after' })
  await press(page, '确认换货')
  await expect(page.getByText('这张退换货单可能已经入账')).toBeVisible()
  await press(page, '确定')
  await press(page, '确认换货')
  await expect(page.getByText('退款￥79.00没有收到结果')).toBeVisible()
  await press(page, '先去核对')
  await press(page, '关闭')
  await press(page, '关闭')
  await press(page, '继续退出')
  await expect(rows(page).first()).toContainText('-79.00')
})

test('nobody is asked about leaving a return that is on its way', async ({ page }) => {
  await openEditor(page)
  await scan(page, TEE_S)
  await press(page, '结算')
  let arrive = () => {}
  const held = new Promise<void>((resolve) => (arrive = resolve))
  await page.route(/confirmRejectOrders/i, async (route) => {
    await held
    await route.continue()
  })
  await press(page, '确认换货')
  await expect(page.getByText('正在提交...').last()).toBeVisible()
  await page.evaluate(() => history.back())
  await expect(page.getByText('正在提交单据，请稍候')).toBeVisible()
  await expect(page.getByText('是否确认退出')).toBeHidden()
  arrive()
  await expect(page.getByText('订单提交成功')).toBeVisible()
})
