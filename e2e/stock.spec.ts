import type { Page } from '@playwright/test'
import { grow } from '../sandbox/shop/growth.ts'
import type { Shop } from '../sandbox/shop/types.ts'
import { expect, menu, OWNER, scan, shopOf, signIn, takeLocks, test } from './fixtures'

/** All that every warehouse has. */
const stockOf = ({ stock }: Shop) =>
  [...stock]
    .flatMap(([key, { onHand, available }]) => (onHand || available ? `${key}: ${onHand}/${available}` : []))
    .sort()
/** Of colours that are still in use. */
const skusOf = ({ goods }: Shop) =>
  goods.flatMap(({ goodsSn, skus, hiddenColors }) =>
    skus.flatMap(({ skuBarCode, colorId, sizeId }) =>
      skuBarCode && !hiddenColors.includes(Number(colorId)) ? { goodsSn, colorId, sizeId, skuBarCode } : []
    )
  )
const codesOf = (shop: Shop) => skusOf(shop).map(({ skuBarCode }) => skuBarCode)

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const editor = (page: Page) => page.locator('.editor')
const sum = (page: Page, label: string) => editor(page).locator('.foot span', { hasText: label }).locator('b')
const rows = (page: Page) => page.locator('.lh-table__row')

async function openList(page: Page, tab: string) {
  await menu(page, '商品').click()
  await page.waitForURL(/goodsList/)
  await button(page, tab).click()
  await expect(rows(page).first()).toBeVisible()
}
async function choose(page: Page, label: string, name: string) {
  await editor(page).locator('label', { hasText: label }).locator('.el-select').click()
  await page.getByRole('option', { name, exact: true }).click()
  // The next drop-down may offer the same while this one fades.
  await expect(page.getByRole('option')).toHaveCount(0)
}
async function undoNewest(page: Page) {
  await rows(page).first().click()
  await button(page, '撤销').click()
  await page.locator('.van-dialog').getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('单据撤销成功')).toBeVisible()
  await expect(button(page, '关闭')).toBeHidden()
}

test('thirty lines are bought with picker and scanner, go back to the supplier as a whole, and both can be undone', async ({
  page,
  sandbox
}) => {
  await signIn(page)
  const shop = await shopOf(page, sandbox)
  const before = stockOf(shop)
  await openList(page, '采购入库')
  await page.getByRole('button', { name: '新增采购入库' }).click()
  await choose(page, '选择仓库', '春熙店-春熙店仓')
  await choose(page, '选择供应商', '广州南风制衣')
  await button(page, '选择商品').click()
  await button(page, '列表').click()
  const ticks = page.getByRole('checkbox', { name: '选择' })
  for (let row = 0; row < 10; row++) await ticks.nth(row).click()
  await button(page, '确认选择').click()
  await expect(sum(page, '商品数量')).toHaveText('10')
  // Two that the picker has brought already among them.
  for (const code of codesOf(shop).slice(8, 30)) await scan(page, code)
  await expect(sum(page, '商品数量')).toHaveText('32')
  await button(page, '采购入库').last().click()
  await expect(page.getByText('请选择结算账户')).toBeVisible()
  await editor(page).locator('.account').click()
  await page.getByRole('option', { name: '现金', exact: true }).click()
  await button(page, '采购入库').last().click()
  await expect(page.getByText('新增采购入库单成功')).toBeVisible()
  await expect(editor(page)).toBeHidden()
  const [purchase] = shop.documents.slice(-1)
  expect(purchase).toMatchObject({ kind: 'purchase', warehouse: '1-1', supplierId: 2 })
  expect(purchase).toHaveProperty('lines.length', 30)

  await rows(page).filter({ hasText: purchase!.sn }).click()
  await button(page, '退货').click()
  await button(page, '确定整单退货').click()
  await expect(page.getByText('退货成功')).toBeVisible()
  expect(stockOf(shop)).toEqual(before)
  await expect(page).toHaveURL(/purchaseReturnList/)
  await expect(rows(page).first()).toContainText(shop.documents.at(-1)!.sn)
  await undoNewest(page)
  expect(stockOf(shop)).not.toEqual(before)

  // The purchase's own number finds it.
  await button(page, '采购入库').click()
  await scan(page, purchase!.sn)
  await button(page, '撤销').click()
  await page.locator('.van-dialog').getByRole('button', { name: '确认' }).click()
  await expect.poll(() => stockOf(shop)).toEqual(before)
})

test('500 lines are counted over a reload, and the shelves are what they were once that is undone', async ({
  page,
  sandbox
}) => {
  await signIn(page)
  const shop = await shopOf(page, sandbox)
  grow(shop, { goods: 120 })
  const before = stockOf(shop)
  await openList(page, '库存盘点')
  // Most of them were counted yesterday.
  const skus = skusOf(shop)
  const codes = codesOf(shop)
  const { id } = shop.users.find(({ cellphone }) => cellphone === OWNER)!
  const goodsList = skus.slice(0, 498).map((sku) => ({ ...sku, checkNumber: 1 }))
  await page.evaluate(
    (draft) => localStorage.setItem('inventoryDraftOrder', draft),
    JSON.stringify({ [id]: { goodsList } })
  )
  await page.getByRole('button', { name: '新增盘点单' }).click()
  const counted = sum(page, '已盘点')
  await expect(counted).toHaveText('498/500')
  await choose(page, '选择仓库', '春熙店-春熙店仓')
  for (const code of codes.slice(498, 500)) await scan(page, code)
  await expect(counted).toHaveText('500/500')
  await expect(page.getByText(/^已盘点到500个单品上限/)).toBeVisible()
  await scan(page, codes[500]!)
  await expect(page.getByText(/^盘点单最多支持500个单品/)).toBeVisible()

  await page.reload()
  await expect(page.locator('.van-badge--dot')).toBeVisible()
  await page.getByRole('button', { name: '新增盘点单' }).click()
  await expect(counted).toHaveText('500/500')
  await choose(page, '选择仓库', '春熙店-春熙店仓')
  await scan(page, codes[3]!)
  await expect(sum(page, '盘点数量')).toHaveText('501')
  await button(page, '部分盘点').click()
  await page.locator('.van-dialog').getByRole('button', { name: '继续执行' }).click()
  await expect(page.getByText('新增盘点单成功')).toBeVisible()
  await expect(page.locator('.van-badge--dot')).toBeHidden()
  expect(shop.documents.at(-1)).toMatchObject({ kind: 'stocktake', lines: { length: 500, 3: { counted: 2 } } })
  await undoNewest(page)
  expect(stockOf(shop)).toEqual(before)
})

test('a low row of a long table can be written in while the keyboard takes half of the screen', async ({
  page,
  sandbox
}) => {
  await signIn(page)
  const shop = await shopOf(page, sandbox)
  const { id } = shop.users.find(({ cellphone }) => cellphone === OWNER)!
  const goodsList = skusOf(shop)
    .slice(0, 13)
    .map((sku) => ({ ...sku, checkNumber: 1 }))
  await page.evaluate(
    (draft) => localStorage.setItem('inventoryDraftOrder', draft),
    JSON.stringify({ [id]: { goodsList } })
  )
  await openList(page, '库存盘点')
  await page.getByRole('button', { name: '新增盘点单' }).click()
  const row = editor(page).locator('.lh-table__row[data-index="8"]')
  await row.locator('input').click()
  await page.setViewportSize({ width: 1280, height: 430 })
  await expect(row.locator('input')).toBeInViewport({ ratio: 1 })
  await page.keyboard.type('37')
  await expect(row.locator('input')).toHaveValue('37')
  await expect(sum(page, '盘点数量')).toHaveText('49')
})

test('what a warehouse hasn’t got is only transferred where the company allows it, and after a question', async ({
  page,
  sandbox
}) => {
  await signIn(page)
  const shop = await shopOf(page, sandbox)
  const before = stockOf(shop)
  // One coat is left in the first shop, and none in its other colours and sizes.
  const coats = shop.goods.find(({ goodsSn }) => goodsSn === 'C1009')!.skus.slice(0, 2)
  const send = async () => {
    await openList(page, '库存调拨')
    await page.getByRole('button', { name: '新增调拨单' }).click()
    await choose(page, '调出仓库', '春熙店-春熙店仓')
    for (const { skuBarCode } of coats) await scan(page, skuBarCode!)
    await expect(sum(page, '调拨数量')).toHaveText('2')
    await choose(page, '调入仓库', '万象店-万象店仓')
    await expect(editor(page).locator('.lh-table__row').first().getByText('-', { exact: true })).toHaveCount(0)
    await button(page, '生成调拨单').click()
  }
  delete shop.settings.saleNegativeStore
  await page.reload()
  await send()
  await expect(page.getByText('有商品库存不足，不可调拨')).toBeVisible()
  await button(page, '确定').click()
  await button(page, '关闭').click()
  await button(page, '继续退出').click()
  expect(stockOf(shop)).toEqual(before)

  shop.settings.saleNegativeStore = '1'
  await page.reload()
  await send()
  await expect(page.getByText('进行调拨后，以下商品库存数将为负，是否继续调拨？')).toBeVisible()
  await scan(page, coats[0]!.skuBarCode!)
  await expect(page.getByText('单据尚未提交，请先返回单据再扫码')).toBeVisible()
  await button(page, '确认调拨').click()
  await expect(page.getByText('新增调拨单成功')).toBeVisible()
  await button(page, '确定').click()
  expect(stockOf(shop)).not.toEqual(before)
  await undoNewest(page)
  expect(stockOf(shop)).toEqual(before)
})

for (const engine of ['with locks', 'without'])
  test(`two windows count each its own goods; what one puts aside or loses, the next editor has (${engine})`, async ({
    page,
    context,
    sandbox
  }) => {
    if (engine === 'without') await takeLocks(page)
    await signIn(page)
    const shop = await shopOf(page, sandbox)
    const [first, second, third] = codesOf(shop) as [string, string, string]
    const counted = (window: Page) => sum(window, '盘点数量')
    const dot = (window: Page) => window.locator('.van-badge--dot')
    const write = (window: Page) => window.getByRole('button', { name: '新增盘点单' }).click()
    async function count(window: Page, code: string, total: string) {
      await choose(window, '选择仓库', '春熙店-春熙店仓')
      await scan(window, code)
      await expect(counted(window)).toHaveText(total)
    }
    async function book(window: Page) {
      await button(window, '部分盘点').click()
      await window.locator('.van-dialog').getByRole('button', { name: '继续执行' }).click()
      await expect(editor(window)).toBeHidden()
    }
    const lines = () => {
      const [document] = shop.documents.slice(-1)
      return document && 'lines' in document ? document.lines.length : 0
    }

    await openList(page, '库存盘点')
    await write(page)
    await count(page, first, '1')
    await scan(page, first)
    await expect(counted(page)).toHaveText('2')
    const other = await context.newPage()
    if (engine === 'without') await takeLocks(other)
    await other.goto('/?device=pc')
    await openList(other, '库存盘点')
    await expect(dot(other)).toBeHidden()
    await write(other)
    await expect(counted(other)).toHaveText('0')
    await count(other, second, '1')

    // Put aside there, it's offered here once this one is booked.
    await button(other, '关闭').click()
    await button(other, '保存草稿').click()
    await expect(dot(other)).toBeVisible()
    await book(page)
    expect(lines()).toBe(1)
    await expect(dot(page)).toBeVisible()
    await write(page)
    await expect(counted(page)).toHaveText('1')
    await expect(dot(other)).toBeHidden()
    await write(other)
    await expect(counted(other)).toHaveText('0')
    await count(other, third, '1')

    // A crash leaves no time to put anything aside.
    await scan(page, first)
    await expect(counted(page)).toHaveText('2')
    await page.waitForFunction(() => Object.values(localStorage).some((text) => text.split('checkNumber').length === 3))
    const crashed = page.waitForEvent('crash')
    void page.goto('chrome://crash').catch(() => {})
    await crashed
    await book(other)
    await write(other)
    await expect(counted(other)).toHaveText('2')
    await book(other)
    expect(lines()).toBe(2)
    await expect(dot(other)).toBeHidden()
  })
