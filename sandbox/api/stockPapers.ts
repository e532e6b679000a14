/*
 * Shared by the papers that move or count stock: finding them, naming what they contain and
 * undoing them. The helpers rely on warehouse keys of the form shop-warehouse, of which idOf takes
 * the second part and listed the first.
 */
import { ok, type Call } from '../http.ts'
import { refuse } from '../refusal.ts'
import { undo } from '../shop/books.ts'
import { findDocument, nameIn } from '../shop/papers.ts'
import { worksIn } from '../shop/people.ts'
import { findGoods } from '../shop/ranges.ts'
import type { Document, Purchase, Shop, Sku, Stocktake, Transfer } from '../shop/types.ts'

/* What the documents about stock have in common. */

/** A warehouse's number, which stands behind that of its shop. */
export const idOf = (warehouse: string) => Number(warehouse.split('-')[1])
export const storehouseName = (shop: Shop, warehouse: string) => nameIn(shop.warehouses, idOf(warehouse))
/**
 * Nothing asked, or 0, fits every id; otherwise '12' fits 12.
 */
export const isFor = (asked: unknown, id: number) => !asked || Number(asked) === id

/**
 * State and both times are needed in practice: a missing one turns into NaN, which fails each
 * comparison and leaves the list empty.
 */
interface Asked {
  state?: unknown
  sn?: string
  from?: unknown
  to?: unknown
  userId?: unknown
}
type Stocked = Purchase | Stocktake | Transfer
/** Documents of a kind, as every list of them asks; those of shops where the user doesn't work stay out. */
export const listed = <Kind extends Stocked['kind']>(call: Pick<Call, 'shop' | 'user'>, wanted: Kind, asked: Asked) =>
  call.shop.documents
    .filter((document): document is Stocked & { kind: Kind } => document.kind === wanted)
    .filter(
      ({ state, sn, time, userId, warehouse }) =>
        state === Number(asked.state) &&
        sn.includes(asked.sn ?? '') &&
        time >= new Date(String(asked.from)).getTime() &&
        time <= new Date(String(asked.to)).getTime() &&
        isFor(asked.userId, userId) &&
        worksIn(call.user, warehouse.split('-')[0])
    )

export function namesOf(shop: Shop, { goodsSn, colorId, sizeId }: Sku) {
  const goods = findGoods(shop, goodsSn)
  // A SKU that no longer exists leaves the colour and size names undefined, while the line itself
  // is still shown.
  const sku = goods?.skus.find((one) => Number(one.colorId) === colorId && Number(one.sizeId) === sizeId)
  return { goodsSn, goodName: goods?.name ?? '', colorName: sku?.colorName, sizeName: sku?.sizeName }
}

export const destroy =
  (kind: Document['kind'], sn: (query: Call['query']) => string | undefined) =>
  ({ shop, query }: Call) => {
    // Checked before undoing, so a number of another kind changes nothing.
    if (findDocument(shop, sn(query) ?? '').kind !== kind) refuse('找不到单据信息')
    undo(shop, sn(query)!)
    return ok()
  }
