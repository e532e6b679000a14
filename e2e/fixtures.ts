import { fileURLToPath } from 'node:url'
import { test as base, type Page } from '@playwright/test'
import { startSandbox } from '../sandbox/server.ts'

type Sandbox = Awaited<ReturnType<typeof startSandbox>>

/** Each test worker has a server of its own on a free port; each test a browser profile, and with it a shop, of its own. */
export const test = base.extend<object, { sandbox: Sandbox }>({
  sandbox: [
    async ({}, use) => {
      const sandbox = await startSandbox({ dist: fileURLToPath(new URL('../dist', import.meta.url)) })
      await use(sandbox)
      await sandbox.close()
    },
    { scope: 'worker' }
  ],
  baseURL: ({ sandbox }, use) => use(sandbox.url)
})
export { expect } from '@playwright/test'

export const OWNER = '13800000001'
export const CASHIER = '13800000002'
export const WITH_SMS = '13800000003'
export const PASSWORD = 'Shop1234'

/** Opens the app as a device would and signs in, agreement included. */
export async function signIn(page: Page, account = OWNER, device = 'pc') {
  await page.goto(`/?device=${device}`)
  await page.getByPlaceholder('账号/手机号').fill(account)
  await page.getByPlaceholder('密码').fill(PASSWORD)
  await page.getByRole('button', { name: '登录', exact: true }).click()
  await page.getByRole('button', { name: '同意并登录' }).click()
}
