import type { Page } from '@playwright/test'
import { tagReports } from '../sandbox/api/tagSystem.ts'
import {
  CASHIER,
  expect,
  fillLogin,
  hideScanTable,
  menu,
  press,
  type Sandbox,
  shopOf,
  signIn,
  test,
  topButton
} from './fixtures.ts'

const desk = (page: Page, action: string, data: object) => page.request.post(`/sandbox/desk/${action}`, { data })
const strip = (page: Page, name: string) => page.getByRole('region', { name: '标签' }).getByRole('button', { name })
const pieces = (page: Page, count: number) =>
  expect(page.locator('footer', { hasText: '合计' })).toContainText(`合计 ${count}`)

async function startReader(page: Page) {
  await strip(page, '扫码').click()
  await expect(strip(page, '停止')).toBeVisible()
}
/** The list of readings opens by itself, once it is known that a tag has no goods. */
const closeRecords = (page: Page) =>
  page.getByRole('dialog').filter({ hasText: '扫描明细' }).getByRole('button', { name: '关闭' }).click()
/** A basket with a tag that has no goods, from 扫码 to 停止. */
async function read(page: Page) {
  await strip(page, '扫码').click()
  await closeRecords(page)
  await strip(page, '停止').click()
}
async function settle(page: Page) {
  await pieces(page, 3)
  await press(page, '结算')
  await press(page, '直接出售')
}
async function settleBag(page: Page) {
  await desk(page, 'putBasket', { which: 'new', size: 4 })
  await read(page)
  await settle(page)
}
async function payWithoutAnswer(page: Page) {
  await desk(page, 'trouble', { path: 'approvalConfirm', lost: 'before' })
  await page.locator('.pay').click()
  await press(page, '完成收银')
  await expect(page.getByText('没有收到收银结果')).toBeVisible()
  await press(page, '确定')
}
/** How many pieces each report to the tag system names. */
async function reports(page: Page, sandbox: Sandbox) {
  return tagReports(await shopOf(page, sandbox)).map(({ unicodes }) => unicodes.length)
}

test.beforeEach(async ({ page, sandbox }) => {
  await hideScanTable({ page })
  const { httpPort, wsPort } = sandbox.rfidPorts()
  const config = JSON.stringify({ httpPort: String(httpPort), wsPort: String(wsPort) })
  await page.addInitScript((text) => localStorage.setItem('rfidDebugConfig', text), config)
  await signIn(page)
  await menu(page, '收银').click()
})
test.afterEach(({ page }) => desk(page, 'putBasket', { which: 'none' }))

test('a basket of thirty is in the cart once, whatever the assistant does, and is reported when the network is back', async ({
  page,
  sandbox
}) => {
  await startReader(page)
  await desk(page, 'putBasket', { which: 'new' })
  await pieces(page, 29)
  await expect(page.getByText('没有此单品 1')).toBeVisible()
  await closeRecords(page)

  await desk(page, 'turnAssistant', { mood: 'off' })
  await desk(page, 'putBasket', { which: 'none' })
  await desk(page, 'turnAssistant', { mood: 'on' })
  await page.waitForTimeout(1500)
  await desk(page, 'putBasket', { which: 'same' })
  await page.waitForTimeout(500)
  await strip(page, '停止').click()
  await expect(strip(page, '扫码')).toBeVisible()
  await pieces(page, 29)

  // A shirt without a tag.
  await desk(page, 'scan', { code: '6900000010013' })
  await pieces(page, 30)
  await expect(page.getByText('缺码').first()).toBeVisible()
  await press(page, '结算')
  await expect(page.getByText('当前单据存在 1 件无唯一码商品')).toBeVisible()
  await press(page, '继续结算')
  await desk(page, 'trouble', { path: 'b2cOrderSave', lost: 'before', times: 2 })
  await page.locator('.pay').click()
  await press(page, '完成收银')
  await expect(page.getByText('石雀同步失败，将在稍后自动重试')).toBeVisible()

  expect(await reports(page, sandbox)).toEqual([])
  await desk(page, 'endTrouble', {})
  await page.reload()
  await expect.poll(() => reports(page, sandbox)).toEqual([29])
})

test('an unsold sale keeps its tags: read again after a reload, they are the same, and are sold', async ({
  page,
  sandbox
}) => {
  await startReader(page)
  await desk(page, 'putBasket', { which: 'new', size: 4 })
  await pieces(page, 3)
  await closeRecords(page)
  await page.reload()
  await press(page, '恢复')
  await pieces(page, 3)
  await strip(page, '扫码').click()
  await closeRecords(page)
  await strip(page, '停止').click()
  await expect(page.getByText('3 枚标签已在单据里，没有新增')).toBeVisible()
  await pieces(page, 3)
  await press(page, '结算')
  await press(page, '直接出售')
  await page.locator('.pay').click()
  await press(page, '完成收银')
  await expect.poll(() => reports(page, sandbox)).toEqual([3])
})

test('goods that come back by their tags keep them in the draft, and sell nothing beside them', async ({
  page,
  sandbox
}) => {
  await page.getByRole('button', { name: '快捷菜单' }).click()
  await page.getByText('新增退换货单').click()
  await expect(page.getByText('请选择商品')).toBeVisible()
  await startReader(page)
  await desk(page, 'putBasket', { which: 'new', size: 4 })
  await closeRecords(page)
  await expect(page.getByText('退货数量：3')).toBeVisible()
  await press(page, '关闭')
  await press(page, '保存草稿')
  await page.reload()
  await page.getByText('新增退换货单').click()
  await expect(page.getByText('退货数量：3')).toBeVisible()

  const kind = (name: string) => page.locator('.kind', { hasText: name }).last()
  await kind('退货').click()
  await press(page, '结算')
  await expect(page.getByText(/^销售 1 件 .* · 退货 2 件 /)).toBeVisible()
  await press(page, '我知道了')
  await kind('销售').click()
  await expect(page.getByText('缺码')).toBeHidden()
  await desk(page, 'scan', { code: '6900000010013' })
  await expect(page.getByText('缺码')).toHaveCount(2)
  await press(page, '结算')
  await press(page, '继续结算')
  await press(page, '确认换货')
  await press(page, '确认')
  await expect(page.getByText('订单提交成功')).toBeVisible()
  await expect.poll(() => reports(page, sandbox)).toEqual([3])
})

test('a bag that was just sold isn’t sold to the next customer, unless its sale was undone, if only without an answer', async ({
  page
}) => {
  await settleBag(page)
  await page.locator('.pay').click()
  await press(page, '完成收银')
  await press(page, '返回收银')
  await read(page)
  await expect(page.getByText('3 枚标签的商品刚刚售出，没有加入单据')).toBeVisible()
  await pieces(page, 0)

  await menu(page, '单据').click()
  await page.locator('.lh-table__row--tappable:visible').first().click()
  await desk(page, 'trouble', { path: 'wholesaleOrderDestroy', lost: 'after' })
  await press(page, '撤销')
  await press(page, '确定')
  await expect(page.getByText('单据可能已经撤销')).toBeVisible()
  await press(page, '确定')
  await press(page, '关闭')
  await menu(page, '收银').click()
  await read(page)
  await pieces(page, 3)
})

test('a bag whose sale may have been booked, or be paid by phone, stays out until somebody has said so', async ({
  page
}) => {
  const putAway = async () => {
    await press(page, '取消')
    await press(page, '清空')
    await press(page, '确认')
    await expect(page.getByText('这一单可能已经入账')).toBeVisible()
    await press(page, '清空')
  }
  const question = page.getByText('这一单已经入账了吗？')
  const readAndAnswer = async () => {
    await read(page)
    await expect(question).toBeVisible()
    await pieces(page, 0)
    await press(page, '没有入账')
    await pieces(page, 3)
  }
  await settleBag(page)
  await payWithoutAnswer(page)
  await putAway()
  await expect(question).toBeVisible()
  await page.reload()
  await readAndAnswer()

  await settle(page)
  await page.getByText('扫码支付', { exact: true }).click()
  await page.locator('.pay').click()
  await expect(page.getByText('请扫码收款')).toBeVisible()
  await desk(page, 'scan', { code: '130000000000000004' })
  await expect(page.getByText('正在收款...')).toBeVisible()
  await page.keyboard.press('Escape')
  await putAway()
  await desk(page, 'scan', { code: '6900000010013' })
  await pieces(page, 1)
  await strip(page, '扫码').click()
  await closeRecords(page)
  // 结算 is pressed while 停止 is still looking goods up: that's one question, not two.
  await desk(page, 'trouble', { path: 'searchGoodsBySkuBarCodes', answersLate: 1000 })
  await strip(page, '停止').click()
  await press(page, '结算')
  await press(page, '没有入账')
  await pieces(page, 4)
  await expect(page.getByText('缺码提示')).toBeVisible()
})

test('whoever goes straight to 结算 with the bag of a colleague’s open sale is asked, and sells all of it', async ({
  page
}) => {
  await settleBag(page)
  await payWithoutAnswer(page)

  await page.getByRole('button', { name: '账号信息' }).click()
  await press(page, '交接班并退出登录')
  await topButton(page, /确定|确认/).click()
  await fillLogin(page, CASHIER)
  await press(page, '同意并登录')
  await menu(page, '收银').click()
  await desk(page, 'scan', { code: '6900000010013' })
  await pieces(page, 1)
  await strip(page, '扫码').click()
  await closeRecords(page)
  await press(page, '结算')
  await expect(page.getByText('这一单已经入账了吗？')).toBeVisible()
  await press(page, '没有入账')
  await pieces(page, 4)
  await expect(page.getByText('缺码提示')).toBeVisible()
})
