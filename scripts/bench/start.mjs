// From the address to the login form, and from the tap on 登录 to the home page.
import { OWNER, PASSWORD, skipPictures } from '../../e2e/fixtures.ts'
import { median, SCREEN } from './till.mjs'

const RUNS = 7

/** Notes when an element that matches is first on the page. */
const watchFor = (selector) => {
  const look = () => {
    if (document.querySelector(selector)) window.seenAt = performance.now()
    else requestAnimationFrame(look)
  }
  look()
}
const scriptBytes = () =>
  performance
    .getEntriesByType('resource')
    .filter(({ name }) => new URL(name).pathname.endsWith('.js') && !name.includes('/sandbox/'))
    .reduce((sum, { encodedBodySize }) => sum + encodedBodySize, 0)

async function open(browser, url, selector) {
  const page = await browser.newPage(SCREEN)
  await skipPictures(page)
  await page.addInitScript(watchFor, selector)
  await page.goto(url)
  await page.waitForFunction(() => window.seenAt)
  return { page, seenAt: await page.evaluate(() => window.seenAt), bytes: await page.evaluate(scriptBytes) }
}

/** From the tap on 登录 to the home page, less the time in which the backend was being waited for. */
async function signIn(page) {
  await page.getByPlaceholder('账号/手机号').fill(OWNER)
  await page.getByPlaceholder('密码').fill(PASSWORD)
  await page.locator('.van-checkbox').first().click()
  await page.evaluate(() => {
    performance.clearResourceTimings()
    performance.setResourceTimingBufferSize(1000)
    const button = [...document.querySelectorAll('button')].find(({ innerText }) => innerText.trim() === '登录')
    const begun = performance.now()
    button.click()
    const look = () => {
      if (location.hash !== '#/home') return requestAnimationFrame(look)
      const home = performance.now()
      const waits = performance
        .getEntriesByType('resource')
        .filter(({ name }) => /\.ac\b/.test(name))
        .map(({ requestStart, responseEnd }) => [requestStart, Math.min(responseEnd, home)])
        .sort((a, b) => a[0] - b[0])
      let waited = 0
      let until = begun
      for (const [from, to] of waits) {
        if (to <= until) continue
        waited += to - Math.max(from, until)
        until = to
      }
      window.signedIn = { whole: home - begun, own: home - begun - waited }
    }
    look()
  })
  await page.waitForFunction(() => window.signedIn)
  return page.evaluate(() => window.signedIn)
}

export async function measure({ browser, app, bare }) {
  const runs = []
  for (let run = 0; run < RUNS; run++) {
    const kits = await open(browser, `${bare.url}/bare.html`, 'input')
    await kits.page.close()
    const till = await open(browser, app.url, 'input[placeholder="账号/手机号"]')
    runs.push({ kits, till, signIn: await signIn(till.page) })
    await till.page.close()
  }
  const middle = (figure) => median(runs.map(figure))
  const kb = (figure) => `${(middle(figure) / 1024).toFixed(0)} KB`
  return [
    ['Script before the login form works, compressed', kb(({ till }) => till.bytes), 'wanted: at most 200 KB'],
    ['  the two widget kits alone', kb(({ kits }) => kits.bytes)],
    ['Time to the login form', middle(({ till }) => till.seenAt)],
    ['  to a field on a page with the two kits alone', middle(({ kits }) => kits.seenAt)],
    [
      'From 登录 to the home page, without the backend',
      middle(({ signIn: { own } }) => own),
      '300 ms of it: a second tap is waited for'
    ],
    ['  with the backend', middle(({ signIn: { whole } }) => whole)]
  ]
}
