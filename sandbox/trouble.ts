import { refuse } from './refusal.ts'
import type { Shop } from './shop/types.ts'

/** The last digits of payment codes. */
const CUSTOMERS = { pays: '1', confirms: '2', declines: '3', waits: '4' }

/** What goes wrong with the next request. */
export interface Trouble {
  /** A part of its path; otherwise any request. */
  path?: string
  /** Ms until the backend gets it, and until its answer goes out. */
  arrivesLate?: number
  answersLate?: number
  /** The connection breaks: nothing was booked, or all was. */
  lost?: 'before' | 'after'
  /** The request is refused, with what the till is told for this reason. */
  refusal?: Refusal
  /** What the customer does who pays by scan, whatever the code: see the README. */
  customer?: keyof typeof CUSTOMERS
  /** How many requests; one unless told. */
  times?: number
}

interface SaleFields {
  goods?: string
  authCode?: string
}

/** Refusals that the till knows by their number or text. */
const REFUSALS = {
  vouchers: () => refuse('抖音券核销失败', 11001, []),
  goods: ({ goods = '[]' }: SaleFields) => {
    const [first] = JSON.parse(goods) as { goodsSn: string }[]
    refuse('商品已失效', 12001, first ? [first.goodsSn] : [])
  },
  deleted: () => refuse('找不到单据信息'),
  rights: () => refuse('权限不足，请联系贵公司负责人授权', 1401, undefined, 403),
  broken: () => refuse('', 500, undefined, 500)
}
type Refusal = keyof typeof REFUSALS

/** The connection broke: whoever asked never learns more. */
export class LostReply extends Error {}

const waiting = new WeakMap<Shop[], Trouble[]>()

/** A profile's companies stand for the profile. */
export function makeTrouble(companies: Shop[], trouble: Trouble) {
  waiting.set(companies, [...(waiting.get(companies) ?? []), { ...trouble }])
}
export const endTrouble = (companies: Shop[]) => void waiting.delete(companies)

function nextTrouble(companies: Shop[], path: string): Trouble {
  const troubles = waiting.get(companies) ?? []
  const trouble = troubles.find((one) => path.includes(one.path ?? ''))
  if (!trouble) return {}
  trouble.times = (trouble.times ?? 1) - 1
  if (trouble.times < 1) troubles.splice(troubles.indexOf(trouble), 1)
  return trouble
}

const pass = (ms?: number) => ms && new Promise((resolve) => setTimeout(resolve, ms))

/** Answers a request as well as today's troubles allow. */
export async function withTrouble<Reply>(
  companies: Shop[],
  path: string,
  body: SaleFields,
  answer: () => Reply | Promise<Reply>
): Promise<Reply> {
  const { arrivesLate, answersLate, lost, refusal, customer } = nextTrouble(companies, path)
  await pass(arrivesLate)
  if (lost === 'before') throw new LostReply()
  if (refusal) REFUSALS[refusal](body)
  if (customer) body.authCode = body.authCode?.replace(/.$/, CUSTOMERS[customer])
  const reply = await answer()
  await pass(answersLate)
  if (lost) throw new LostReply()
  return reply
}
