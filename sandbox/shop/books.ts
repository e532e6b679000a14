import { refuse } from '../refusal.ts'
import { findMember, moveStock, skuKey, stockOf, takeBack } from './ledgers.ts'
import { checkGoods, findDocument, nextId, paper, type Given } from './papers.ts'
import { saleLineOf } from './sales.ts'
import type { Purchase, Shop, Stocktake, Transfer } from './types.ts'

/*
 * The books: every document moves stock, money, points and balances through here, and an undo takes all of it back.
 * What is refused is refused before anything has changed.
 */

export { askTrade, deleteHeld, hold, recharge, settle, settleByScan, ship, type Order } from './sales.ts'

type With<T, Line> = T & { lines: Line[] }

/** Goods come from a supplier or go back to one. */
export function purchase(shop: Shop, given: With<Given<Purchase>, Omit<Purchase['lines'][number], 'id'>>) {
  checkGoods(shop, given.lines)
  const isReturn = given.kind === 'purchaseReturn'
  const lines = given.lines.map((line) => ({ ...line, id: nextId(shop) }))
  const document: Purchase = { ...given, ...paper(shop, isReturn ? 'JT' : 'JH', given.time), lines }
  shop.documents.push(document)
  for (const line of lines)
    moveStock(shop, document, document.warehouse, line, isReturn ? -line.quantity : line.quantity)
  return document
}

/** Stock becomes what was counted. What a count of the whole warehouse doesn't name is not there. */
export function countStock(shop: Shop, given: With<Given<Stocktake>, Omit<Stocktake['lines'][number], 'before'>>) {
  const counted = new Set(given.lines.map(skuKey))
  const skus = shop.goods.flatMap(({ goodsSn, skus: list }) =>
    list.map(({ colorId, sizeId }) => ({ goodsSn, colorId: Number(colorId), sizeId: Number(sizeId), counted: 0 }))
  )
  const onHand = (sku: (typeof skus)[number]) => stockOf(shop, given.warehouse, sku).onHand
  const missing = given.whole ? skus.filter((sku) => !counted.has(skuKey(sku)) && onHand(sku)) : []
  const lines = [...given.lines, ...missing].map((line) => ({ ...line, before: onHand(line) }))
  const document: Stocktake = { ...given, ...paper(shop, 'PD', given.time), lines }
  shop.documents.push(document)
  for (const line of lines) moveStock(shop, document, document.warehouse, line, line.counted - line.before)
  return document
}

export function transfer(
  shop: Shop,
  given: With<Given<Transfer>, Omit<Transfer['lines'][number], 'before' | 'beforeThere'>>
) {
  checkGoods(shop, given.lines)
  if (given.warehouse === given.to) refuse('调出仓库和调入仓库不能相同')
  const lines = given.lines.map((line) => ({
    ...line,
    before: stockOf(shop, given.warehouse, line).onHand,
    beforeThere: stockOf(shop, given.to, line).onHand
  }))
  const document: Transfer = { ...given, ...paper(shop, 'DB', given.time), lines }
  shop.documents.push(document)
  for (const line of lines) {
    moveStock(shop, document, document.warehouse, line, -line.quantity)
    moveStock(shop, document, document.to, line, line.quantity)
  }
  return document
}

/** Everything that the document has moved goes back. */
export function undo(shop: Shop, sn: string) {
  const document = findDocument(shop, sn)
  if (document.state !== 2) refuse(document.state === 9 ? '单据已撤销' : '单据还没有提交')
  if (shop.documents.some((other) => other.kind === 'return' && other.saleSn === sn && other.state === 2))
    refuse('单据已有关联的退货单，请先撤销退货单')
  if (document.kind === 'recharge') {
    const { principal = 0, gift = 0 } = findMember(shop, document.memberId) ?? {}
    if (principal < document.amount || gift < document.gift) refuse('充值金额已被使用，不能撤销')
    shop.coupons = shop.coupons.filter((coupon) => coupon.usedBy || !document.coupons?.includes(coupon))
  }
  if (document.kind === 'return')
    for (const line of document.lines) {
      const sold = saleLineOf(shop, document, line)
      if (sold) sold.returned -= line.quantity
    }
  takeBack(shop, sn)
  for (const coupon of shop.coupons) if (coupon.usedBy === sn) delete coupon.usedBy
  document.state = 9
  document.version++
  return document
}
