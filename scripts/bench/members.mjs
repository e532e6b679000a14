// Members are looked up with a customer waiting: a shop with twenty thousand must be as quick as one with twenty.
import { grow } from '../../sandbox/shop/growth.ts'
import { asQuickAs, longestFrame, median, openTill } from './till.mjs'

const RUNS = 20
const MANY = 20_000
/** Of the sandbox's lists. */
const PAGE = 20
const LIST = '**/clientListJSON.ac*'

async function measureShop(world, members) {
  const { page, shop, open, button, watch } = await openTill(world)
  shop.members.length = Math.min(members, shop.members.length)
  grow(shop, { members })

  /** How long the till works until this many replies are on the screen. */
  async function work(act, replies = 1) {
    const worked = await watch()
    let missing = replies
    const all = page.waitForResponse((response) => /clientList|TotalBalance/.test(response.url()) && !--missing)
    await act()
    await (await all).finished()
    await page.waitForTimeout(50)
    return worked()
  }

  const table = page.locator('.lh-table')
  const rows = table.locator('.lh-table__row')
  await open('会员')
  await rows.first().waitFor()
  const openings = []
  const searches = []
  const search = page.getByPlaceholder('姓名/手机号')
  for (let run = 0; run < RUNS; run++) {
    searches.push(await work(() => search.fill(run % 2 ? '' : '1391122000'), 2))
    await open('首页')
    await page.waitForTimeout(200)
    const worked = await watch()
    await open('会员')
    await rows.first().waitFor()
    await page.waitForTimeout(100)
    openings.push(await worked())
  }
  const result = { opened: median(openings), searched: median(searches) }
  if (members < MANY) {
    await page.close()
    return result
  }

  const nextPages = async () => {
    const times = []
    for (let run = 0; run < RUNS; run++)
      times.push(await work(() => table.evaluate((list) => (list.scrollTop = list.scrollHeight))))
    return median(times)
  }
  await work(() => search.fill('1'), 2)
  const nextPage = await nextPages()
  // All but the last pages are there, as after a long way down.
  const first = MANY - 2 * RUNS * PAGE
  await page.route(LIST, (route) => {
    const url = new URL(route.request().url())
    const { searchParams } = url
    if (searchParams.get('page') === '1') searchParams.set('pageSize', String(first))
    if (searchParams.get('page') === '2') searchParams.set('page', String(first / PAGE + 1))
    return route.continue({ url: url.href })
  })
  await work(() => search.fill(''), 2)
  const lastPage = await nextPages()
  const frame = await table.evaluate(longestFrame, first * 40)

  // The register's picker shows them three to a row.
  await open('收银')
  await button('散客').click()
  const tiles = page.locator('.picker .members')
  await tiles.locator('.tile').nth(1).waitFor()
  await page.waitForTimeout(500)
  const pickerFrame = await tiles.evaluate(longestFrame, (first / 3) * 40)
  await page.close()
  return { ...result, nextPage, lastPage, frame, pickerFrame }
}

export async function measure(world) {
  const few = await measureShop(world, 20)
  const many = await measureShop(world, MANY)
  return [
    ['The member list, opened with 20,000', many.opened, asQuickAs(few.opened)],
    ['  searched', many.searched, asQuickAs(few.searched)],
    ['  the next page, with 19,000 on show', many.lastPage, asQuickAs(many.nextPage)],
    ['  longest frame while it is scrolled', many.frame, 'wanted: under 50 ms'],
    ['  and in the register’s picker', many.pickerFrame, 'wanted: under 50 ms']
  ]
}
