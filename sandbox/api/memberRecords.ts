import type { ClientRecordQuery } from '../../src/api/members.ts'
import { needs, ok, rows, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { refuse } from '../refusal.ts'
import { nameIn, sum } from '../shop/papers.ts'
import { CASHBACK_RECEIPT } from '../shop/rebates.ts'
import type { Cents, Document, Recharge, Sale, Shop } from '../shop/types.ts'
import { settledPayments } from './documentRecords.ts'

/*
 * A member's ledger: what each document has brought the shop, and what it did to the balance. Cashback has rows of its
 * own.
 */

const RECORD = '/admin/inner/finance/banlance/record/'

const ITEMS = {
  sale: { businessItem: 31, accountItemName: '销售收入' },
  return: { businessItem: 32, accountItemName: '销售退货' },
  recharge: { businessItem: 6, accountItemName: '会员充值' }
}

/** What the shop holds for its members is a debt: balances are negative. */
const owed = (amount: Cents) => (amount ? -amount / 100 : 0)

function ledgerOf(shop: Shop, memberId: number) {
  const changes = shop.balanceRecords.filter((record) => record.memberId === memberId)
  const isOwn = (document: Document): document is Sale | Recharge =>
    document.kind in ITEMS && 'memberId' in document && document.memberId === memberId && document.state === 2
  const cashback = changes
    .filter(({ sn }) => sn.startsWith(CASHBACK_RECEIPT))
    .map(({ sn, time, principal, gift, left }) => ({
      businessItem: 7,
      accountItemName: '消费返现',
      businessSn: sn,
      businessUserId: undefined,
      businessUserName: '',
      accountName: '',
      createTime: time,
      realAmount: 0,
      balanceDueAmount: owed(principal + gift),
      oppositeSideBalance: owed(left),
      oppositeSideId: memberId
    }))
  const booked = shop.documents.filter(isOwn).map((document) => {
    const { sn, time, payments, kind } = document
    const paid = kind === 'recharge' ? payments : settledPayments(shop, document)
    const [salerId] = kind === 'recharge' ? [document.salerId] : document.salespeople.map(({ id }) => id)
    const change = changes.filter((record) => record.sn === sn)
    return {
      ...ITEMS[kind],
      businessSn: sn,
      businessUserId: salerId,
      businessUserName: nameIn(shop.users, salerId),
      accountName: nameIn(shop.accounts, (paid[0] ?? payments[0])?.accountId),
      createTime: time,
      realAmount: sum(paid, ({ amount }) => amount) / 100,
      balanceDueAmount: owed(sum(change, ({ principal, gift }) => principal + gift)),
      oppositeSideBalance: owed((change.at(-1) ?? changes.filter((record) => record.time < time).at(-1))?.left ?? 0),
      oppositeSideId: memberId
    }
  })
  return [...cashback, ...booked]
}

export const memberRecords: Endpoints = {
  '/admin/inner/finance/banlance/record/clientRecordPageList.ac': needs(
    'clientFinanceManView',
    answers('getClientRecordPageList', (call: Call<ClientRecordQuery>) => {
      const { oppositeSideId, businessItem, businessUserId, createTimeBegin = '', createTimeEnd = '' } = call.body
      const found = ledgerOf(call.shop, Number(oppositeSideId)).filter(
        (record) =>
          !(record.createTime < Date.parse(createTimeBegin) || record.createTime > Date.parse(createTimeEnd)) &&
          (!businessItem || record.businessItem === Number(businessItem)) &&
          (!businessUserId || record.businessUserId === Number(businessUserId))
      )
      const page = rows(found, call)
      return { ...ok(), data: { ...page, rows: page.rows.map(({ businessUserId: _id, ...record }) => record) } }
    })
  ),
  [`${RECORD}getClientRecord.ac`]: answers(
    'getClientRecord',
    ({ shop, body }: Call<{ businessSn: string; oppositeSideId: unknown }>) => {
      const record = ledgerOf(shop, Number(body.oppositeSideId)).find(
        ({ businessSn }) => businessSn === body.businessSn
      )
      const document = shop.documents.find(({ sn }) => sn === body.businessSn)
      if (!record || document?.kind !== 'recharge') return refuse('找不到充值记录')
      const { businessUserId: _id, ...facts } = record
      return ok({
        ...facts,
        handlerName: nameIn(shop.users, document.userId),
        giftAmount: document.isDiscount ? 0 : document.gift / 100,
        discountAmount: document.isDiscount ? document.gift / 100 : 0
      })
    }
  )
}
