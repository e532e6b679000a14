import { refuse } from '../refusal.ts'
import { CODELESS } from './ledgers.ts'
import type { Cents, Document, Shop } from './types.ts'

/** What whoever writes a document gives; the rest comes with its number. */
export type Given<T extends Document> = Omit<T, 'id' | 'sn' | 'version' | 'state' | 'time' | 'lines'> & {
  time?: number
}

export const sum = <T>(list: T[], value: (row: T) => number) => list.reduce((total, row) => total + value(row), 0)

/** The name of a record or a person. */
export function nameIn(list: { id: number; name?: string; realName?: string }[], id: unknown) {
  const row = list.find((one) => one.id === Number(id))
  return row?.name ?? row?.realName
}

/** An amount dealt out by weight, to the cent. */
export function deal(amount: Cents, weights: number[]): Cents[] {
  const whole = sum(weights, Number)
  let reached = 0
  let dealt = 0
  return weights.map((weight) => {
    reached += weight
    const share = whole ? Math.round((amount * reached) / whole) - dealt : 0
    dealt += share
    return share
  })
}

export const cents = (yuan: unknown): Cents => Math.round(Number(yuan || 0) * 100)

/** An amount as it travels, and as it is printed. */
export const yuan = (cents: Cents) => (cents / 100).toFixed(2)

export const nextId = (shop: Shop) => ++shop.lastId

/** A new document's own fields. Its number tells the kind, the day and its place. */
export function paper(shop: Shop, prefix: string, time = Date.now()) {
  const date = new Date(time)
  const day = (date.getFullYear() * 100 + date.getMonth() + 1) * 100 + date.getDate()
  const id = nextId(shop)
  return { id, sn: `${prefix}${day}${String(id).padStart(6, '0')}`, version: 1, state: 2 as const, time }
}

export const findDocument = (shop: Shop, sn: string) =>
  shop.documents.find((document) => document.sn === sn) ?? refuse('找不到单据信息')

export function checkGoods(shop: Shop, lines: { goodsSn: string; quantity: number }[]) {
  if (!lines.length) refuse('请选择商品')
  if (lines.some(({ quantity }) => !Number.isInteger(quantity) || quantity <= 0)) refuse('商品数量有误')
  const known = new Set([CODELESS, ...shop.goods.map(({ goodsSn }) => goodsSn)])
  const gone = lines.filter(({ goodsSn }) => !known.has(goodsSn)).map(({ goodsSn }) => goodsSn)
  if (gone.length) refuse(`商品${gone.join('、')}已失效`, 12001, gone)
}
