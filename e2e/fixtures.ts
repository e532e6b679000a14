import { test as base, type Browser, type Page } from '@playwright/test'
import { startSandbox } from '../sandbox/server.ts'
import { passwordDigest } from '../src/core/base/backend/digest.ts'

export type Sandbox = Awaited<ReturnType<typeof startSandbox>>

/** A browser profile with a window of its own, which keeps the process alive that the tests' windows share with it. */
async function openProfile(browser: Browser) {
  const context = await browser.newContext()
  const first = await context.newPage()
  await first.goto('/sandbox/device.js')
  const profile = { context, first, storage: await context.newCDPSession(first), hasCrashed: false }
  first.on('crash', () => void (profile.hasCrashed = true))
  // Nobody learns anything from popups that take their time to open, a thousand times.
  const hurry = async (page: Page) => {
    const motion = await context.newCDPSession(page)
    await motion.send('Animation.enable')
    await motion.send('Animation.setPlaybackRate', { playbackRate: 10 })
  }
  // Windows that only download a file are gone by then.
  context.on('page', (page) => void hurry(page).catch(() => {}))
  return profile
}
type Profile = Awaited<ReturnType<typeof openProfile>>

async function empty({ context, first, storage }: Profile, origin: string) {
  // What a page keeps as it goes is there before the rest is closed and cleared.
  const leave = async (page: Page) => {
    await page.goto('about:blank').catch(() => {})
    await page.close()
  }
  await Promise.all(context.pages().map((page) => page === first || leave(page)))
  await context.clearCookies()
  // The process has a copy, which the profile's own clearing reaches later.
  await first.evaluate(() => localStorage.clear())
  await storage.send('Storage.clearDataForOrigin', { origin, storageTypes: 'all' })
}

/**
 * Each test worker has a server of its own on a free port. Each test has an empty browser profile, and with it a shop, of
 * its own. A new process for each would take a quarter of all the time: the profile is emptied and used again, so that a
 * test adds its scripts to pages, never to the context.
 */
export const test = base.extend<object, { sandbox: Sandbox; kept: { profile?: Profile } }>({
  sandbox: [
    // oxlint-disable-next-line no-empty-pattern -- the runner reads from it that nothing else is needed
    async ({}, use) => {
      const sandbox = await startSandbox({ dist: process.env.DIST, isPacked: false })
      await use(sandbox)
      await sandbox.close()
    },
    { scope: 'worker' }
  ],
  // oxlint-disable-next-line no-empty-pattern -- as above
  kept: [async ({}, use) => use({}), { scope: 'worker' }],
  baseURL: ({ sandbox }, use) => use(sandbox.url),
  context: async ({ browser, sandbox, kept, hasTouch }, use) => {
    const profile = (!hasTouch && kept.profile) || (await openProfile(browser))
    await use(profile.context)
    if (hasTouch) return profile.context.close()
    kept.profile = profile.hasCrashed ? undefined : profile
    await (profile.hasCrashed ? profile.context.close() : empty(profile, sandbox.url))
  },
  // Opened by the profile's own window, it shares the process; what a test opens itself has one of its own.
  page: async ({ context }, use) => {
    const opened = context.waitForEvent('page')
    await context.pages()[0]!.evaluate(() => void window.open('about:blank'))
    await use(await opened)
  }
})
export { expect } from '@playwright/test'

export const OWNER = '13800000001'
export const CASHIER = '13800000002'
export const WITH_SMS = '13800000003'
export const PASSWORD = 'Shop1234'

/** Makes the device one that has seen the first-run pictures and the day's ad. */
export const skipPictures = (page: Page) =>
  page.addInitScript(() => {
    localStorage.setItem('splashScreen', 'true')
    localStorage.setItem('adLastTime', JSON.stringify({ time: Date.now() + 86_400_000, count: 0 }))
  })

/** On a busy machine scans are slow enough for their table to open over the register. */
export const hideScanTable = ({ page }: { page: Page }) =>
  page.addInitScript(() => localStorage.setItem('cancleShowScanTable', 'true'))

/** Leaves a window without the locks by which windows know of each other, as old web views are. */
export const takeLocks = (page: Page) =>
  page.addInitScript(() => Object.defineProperty(Navigator.prototype, 'locks', { value: undefined }))

/** Opens the app on the login page. */
export async function open(page: Page, device = 'pc') {
  await skipPictures(page)
  await page.goto(`/?device=${device}`)
}

export async function fillLogin(page: Page, account: string, password = PASSWORD) {
  await page.getByPlaceholder('账号/手机号').fill(account)
  await page.getByPlaceholder('密码').fill(password)
  await page.getByRole('button', { name: '登录', exact: true }).click()
}

/** Signs in on the login page, agreement included, and waits for the home page. */
export async function signInByForm(page: Page, account = OWNER) {
  await open(page)
  await fillLogin(page, account)
  await page.getByRole('button', { name: '同意并登录' }).click()
  await page.waitForURL(/#\/home/)
}

/** Starts the app as somebody who is signed in, and waits until the home page can be used. */
export async function signIn(page: Page, account = OWNER, device = 'pc') {
  const login = { userName: account, password: passwordDigest(PASSWORD) }
  await page.request.post('/is/admin/login.ac', { data: login })
  const { object } = await (await page.request.get('/is/admin/pubuser/getUserInfo.ac')).json()
  await page.addInitScript((info) => {
    if (sessionStorage.isStarted) return
    sessionStorage.isStarted = true
    localStorage.loginUserInfo = info
  }, JSON.stringify(object))
  await open(page, device)
  await page.waitForFunction(() => document.querySelector('nav') && !document.querySelector('.van-toast--loading'))
}

/** Until so many ms have gone by in the page, too: on a busy machine its own timers are late. */
export const rest = (page: Page, time: number) =>
  page.evaluate((ms) => new Promise((resolve) => setTimeout(resolve, ms)), time)

/** The shop of this browser profile. */
export async function shopOf(page: Page, { shops }: Pick<Sandbox, 'shops'>) {
  const cookie = (await page.context().cookies()).find(({ name }) => name === 'sandboxShop')
  return shops.get(cookie!.value)![0]!
}

/** An entry of the side menu. */
export const menu = (page: Page, title: string) =>
  page.getByRole('navigation').getByRole('button', { name: title, exact: true })

/** The button of this name; of several, the one that lies on top. */
export const topButton = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).last()
export const press = (page: Page, name: string) => topButton(page, name).click()

/** In ms between two keys. */
const GUN = 8

/**
 * A PC's scan gun types into whatever has the focus: with real keys, 8 ms apart on any machine, however busy this one is.
 * With another pace it's a slow one, or a person: the till does something between their keys.
 */
export async function scan(page: Page, code: string, pace = GUN) {
  const keyboard = await page.context().newCDPSession(page)
  const begun = Date.now()
  const presses: Promise<unknown>[] = []
  for (const [index, key] of [...code, 'Enter'].entries()) {
    const isEnter = key === 'Enter'
    presses.push(
      keyboard.send('Input.dispatchKeyEvent', {
        type: 'keyDown',
        key,
        text: isEnter ? '\r' : key,
        // The key codes of other signs aren't those of their characters.
        windowsVirtualKeyCode: isEnter ? 13 : /\w/.test(key) ? key.toUpperCase().charCodeAt(0) : 0,
        timestamp: (begun + index * pace) / 1000
      })
    )
    if (pace > GUN) await page.waitForTimeout(pace)
  }
  await Promise.all(presses)
  await keyboard.detach()
}
