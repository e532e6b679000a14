import { computed, shallowRef } from 'vue'
import type { StorehouseOption } from '@/api/company'
import type { Id } from '@/api/replies'
import type { Amount } from '@/core/base/money'
import type { PayingAccount } from '@/core/trade/payments'
import type { SaleHeader } from '@/core/trade/saleRequest'
import { signedInSaler } from '@/terms/defaultSaler'

/** What stands over the goods of a sale. Totals and the amount to collect are worked out: see amounts.ts. */
export interface OrderDetail extends Omit<SaleHeader, 'finalTotalAmount' | 'depot'> {
  /** The warehouse; without one nothing can be sold. */
  depot: Pick<StorehouseOption, 'val' | 'text' | 'storeId'> | null
  /** Points taken for money. */
  score: Amount
  scoreAmount: Amount
  /** Codes of the coupons that a hand has left chosen; nothing while the till chooses by itself. */
  chosenCoupons?: string[]
  /** Code of the one that goods were added for: it comes before all others as long as it can be used. */
  reachedCoupons?: string[]
  /** Codes of those that the order was held with: as far as they can be used, they come before the till's own choice. */
  draftSaveCouponCode?: string[]
  /** The accounts that pay. */
  payment: PayingAccount[]
  saler: { id: Id; name: string }
  /** Of the points settings. */
  asAmountPromotionId?: Id
  /** 1: held. */
  state?: number
}

/** What is taken of a member's own is neither the next member's nor the next sale's. */
export const NOTHING_OF_MEMBER = {
  score: 0,
  scoreAmount: 0,
  chosenCoupons: undefined,
  reachedCoupons: undefined,
  draftSaveCouponCode: undefined
} satisfies Partial<OrderDetail>

const fresh = (depot: OrderDetail['depot']): OrderDetail => ({
  discount: 100,
  otherCost: '',
  ...NOTHING_OF_MEMBER,
  wipeZero: '',
  payment: [],
  depot,
  ...signedInSaler()
})

/** Which document of the backend this sale is. */
export type DocumentIds = Pick<SaleHeader, 'id' | 'ordersSn' | 'optimisticLockVersion'>

/** What holds on when the sale form is closed: the document that the backend has made, and the choice of coupons. */
export const keptFromForm = ({ id, ordersSn, optimisticLockVersion, chosenCoupons, reachedCoupons }: OrderDetail) => ({
  id,
  ordersSn,
  optimisticLockVersion,
  chosenCoupons,
  reachedCoupons
})

export function useHeader() {
  const orderDetail = shallowRef(fresh(null))
  /** Where the till sells from, unless a sale has brought a warehouse of its own. Nothing until one is chosen. */
  let ofTill: OrderDetail['depot'] | undefined
  const update = (change: Partial<OrderDetail>) => void (orderDetail.value = { ...orderDetail.value, ...change })
  return {
    orderDetail,
    update,
    depotOfTill: () => ofTill,
    /** This sale and those that follow leave from here. */
    chooseDepot(depot: OrderDetail['depot']) {
      ofTill = depot
      update({ depot })
    },
    /** A new header, for the till's own warehouse. */
    initOrderDetail: () => void (orderDetail.value = fresh(ofTill === undefined ? orderDetail.value.depot : ofTill)),
    /** The sale as the backend knows it from now on; nothing for a new document. */
    setDocument: ({ id, ordersSn, optimisticLockVersion }: DocumentIds = {}) =>
      update({ id, ordersSn, optimisticLockVersion }),
    storehouse: computed(() => (orderDetail.value.depot?.val ? orderDetail.value.depot : null)),
    storeId: computed(() => orderDetail.value.depot?.storeId ?? 0)
  }
}
export type Header = ReturnType<typeof useHeader>
