import type * as account from '../src/api/account.ts'
import type * as attributes from '../src/api/attributes.ts'
import type * as company from '../src/api/company.ts'
import type * as content from '../src/api/content.ts'
import type * as documents from '../src/api/documents.ts'
import type * as goods from '../src/api/goods.ts'
import type * as members from '../src/api/members.ts'
import type * as printing from '../src/api/printing.ts'
import type * as register from '../src/api/register.ts'
import type * as reports from '../src/api/reports.ts'
import type * as session from '../src/api/session.ts'
import type * as stock from '../src/api/stock.ts'
import type * as suppliers from '../src/api/suppliers.ts'
import type { Call } from './http.ts'

type Api = typeof account &
  typeof attributes &
  typeof company &
  typeof content &
  typeof documents &
  typeof goods &
  typeof members &
  typeof printing &
  typeof register &
  typeof reports &
  typeof session &
  typeof stock &
  typeof suppliers

type Promised<Name extends keyof Api> = Api[Name] extends (...args: never) => Promise<infer Reply> ? Reply : never

type Names<T> = T extends unknown ? keyof T : never
type Field<T, Key> = T extends unknown ? (Key extends keyof T ? T[Key] : never) : never

/** Where a reply has fields that the app doesn't know. Most are optional there, so that a wrong name would go unseen. */
type Strange<Sent, Reply> = [Names<Reply>] extends [never]
  ? never
  : Sent extends readonly (infer Row)[]
    ? Strange<Row, NonNullable<Field<NonNullable<Reply>, number>>>
    : Sent extends object
      ? {
          [Key in keyof Sent & string]-?: Key extends Names<Reply>
            ? `${Key}.${Strange<Sent[Key], NonNullable<Field<Reply, Key>>>}`
            : Key
        }[keyof Sent & string]
      : never
type Checked<Sent, Reply> = [Strange<Sent, Reply>] extends [never]
  ? unknown
  : `src/api/ doesn't know ${Strange<Sent, Reply>}`

/**
 * Answers this function of `src/api/` with the reply that it promises there. What only the backend knows goes along
 * behind a cast: `shop.company as CompanyInfo`.
 */
export const answers =
  <Name extends keyof Api, Sent extends Promised<Name>, Caller = Call>(
    _name: Name,
    handler: ((call: Caller) => Sent | Promise<Sent>) & Checked<Sent, NonNullable<Promised<Name>>>
  ) =>
  (call: Caller): unknown =>
    handler(call)
