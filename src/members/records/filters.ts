import type { Id } from '@/api/replies'

const ofSales = { salerId: '' as Id, storehouseId: '' as Id }

/** What the panes over a member's records choose from, before anything is chosen. Their lists are asked by the same. */
export const NO_FILTER = {
  orders: { ...ofSales, accountId: '' as Id, payType: '' },
  goods: { ...ofSales, categoryId: '' as Id, blandId: '' as Id },
  recharges: { businessItem: '', businessUserId: '' as Id }
}
