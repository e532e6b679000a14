import type { Cents, Shop, Sku, Stock, WarehouseKey } from './types.ts'

/* Stock, points and balances: each change names the document behind it, so that it can be taken back. */

/** The article number of goods that have none, and no stock. */
export const CODELESS = '9999999999999'

export const skuKey = ({ goodsSn, colorId, sizeId }: Sku) => `${goodsSn}-${colorId}-${sizeId}`
/** A warehouse that several shops use has one stock. */
const stockKey = (warehouse: WarehouseKey, sku: Sku) => `${warehouse.split('-')[1]}/${skuKey(sku)}`

/** Nothing where the SKU has never been. */
export const stockRecord = (shop: Shop, warehouse: WarehouseKey, sku: Sku): Stock | undefined =>
  shop.stock.get(stockKey(warehouse, sku))

export const stockOf = (shop: Shop, warehouse: WarehouseKey, sku: Sku): Stock =>
  stockRecord(shop, warehouse, sku) ?? { onHand: 0, available: 0 }

interface Cause {
  sn: string
  time: number
}

export function moveStock(
  shop: Shop,
  { sn, time }: Cause,
  warehouse: WarehouseKey,
  { goodsSn, colorId, sizeId }: Sku,
  onHand: number,
  available = onHand
) {
  const sku = { goodsSn, colorId, sizeId }
  if (goodsSn === CODELESS || (!onHand && !available)) return
  const before = stockOf(shop, warehouse, sku)
  const stock = { onHand: before.onHand + onHand, available: before.available + available }
  shop.stock.set(stockKey(warehouse, sku), stock)
  shop.movements.push({ ...sku, sn, time, warehouse, onHand, available })
}

export const findMember = (shop: Shop, id: number) => shop.members.find((member) => member.id === id)

/** Why points come and go, by the ledger's numbers. */
export const POINTS = {
  OPENING: 0,
  SALE: 1,
  RETURN: 2,
  EDITED: 3,
  CLEARED: 5,
  RECHARGE: 8,
  SPENT: 12,
  GIVEN_BACK: 16,
  OFFER: 19
}
/** What an undone document's records are followed by. */
const UNDONE: Record<number, number> = {
  [POINTS.SALE]: 15,
  [POINTS.SPENT]: 16,
  [POINTS.RETURN]: 17,
  [POINTS.GIVEN_BACK]: POINTS.SPENT,
  [POINTS.RECHARGE]: 18,
  [POINTS.OFFER]: 18
}

export function addPoints(shop: Shop, { sn, time }: Cause, memberId: number, points: number, type: number) {
  const member = findMember(shop, memberId)
  if (!member || !points) return
  member.points += points
  shop.pointRecords.push({ sn, time, memberId, points, type })
}

export function addBalance(shop: Shop, { sn, time }: Cause, memberId: number, principal: Cents, gift: Cents) {
  const member = findMember(shop, memberId)
  if (!member || (!principal && !gift)) return
  member.principal += principal
  member.gift += gift
  shop.balanceRecords.push({ sn, time, memberId, principal, gift, left: member.principal + member.gift })
}

/** The opposite of everything that the document has done. */
export function takeBack(shop: Shop, sn: string) {
  const cause = { sn, time: Date.now() }
  const ofDocument = (entry: Cause) => entry.sn === sn
  for (const entry of shop.movements.filter(ofDocument))
    moveStock(shop, cause, entry.warehouse, entry, -entry.onHand, -entry.available)
  for (const entry of shop.pointRecords.filter(ofDocument))
    addPoints(shop, cause, entry.memberId, -entry.points, UNDONE[entry.type] ?? POINTS.EDITED)
  for (const entry of shop.balanceRecords.filter(ofDocument))
    addBalance(shop, cause, entry.memberId, -entry.principal, -entry.gift)
}
