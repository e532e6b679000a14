// What a cashier waits for at the register, in the built app.
import { scanAll, watchWork } from './scans.mjs'
import { longestFrame, median, openTill } from './till.mjs'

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

export async function measure(world) {
  const scanned = { pieces: '.sale footer b', row: '.sku.active', list: '.sale .cart' }
  const { page, shop, open, button, watch } = await openTill(world, watchWork, {
    request: 'goodsScanSelectForOrder',
    ...scanned
  })
  stockUp(shop)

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
  await open('收银')
  await page.locator('.goods-panel .row').first().waitFor()
  const frame = await page.locator('.goods-panel .scroller').evaluate(longestFrame, (GOODS / 3) * 50)
  await page.unroute(search)

  let label = 81000
  const scan = (pieces) =>
    scanAll(
      page,
      Array.from({ length: pieces }, () => String(label++))
    )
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

  const first = await scan(RUNS)
  await scan(100 - RUNS)
  const hundred = await scan(RUNS)
  await scan(500 - 100 - RUNS)
  const fiveHundred = await scan(RUNS)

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

  const sales = []
  for (let run = 0; run < RUNS; run++) {
    if (run) {
      await scan(3)
      await button('结算').click()
      await page.locator('.pay:enabled').waitFor()
    }
    const worked = await watch()
    await page.locator('.pay').click()
    // None of these goods are in stock.
    await button('确认').click()
    await button('完成收银').click()
    await button('返回收银').waitFor()
    sales.push(await worked())
    await button('返回收银').click()
  }
  await page.close()
  const [biggestSale] = sales
  return [
    ['From the reply to a scan to its row, 1 to 20 lines', first, 'wanted: under 17 ms'],
    ['  100 lines', hundred, 'wanted: under 17 ms'],
    ['  500 lines', fiveHundred, 'wanted: under 34 ms'],
    ['One press on a quantity, 500 lines', quantity, 'wanted: under 34 ms'],
    ['From the last digit to the amounts, 500 lines', digit, 'wanted: under 17 ms'],
    // A question about stock, 请确认收款, the mask and the result: four screens, and nobody feels 30 ms at each.
    ['From 收银 to the next customer', median(sales), 'wanted: under 120 ms'],
    ['  with 500 lines', biggestSale],
    ['10,000 goods beside the cart: longest frame', frame, 'wanted: under 50 ms']
  ]
}
