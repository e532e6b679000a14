// What a cashier waits for at the register, in the built app. Only the till's own work counts (script, style, layout):
// neither the backend nor the next frame.
import { skipPictures } from '../../e2e/fixtures.ts'

const RUNS = 20
const GOODS = 10_000

/** More styles than any shop has, each with one label, all of them at the end. */
function stockUp(shop) {
  const sample = shop.goods.find(({ skus }) => skus.length === 1)
  for (let id = 1000; id < 1000 + GOODS; id++)
    shop.goods.push({
      ...sample,
      id,
      goodsSn: `N${id}`,
      barCode: `9${id}`,
      skus: [{ ...sample.skus[0], id, goodId: id, skuBarCode: `8${id}` }]
    })
}

/**
 * Runs in the page: tells how long the till works on what a reply or a press has brought. A scan has ended when its
 * pieces are counted and its row stands whole within the list.
 */
export function watchWork(scans) {
  const median = (numbers) => numbers.sort((a, b) => a - b)[Math.floor(numbers.length / 2)]
  const turn = () =>
    new Promise((resolve) => {
      const { port1, port2 } = new MessageChannel()
      port1.onmessage = resolve
      port2.postMessage(0)
    })
  let frameBegun = 0
  // What scrolls on its own accord does so at the beginning of the next frame.
  document.addEventListener('scroll', () => (frameBegun ||= performance.now()), true)

  /** From here until it is on the screen, less the waits for the next frame. */
  async function work(begun, isShown = () => true) {
    await turn()
    void document.body.offsetHeight
    let worked = performance.now() - begun
    do {
      frameBegun = 0
      const now = await new Promise((resolve) => requestAnimationFrame(() => resolve(performance.now())))
      void document.body.offsetHeight
      worked += performance.now() - (frameBegun || now)
      // Painting waits for the graphics, which here are the processor's.
      await turn()
    } while (!isShown())
    return worked
  }

  const pieces = () => Number(document.querySelector(scans.pieces).innerText)
  /** The row of the piece that came last can be read. */
  function isRowShown() {
    const row = document.querySelector(scans.row)?.getBoundingClientRect()
    const list = document.querySelector(scans.list).getBoundingClientRect()
    return Boolean(row) && row.top >= list.top && row.bottom <= list.bottom + 1
  }

  let replied
  const { open } = XMLHttpRequest.prototype
  XMLHttpRequest.prototype.open = function (method, url, ...rest) {
    // Registered before the app's own listener, and so called before it.
    if (url.includes(scans.request))
      this.addEventListener('loadend', () => {
        const before = pieces()
        replied?.(work(performance.now(), () => pieces() > before && isRowShown()))
      })
    return open.call(this, method, url, ...rest)
  }

  window.register = {
    median,
    scan(code) {
      const reply = new Promise((resolve) => (replied = resolve))
      for (const key of [...code, 'Enter'])
        window.dispatchEvent(new KeyboardEvent('keydown', { key, keyCode: key === 'Enter' ? 13 : 0, cancelable: true }))
      return reply
    },
    async press(find, runs) {
      const times = []
      for (let run = 0; run < runs; run++) {
        const begun = performance.now()
        find().click()
        times.push(await work(begun))
      }
      return median(times)
    },
    async longestFrame(scroller, rows) {
      if (scroller.scrollHeight < rows * 50) throw new Error('The goods are not all there')
      const frame = () => new Promise(requestAnimationFrame)
      let longest = 0
      let last = await frame()
      for (let step = 0; step < 300; step++) {
        scroller.scrollTop += step % 50 ? 300 : 60_000
        const now = await frame()
        longest = Math.max(longest, now - last)
        last = now
      }
      return longest
    }
  }
}

/** How long the page has worked so far: script, style and layout. */
export async function ownWork(page) {
  const cdp = await page.context().newCDPSession(page)
  await cdp.send('Performance.enable')
  return async () => {
    const { metrics } = await cdp.send('Performance.getMetrics')
    const own = ['ScriptDuration', 'LayoutDuration', 'RecalcStyleDuration']
    return metrics.reduce((sum, { name, value: seconds }) => sum + (own.includes(name) ? seconds * 1000 : 0), 0)
  }
}

export async function measureRegister(browser, app) {
  const page = await browser.newPage({ viewport: { width: 1280, height: 800 }, locale: 'zh-CN' })
  const button = (name) => page.getByRole('button', { name, exact: true })
  await skipPictures(page)
  const scanned = { pieces: '.sale footer b', row: '.sku.active', list: '.sale .cart' }
  await page.addInitScript(watchWork, { request: 'goodsScanSelectForOrder', ...scanned })
  await page.goto(app.url)
  await page.getByPlaceholder('账号/手机号').fill('13800000001')
  await page.getByPlaceholder('密码').fill('Shop1234')
  await page.locator('.van-checkbox').first().click()
  await button('登录').click()
  await page.waitForURL(/#\/home/)
  const { value } = (await page.context().cookies()).find(({ name }) => name === 'sandboxShop')
  stockUp(app.shops.get(value)[0])

  // The panel gets all its goods at once, as after a long way down.
  const search = '**/v2/searchGoodsForApp.ac*'
  await page.route(search, (route) =>
    route.continue({
      url: route
        .request()
        .url()
        .replace(/pageSize=\d+/, `pageSize=${GOODS}`)
    })
  )
  await page.getByRole('navigation').getByRole('button', { name: '收银', exact: true }).click()
  await page.locator('.goods-panel .row').first().waitFor()
  const longestFrame = await page.evaluate(
    (rows) => window.register.longestFrame(document.querySelector('.goods-panel .scroller'), rows),
    GOODS / 3
  )
  await page.unroute(search)

  let label = 81000
  const scan = async (pieces) => {
    const labels = Array.from({ length: pieces }, () => String(label++))
    return page.evaluate(async (codes) => {
      const times = []
      for (const code of codes) times.push(await window.register.scan(code))
      return window.register.median(times)
    }, labels)
  }
  const press = (selector) =>
    page.evaluate(
      ([wanted, runs]) => {
        let turn = 0
        return window.register.press(() => {
          const found = document.querySelectorAll(wanted)
          return found[turn++ % found.length]
        }, runs)
      },
      [selector, RUNS]
    )

  const scans = { '1 to 20': await scan(RUNS) }
  await scan(100 - RUNS)
  scans[100] = await scan(RUNS)
  await scan(500 - 100 - RUNS)
  scans[500] = await scan(RUNS)

  await page.locator('.sku .edit').last().click()
  await button('确认选择').waitFor()
  const quantity = await press('.van-stepper__plus')
  await button('关闭').click()

  // The keypad's 1 and its backspace, by turns.
  await button('结算').click()
  await page.locator('.pay:enabled').waitFor()
  const digit = await press('.means .keyboard button:first-child, .means .keyboard button:last-child')

  await button('取消').click()
  await button('结算').click()
  await page.locator('.pay:enabled').waitFor()

  const worked = await ownWork(page)
  const sales = []
  for (let run = 0; run < RUNS; run++) {
    if (run) {
      await scan(3)
      await button('结算').click()
      await page.locator('.pay:enabled').waitFor()
    }
    const before = await worked()
    await page.locator('.pay').click()
    // None of these goods are in stock.
    await button('确认').click()
    await button('完成收银').click()
    await button('返回收银').waitFor()
    sales.push((await worked()) - before)
    await button('返回收银').click()
  }
  await page.close()
  return { longestFrame, scans, quantity, digit, biggestSale: sales[0], sale: sales.sort((a, b) => a - b)[RUNS / 2] }
}
