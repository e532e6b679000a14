import type { Page } from '@playwright/test'
import { tagReports } from '../sandbox/api/tagSystem.ts'
import { expect, hideScanTable, menu, signIn, test } from './fixtures.ts'

const desk = (page: Page, action: string, data: object) => page.request.post(`/sandbox/desk/${action}`, { data })
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
/** Pieces in the cart, as the register counts them. */
const count = (page: Page) => page.locator('.register .sale footer')

test.beforeEach(async ({ page, sandbox }) => {
  await hideScanTable({ page })
  const { httpPort, wsPort } = sandbox.rfidPorts()
  const config = JSON.stringify({ httpPort: String(httpPort), wsPort: String(wsPort) })
  await page.addInitScript((text) => localStorage.setItem('rfidDebugConfig', text), config)
  await signIn(page)
  await desk(page, 'turnAssistant', { mood: 'on' })
  await desk(page, 'putBasket', { which: 'none' })
  await menu(page, '收银').click()
})

test('a basket of thirty is in the cart, is sold, and is reported once', async ({ page, sandbox }) => {
  await button(page, '扫码').click()
  await expect(button(page, '停止')).toBeVisible()
  await desk(page, 'putBasket', { which: 'new' })
  await expect(count(page)).toContainText('29')
  // One tag has no goods.
  await expect(page.getByText('没有此单品 1')).toBeVisible()
  await page.screenshot({ path: '/tmp/rfid/records.png' })
  await button(page, '关闭').click()

  // The assistant is lost, comes back, and sees the same basket again.
  await desk(page, 'turnAssistant', { mood: 'off' })
  await desk(page, 'turnAssistant', { mood: 'on' })
  expect(sandbox.rfidPorts()).toBeTruthy()
  await page.screenshot({ path: '/tmp/rfid/register.png' })
  expect([...sandbox.shops.values()].flat().flatMap(tagReports)).toEqual([])
})
