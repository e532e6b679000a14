import { FIRST_GOODS } from './assortment.ts'
import { countStock, hold, purchase, recharge, settle, settleByScan, transfer, type Order } from './books.ts'
import { findMember, stockOf } from './ledgers.ts'
import { addMembers } from './members.ts'
import { sum } from './papers.ts'
import { newShop } from './seed.ts'
import type { Goods, Member, Sale, Shop, Sku, WarehouseKey } from './types.ts'

const HOUR = 3_600_000
const DAY = 24 * HOUR
const STORES: { warehouse: WarehouseKey; people: number[] }[] = [
  { warehouse: '1-1', people: [1, 2] },
  { warehouse: '2-2', people: [1, 3] }
]
const COMMON: WarehouseKey = '0-3'
const CASH = 1
const SCAN = 2
const ON_ACCOUNT = 3
const BALANCE = 5

/** Member, what was paid in, what the shop added, in cents. */
const RECHARGES = [
  [101, 80_000, 8_000],
  [103, 35_000, 5_000],
  [105, 12_000, 0],
  [109, 6_000, 0],
  [110, 200_000, 0]
] as const

/** The same numbers every time, so that every shop has the same past. */
function sameLuck(seed: number) {
  const next = () => {
    seed = (seed + 0x6d2b79f5) | 0
    let mixed = Math.imul(seed ^ (seed >>> 15), 1 | seed)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
  const upTo = (count: number) => Math.floor(next() * count)
  return { upTo, pick: <T>(list: readonly T[]) => list[upTo(list.length)]! }
}
type Luck = ReturnType<typeof sameLuck>

const skusOf = (goods: Goods[], supplierId?: number) =>
  goods
    .filter((one) => !supplierId || one.supplierId === supplierId)
    .flatMap(({ goodsSn, skus }) =>
      skus.map(({ colorId, sizeId }): Sku => ({ goodsSn, colorId: Number(colorId), sizeId: Number(sizeId) }))
    )

/** What a line costs, in cents. */
export const priced = (sku: Sku, quantity: number, price: number, discount = 100) => {
  const truePrice = Math.round((price * discount) / 100)
  return { ...sku, quantity, price, truePrice, discount, amount: price * quantity, trueAmount: truePrice * quantity }
}
const priceOf = (shop: Shop, sku: Sku, kind: 'factoryPrice' | 'retailPriceArea') =>
  Number(shop.goods.find(({ goodsSn }) => goodsSn === sku.goodsSn)![kind]) * 100

function fillWarehouses(shop: Shop, goods: Goods[], { upTo }: Luck, opening: number) {
  for (const warehouse of [COMMON, ...STORES.map((store) => store.warehouse)])
    for (const { id } of shop.suppliers.filter(({ status }) => status)) {
      const lines = skusOf(goods, id).map((sku) => priced(sku, 3 + upTo(10), priceOf(shop, sku, 'factoryPrice')))
      const amount = sum(lines, ({ trueAmount }) => trueAmount)
      const order = { warehouse, supplierId: id, userId: 3, payments: [{ accountId: ON_ACCOUNT, amount }] }
      purchase(shop, { ...order, kind: 'purchase', lines, time: opening })
      if (warehouse === COMMON)
        purchase(shop, {
          ...order,
          kind: 'purchaseReturn',
          lines: lines.slice(-1),
          payments: [],
          time: opening + DAY
        })
    }
  const some = skusOf(goods).slice(0, 12)
  const moved = some.map((sku) => ({ ...sku, quantity: 2 }))
  const counted = some.map((sku, place) => ({
    ...sku,
    counted: stockOf(shop, COMMON, sku).onHand - (place % 4 ? 0 : 1)
  }))
  countStock(shop, {
    kind: 'stocktake',
    warehouse: COMMON,
    whole: false,
    userId: 3,
    lines: counted,
    time: opening + 2 * DAY
  })
  transfer(shop, { kind: 'transfer', warehouse: COMMON, to: '1-1', userId: 3, lines: moved, time: opening + 3 * DAY })
}

/** Somebody takes one to three things, and perhaps shows a member card. */
function customer(shop: Shop, { upTo, pick }: Luck, skus: Sku[], time: number, members: Member[]): Order {
  const { warehouse, people } = pick(STORES)
  const member = upTo(5) < 2 ? pick(members) : undefined
  const { discount } = shop.memberLevels.find(({ id }) => id === member?.clientLevelId) ?? {}
  const inStock = (): Sku => {
    const sku = pick(skus)
    return stockOf(shop, warehouse, sku).available ? sku : inStock()
  }
  const chosen = new Set(Array.from({ length: 1 + upTo(3) }, inStock))
  const lines = [...chosen].map((sku) => ({
    ...priced(sku, 1, priceOf(shop, sku, 'retailPriceArea'), Number(discount ?? 100)),
    back: false,
    gift: false
  }))
  const total = sum(lines, ({ trueAmount }) => trueAmount)
  const wipeZero = total % 100
  const payment = { accountId: pick([CASH, SCAN, SCAN, ON_ACCOUNT]), amount: total - wipeZero }
  if (member && member.principal >= payment.amount) payment.accountId = BALANCE
  const userId = pick(people)
  return {
    kind: 'sale',
    userId,
    warehouse,
    memberId: member?.id ?? 0,
    salespeople: [{ id: userId, rate: 100 }],
    lines,
    reductions: [],
    wipeZero,
    payments: [payment],
    time
  }
}

function bringBack(shop: Shop, order: Order, { sn: saleSn, lines, payments }: Sale, time: number) {
  const { id, paid, ...line } = lines[0]!
  settle(shop, {
    ...order,
    kind: 'return',
    saleSn,
    wipeZero: 0,
    lines: [{ ...line, trueAmount: paid, back: true, saleLineId: id }],
    payments: [{ accountId: payments[0]!.accountId, amount: -paid }],
    time
  })
}

/** Of the first coat, one piece is left in the first shop, and none of its other sizes and colours. */
function sellOut(shop: Shop) {
  const lines = skusOf(shop.goods)
    .filter(({ goodsSn }) => goodsSn === 'C1009')
    .map((sku, place) => ({ ...sku, counted: place ? 0 : 1 }))
  countStock(shop, { kind: 'stocktake', warehouse: '1-1', whole: false, userId: 3, lines })
}

/** This week's paper: goods came in, some went back, some went on, and a shelf was counted. */
function lastDays(shop: Shop, today: number) {
  const afternoon = (daysAgo: number) => today - daysAgo * DAY + 15 * HOUR
  const [supplier] = shop.suppliers
  const some = skusOf(shop.goods, supplier!.id)
  const lines = some.slice(0, 6).map((sku) => priced(sku, 4, priceOf(shop, sku, 'factoryPrice')))
  const order = { warehouse: COMMON, supplierId: supplier!.id, userId: 3, payments: [] }
  purchase(shop, { ...order, kind: 'purchase', lines, time: afternoon(4) })
  purchase(shop, { ...order, kind: 'purchase', lines: lines.slice(0, 2), userId: 1, time: afternoon(2) })
  purchase(shop, { ...order, kind: 'purchaseReturn', lines: lines.slice(0, 1), time: afternoon(1) })
  const moved = some.slice(2, 5).map((sku) => ({ ...sku, quantity: 1 }))
  transfer(shop, { kind: 'transfer', warehouse: COMMON, to: '2-2', userId: 3, lines: moved, time: afternoon(3) })
  const counted = some.slice(0, 8).map((sku) => ({ ...sku, counted: stockOf(shop, COMMON, sku).onHand }))
  countStock(shop, {
    kind: 'stocktake',
    warehouse: COMMON,
    whole: false,
    userId: 3,
    lines: counted,
    time: afternoon(1)
  })
}

/** Three hundred have joined. Many came when the new goods did, some have paid ahead, and a few hold a coupon. */
function regulars(shop: Shop, skus: Sku[], opening: number) {
  const luck = sameLuck(9)
  const [paidCard] = shop.members.flatMap(({ paidMember }) => paidMember ?? [])
  const [coupon] = shop.coupons
  addMembers(shop, 300 - shop.members.length).forEach((memberId, place) => {
    const member = findMember(shop, memberId)!
    const time = opening + DAY + (place % 4) * DAY + (10 + (place % 11)) * HOUR
    if (place % 40 === 7) member.paidMember = paidCard
    if (place % 6 === 3) shop.coupons.push({ ...coupon!, couponCode: `YH${memberId}`, memberId })
    if (place % 9 === 4) {
      const amount = (1 + (place % 5)) * 10_000
      const payments = [{ accountId: SCAN, amount }]
      const people = { userId: 1, salerId: 1 }
      recharge(shop, { kind: 'recharge', memberId, amount, gift: amount / 10, payments, ...people, time })
    }
    if (place % 3) settle(shop, { ...customer(shop, luck, skus, time + HOUR, []), memberId })
  })
}

/** A shop with a month behind it: bought, moved, sold and taken back through the books. */
function liveThroughMonth(): Shop {
  const shop = newShop()
  const luck = sameLuck(7)
  const firstGoods = shop.goods.slice(0, FIRST_GOODS)
  const skus = skusOf(firstGoods)
  const today = new Date().setHours(0, 0, 0, 0)
  fillWarehouses(shop, firstGoods, luck, today - 40 * DAY)
  for (const [memberId, amount, gift] of RECHARGES) {
    const payments = [{ accountId: CASH, amount }]
    recharge(shop, {
      kind: 'recharge',
      memberId,
      amount,
      gift,
      payments,
      userId: 1,
      salerId: 1,
      time: today - 35 * DAY
    })
  }

  // Sold to passers-by alone, so that they change nothing about the first goods and the members.
  const newGoods = shop.goods.slice(FIRST_GOODS)
  const newLuck = sameLuck(8)
  fillWarehouses(shop, newGoods, newLuck, today - 36 * DAY)
  const named = [...shop.members]
  regulars(shop, skusOf(newGoods), today - 36 * DAY)

  for (let day = 30; day >= 0; day--) {
    if (day) settle(shop, customer(shop, newLuck, skusOf(newGoods), today - day * DAY + 10 * HOUR, []))
    // From ten to nine; today what has passed of it, so that there are sales at any hour.
    const [from, to] = day ? [today - day * DAY + 10 * HOUR, today - day * DAY + 21 * HOUR] : [today, Date.now()]
    const times = Array.from({ length: 6 + luck.upTo(8) }, () => from! + luck.upTo(to! - from!))
    for (const time of times.sort((a, b) => a - b)) {
      const order = customer(shop, luck, skus, time, named)
      const sale =
        order.payments[0]!.accountId === SCAN
          ? settleByScan(shop, order, '130000000000000000').document
          : settle(shop, order)
      if (!luck.upTo(25)) bringBack(shop, order, sale, Math.min(time + HOUR, Date.now()))
    }
  }
  lastDays(shop, today)
  hold(shop, customer(shop, luck, skus, Date.now() - 600_000, named))
  sellOut(shop)
  return shop
}

let model: { opened: string; shop: Shop } | undefined
/** Shops that open in the same minute have the same past: a copy is there in a third of the time. */
export function openShop(): Shop {
  const opened = new Date().toString().replace(/:\d\d /, ' ')
  if (model?.opened !== opened) model = { opened, shop: liveThroughMonth() }
  return structuredClone(model.shop)
}
