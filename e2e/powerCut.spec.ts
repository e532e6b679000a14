import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { chromium, type BrowserContext } from '@playwright/test'
import { expect, hideScanTable, menu, press, scan, signIn, test } from './fixtures'

/** Nothing of it gets another turn. */
async function killBrowser(context: BrowserContext) {
  const browser = await context.newCDPSession(context.pages()[0]!)
  await Promise.all([context.waitForEvent('close'), browser.send('Browser.crash').catch(() => {})])
}

test('a power cut while the customer pays by phone loses neither cart nor payment', async ({
  baseURL,
  bypassCSP,
  launchOptions,
  viewport
}) => {
  const profile = await mkdtemp(path.join(tmpdir(), 'till-'))
  const start = () => chromium.launchPersistentContext(profile, { ...launchOptions, baseURL, bypassCSP, viewport })
  const openRegister = async (context: BrowserContext) => {
    const page = context.pages()[0]!
    await hideScanTable({ page })
    await signIn(page)
    await menu(page, '收银').click()
    return page
  }

  const first = await start()
  const till = await openRegister(first)
  await expect(till.getByText('库存：').first()).toBeVisible()
  await scan(till, '6900000010013')
  await expect(till.locator('footer', { hasText: '合计' }).first()).toContainText('合计 1')
  // The last digit says that the customer takes their time.
  await scan(till, '130000000000000004')
  await expect(till.getByText('正在收款...')).toBeVisible()
  const cookies = await first.cookies()
  await killBrowser(first)

  const second = await start()
  await second.addCookies(cookies)
  const again = await openRegister(second)
  await press(again, '恢复')
  await scan(again, '130000000000000001')
  // Or, where the power went before the backend's first answer, that they may have paid.
  await expect(again.getByText(/顾客可能(仍在|已经)付款/).first()).toBeVisible()
  await second.close()
  await rm(profile, { recursive: true })
})
