import type { Page } from '@playwright/test'
import { expect, menu, scan, signIn, test } from './fixtures'

const popup = (page: Page) => page.getByRole('dialog').filter({ has: page.getByRole('heading', { name: '标签打印' }) })

/** The list shows what it has loaded; more comes as it is scrolled. */
async function loadRows(page: Page, rows: number) {
  const table = popup(page).locator('.lh-table')
  const isLoaded = () =>
    table.evaluate((list, wanted) => {
      list.scrollTo(0, list.scrollHeight)
      return Number(list.querySelector('.lh-table__row:last-child')?.getAttribute('data-index')) >= wanted
    }, rows)
  await expect.poll(isLoaded, { intervals: [50] }).toBe(true)
}

test('the shop’s own labels are printed for one style, and for hundreds of SKUs by their stock', async ({ page }) => {
  await signIn(page, undefined, 'tablet')
  const desk = await page.context().newPage()
  await desk.goto('/sandbox/')
  await page.bringToFront()
  const papers = desk.locator('figure img')

  await page.goto('/?device=tablet#/setting/printSetting?isFromGoodsList=true')
  await page.getByRole('button', { name: '鞋盒标签' }).click()
  await page.getByRole('button', { name: '使用该模板' }).click()
  await expect(page.getByRole('button', { name: '鞋盒标签' })).toContainText('使用中')

  // The request for the template fails when the labels open: it is asked for again before they are printed.
  await menu(page, '商品').click()
  await page.getByText('落肩印花短袖').click()
  await page.route('**/getBarcodeDefaultTemplate.ac', (route) => route.abort())
  await page.getByRole('dialog').getByRole('button', { name: '标签打印' }).click()
  await popup(page).getByRole('row', { name: '白色 M' }).click()
  await popup(page).getByRole('button', { name: '打印', exact: true }).click()
  await expect(page.getByText('获取标签模板失败，请重试')).toBeVisible()
  await page.unrouteAll()
  await popup(page).getByRole('button', { name: '打印', exact: true }).click()
  await page.getByRole('button', { name: 'LH-L40-BLE' }).click()
  await expect(papers).toHaveCount(1)
  await expect(papers).toHaveAttribute('alt', '落肩印花短袖 货号 T1002 白色 码 M ￥99 ‖6900000020029‖ [T1002] × 1')

  await popup(page).getByRole('button', { name: '取消' }).click()
  await page.getByRole('button', { name: '返回' }).click()
  await page.getByRole('button', { name: '标签打印' }).click()
  await loadRows(page, 250)
  await page.getByRole('button', { name: '批量设置打印份数' }).click()
  await page.getByRole('button', { name: '按库存量打印' }).click()
  await popup(page).getByRole('checkbox', { name: '全选' }).click()
  await popup(page).getByRole('button', { name: '打印', exact: true }).click()
  // One job, in pieces that the renderer can take.
  await expect.poll(async () => papers.count()).toBeGreaterThan(2)
  await expect(desk.getByAltText('纯棉圆领短袖 货号 T1001 白色 码 XXL ￥89 ‖6900000010051‖ [T1001] × 5')).toBeVisible()
})

test('what is scanned is searched; ticked rows aren’t lost unasked, and the scanner goes back with the popup', async ({
  page
}) => {
  await signIn(page)
  await menu(page, '商品').click()
  await page.getByRole('button', { name: '标签打印' }).click()
  const rows = popup(page).getByRole('row', { name: /纯棉圆领短袖|冰丝条纹短袖/ })
  await expect(rows.first()).toBeVisible()
  await scan(page, '6900000010020')
  await expect(rows).toHaveCount(1)
  await rows.click()
  await expect(popup(page)).toContainText('已选单品数：1')

  await scan(page, '6900000030004')
  await page.getByRole('button', { name: '取消' }).last().click()
  await expect(popup(page)).toContainText('已选单品数：1')
  await scan(page, '6900000030011')
  await page.getByRole('button', { name: '确认' }).click()
  await expect(rows).toContainText('冰丝条纹短袖')
  await expect(popup(page)).toContainText('已选单品数：0')

  await popup(page).getByRole('button', { name: '取消' }).click()
  await scan(page, 'T1003')
  await expect(page.getByPlaceholder('货号/条码/名称')).toHaveValue('T1003')
})
