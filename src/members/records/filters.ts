import type { Id, PageQuery } from '@/api/replies'

const ofSales = { salerId: '' as Id, storehouseId: '' as Id }

/** What the panes over a member's records choose from, before anything is chosen. The lists are asked by the same. */
export const NO_FILTER = {
  orders: { ...ofSales, accountId: '' as Id, payType: '' },
  goods: { ...ofSales, categoryId: '' as Id, blandId: '' as Id },
  recharges: { businessItem: '', businessUserId: '' as Id }
}

/** What was sold to the member, at this till and elsewhere. */
export type SoldFilter<Kind extends 'orders' | 'goods'> = Partial<(typeof NO_FILTER)[Kind]> &
  Pick<PageQuery, 'sidx' | 'sord'> & {
    clientId: Id
    beginTime: Date
    endTime: Date
    sourceTerminal: number | ''
  }
