// A basket is in the cart as soon as its goods are known.
import { grow } from '../../sandbox/shop/growth.ts'
import { watchWork } from './scans.mjs'
import { median, openTill } from './till.mjs'

const RUNS = 20
const TAGS = 200

export async function measure(world) {
  const { page, shop, open, button } = await openTill(world, watchWork, {
    request: 'searchGoodsBySkuBarCodes',
    pieces: '.sale footer b',
    row: '.sku.active',
    list: '.sale .cart'
  })
  grow(shop, { goods: 200 })
  const { httpPort, wsPort } = world.app.rfidPorts()
  const config = JSON.stringify({ httpPort: String(httpPort), wsPort: String(wsPort) })
  await page.evaluate((text) => localStorage.setItem('rfidDebugConfig', text), config)

  await open('收银')
  const strip = page.getByRole('region', { name: '标签' })
  await strip.getByRole('button', { name: '扫码' }).click()
  await strip.getByRole('button', { name: '停止' }).waitFor()
  const baskets = []
  for (let run = 0; run < RUNS; run++) {
    // One of its tags is unknown.
    const basket = page.evaluate((count) => window.register.basket(count), TAGS)
    await page.request.post('/sandbox/desk/putBasket', { data: { which: 'new', size: TAGS + 1 } })
    baskets.push(await basket)
    await button('关闭').click()
    await page.request.post('/sandbox/desk/putBasket', { data: { which: 'none' } })
    await strip.getByRole('button', { name: '重扫' }).click()
    await button('确定重扫').click()
    await page.getByText('扫码/点击右侧商品收银').waitFor()
  }
  await page.close()
  return [[`From the goods of ${TAGS} tags to their rows`, median(baskets), 'wanted: under 34 ms']]
}
