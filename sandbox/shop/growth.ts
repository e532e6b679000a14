import { withCheckDigit } from './assortment.ts'
import { purchase } from './books.ts'
import { priced } from './history.ts'
import { addMembers } from './members.ts'
import { cents, nextId, paper } from './papers.ts'
import type { Goods, Sale, Shop, WarehouseKey } from './types.ts'

/* Shops as large as no one would write them down, for tries and benches. */

const DAY = 86_400_000
const LOT = 1000

/** Another season of what the shop sells already, with codes of its own. */
function styleLike(shop: Shop, sample: Goods, place: number): Goods {
  const id = nextId(shop)
  const barcode = () => withCheckDigit(`691${String(nextId(shop)).padStart(9, '0')}`)
  return {
    ...sample,
    id,
    name: `${sample.name} ${place}款`,
    goodsSn: `N${100_000 + place}`,
    barCode: barcode(),
    skus: sample.skus.map((sku) => ({ ...sku, id: nextId(shop), goodId: id, skuBarCode: barcode() })),
    createTime: Date.now() - (place % 700) * DAY
  }
}

/** More goods, bought some thousand at a time; every fourth lot fills the common warehouse too. */
function addGoods(shop: Shop, count: number) {
  const samples = [...shop.goods]
  const added = Array.from({ length: count }, (_, place) => styleLike(shop, samples[place % samples.length]!, place))
  shop.goods.push(...added)
  for (let from = 0; from < count; from += LOT) {
    const lines = added
      .slice(from, from + LOT)
      .flatMap(({ goodsSn, skus, factoryPrice }) =>
        skus.map(({ colorId, sizeId }, place) =>
          priced({ goodsSn, colorId: Number(colorId), sizeId: Number(sizeId) }, 1 + (place % 9), cents(factoryPrice))
        )
      )
    const buy = (warehouse: WarehouseKey) =>
      purchase(shop, { kind: 'purchase', warehouse, supplierId: 1, userId: 3, payments: [], lines })
    buy('1-1')
    if (!((from / LOT) % 4)) buy('0-3')
  }
}

/** A year of sales like those of last month. What they sold has come and gone since: stock stays as it is. */
function addSales(shop: Shop, count: number) {
  const samples = shop.documents.filter(
    (document): document is Sale => document.kind === 'sale' && document.state === 2
  )
  const now = Date.now()
  for (let place = 0; place < count; place++) {
    const sample = samples[place % samples.length]!
    shop.documents.push({ ...sample, ...paper(shop, 'LS', now - (place % 365) * DAY) })
  }
}

const ADD = { goods: addGoods, members: addMembers, documents: addSales }
type Kind = keyof typeof ADD

/** Adds what is missing to so many goods, members or documents. */
export function grow(shop: Shop, wanted: Partial<Record<Kind, number>>) {
  for (const kind of Object.keys(ADD) as Kind[]) {
    const missing = (wanted[kind] ?? 0) - shop[kind].length
    if (missing > 0) ADD[kind](shop, missing)
  }
}
