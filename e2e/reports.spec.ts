import { readFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { strFromU8, unzipSync } from 'fflate'
import { expect, menu, OWNER, signIn, test } from './fixtures'

const totals = (page: Page) => page.locator('.totals:visible')
const total = (page: Page, label: string) =>
  totals(page)
    .locator('dl > div')
    .filter({ has: page.getByText(label, { exact: true }) })
    .locator('dd')
const tab = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

async function openReports(page: Page, device?: string) {
  await signIn(page, OWNER, device)
  await menu(page, '报表').click()
  await tab(page, '知道了').click()
}
const pick = async (page: Page, field: string, choice: string) => {
  await page.locator(field).click()
  await page.getByRole('option', { name: choice, exact: true }).click()
}

/** The column of a sheet that stands under this header; texts are kept apart from the cells. */
async function column(file: string, header: string) {
  const parts = unzipSync(await readFile(file))
  const part = (name: string) => strFromU8(parts[name]!)
  const texts = [...part('xl/sharedStrings.xml').matchAll(/<t>(.*?)<\/t>/g)].map(([, text]) => text)
  const cells = [...part('xl/worksheets/sheet1.xml').matchAll(/<c r="([A-Z])(\d+)"[^>]*><v>(.*?)<\/v>/g)]
  const [, letter] = cells.find(([, , row, value]) => row === '1' && texts[Number(value)] === header)!
  return cells.flatMap(([, place, row, value]) => (place === letter && row !== '1' ? Number(value) : []))
}

test('all reports, the documents of a day and the exported file agree to the cent', async ({ page }) => {
  await openReports(page)
  await expect(total(page, '实收金额')).toHaveText(/^\d+\.\d\d$/)
  const amount = await total(page, '实收金额').innerText()
  const download = page.waitForEvent('download')
  await tab(page, '导出').click()
  const days = await column(await (await download).path(), '实收金额')
  expect(days).toHaveLength(7)
  expect(days.reduce((sum, day) => sum + day, 0)).toBeCloseTo(Number(amount), 5)

  const yesterday = page.locator('.lh-table__row').nth(1)
  const documents = await yesterday.locator('.lh-table__cell').nth(1).innerText()
  await yesterday.click()
  const count = page.getByText('单据数量：')
  await expect(count).toHaveText(`单据数量：${documents}`)
  await pick(page, 'label:has-text("单据类型") .el-select', '退货')
  await expect(count).not.toHaveText(`单据数量：${documents}`)
  await tab(page, '关闭').click()

  await tab(page, '已售商品').click()
  await expect(total(page, '金额')).toHaveText(amount)
  await page.getByRole('group').getByRole('button', { name: '商品' }).click()
  await expect(total(page, '金额')).toHaveText(amount)
  // What somebody looks for stays while they look at another report.
  await tab(page, '筛选').click()
  await page.getByPlaceholder('名称/货号/条码').fill('T1001')
  await tab(page, '查询').click()
  await tab(page, '员工业绩').click()
  await expect(total(page, '总实收金额')).toHaveText(amount)
  await tab(page, '已售商品').click()
  await tab(page, '筛选').click()
  await expect(page.getByPlaceholder('名称/货号/条码')).toHaveValue('T1001')
  // A day that is open stays with its report.
  await tab(page, '销售概览').click()
  await yesterday.click()
  await expect(count).toBeVisible()
  await page.goBack()
  await expect(page.getByPlaceholder('名称/货号/条码')).toBeVisible()
  await expect(count).toBeHidden()
  await page.keyboard.press('Tab')
  await page.keyboard.press('Tab')
  await expect(page.locator(':focus')).toBeVisible()
})

test('a tablet saves the export among its downloads, and says where', async ({ page }) => {
  await openReports(page, 'tablet')
  await tab(page, '导出').click()
  await expect(page.getByText('下载中，请勿重复点击')).toBeVisible()
  await expect(page.getByText(/文件位置：.*\/Download\/销售概览报表_\d{8}至\d{8}\.xlsx/)).toBeVisible()
  await tab(page, '知道了').click()
  await expect(page.getByText('下载完成')).toBeHidden()
})

test('totals that fail are dashes; a late reply of an old range changes nothing', async ({ page }) => {
  await openReports(page)
  await page.route('**/saleSum.ac', (route) => route.fulfill({ json: { statusCode: 0, content: '统计失败' } }))
  await pick(page, '.days .el-select', '今天')
  await expect(total(page, '实收金额')).toHaveText('-')
  await page.unrouteAll()

  await page.request.post('/sandbox/desk/trouble', { data: { path: 'saleGroupByBusinessDate', answersLate: 3000 } })
  const slow = page.waitForRequest('**/saleGroupByBusinessDateList.ac*')
  await pick(page, '.days .el-select', '近30天')
  await pick(page, '.days .el-select', '昨天')
  const rows = page.locator('.lh-table__row')
  await expect(rows).toHaveCount(1)
  await (await slow).response()
  await expect(rows).toHaveCount(1)
})

test('quick presses: two on a day choose just this one, two on a header sort downwards, two on an eye are one', async ({
  page
}) => {
  await openReports(page)
  await pick(page, '.days .el-select', '自定义')
  const days = page.locator('.van-calendar__day:not(.van-calendar__day--disabled)')
  // The last day of a range is pressed once by a double press.
  await days.nth(-3).click()
  await days.last().dblclick()
  await expect(days.last()).toHaveClass(/day--end/)
  await days.nth(-2).dblclick()
  await tab(page, '确认').click()
  await expect(page.locator('.lh-table__row')).toHaveCount(1)

  await tab(page, '员工业绩').click()
  const profit = page.getByRole('columnheader', { name: '毛利润' })
  await profit.dblclick({ position: { x: 40, y: 20 } })
  await expect(profit).toHaveAttribute('aria-sort', 'descending')
  const eye = (await profit.getByRole('button').boundingBox())!
  await page.mouse.dblclick(eye.x + eye.width / 2, eye.y + eye.height / 2)
  await expect(profit.locator('.van-icon-eye-o')).toBeVisible()
})

test('a spreadsheet in batches: only web links are offered, and the page that names them runs nothing', async ({
  page
}) => {
  await openReports(page)
  await page.route('**/saleGroupByBusinessDateList.ac*', async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, json: { ...(await response.json()), records: 1001 } })
  })
  const links = '<a href="part1.xlsx">第一批</a><a href="javascript:alert(1)">坏</a><a href="//files.example/2"> </a>'
  await page.route('**/getRetailSaleExcel.ac*', (route) =>
    route.fulfill({ contentType: 'text/html', body: `<html><img src=x onerror="window.hasRun=true">${links}</html>` })
  )
  await pick(page, '.days .el-select', '近30天')
  await tab(page, '导出').click()
  const popup = page.locator('.van-popup').filter({ hasText: '销售汇总导出' })
  await expect(popup.getByRole('listitem')).toHaveText([/第一批\s*下载/, /导出批次\s*下载/])
  expect(await page.evaluate(() => 'hasRun' in window)).toBe(false)
})
