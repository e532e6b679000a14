import { computed, shallowRef } from 'vue'
import type { StorehouseOption } from '@/api/company'
import type { Id } from '@/api/replies'
import type { Amount } from '@/core/base/money'
import type { PayingAccount } from '@/core/trade/payments'
import type { SaleHeader } from '@/core/trade/saleRequest'
import { signedInSaler } from './defaultSaler'

/** What stands over the goods of a sale. Totals and the amount to collect are worked out: see amounts.ts. */
export interface OrderDetail extends Omit<SaleHeader, 'finalTotalAmount' | 'depot'> {
  /** The warehouse; without one nothing can be sold. */
  depot: Pick<StorehouseOption, 'val' | 'text' | 'storeId'> | null
  /** Points taken for money. */
  score: Amount
  scoreAmount: Amount
  /** The accounts that pay. */
  payment: PayingAccount[]
  saler: { id: Id; name: string }
  /** Of the points settings. */
  asAmountPromotionId?: Id
  /** 1: held. */
  state?: number
}

const fresh = (depot: OrderDetail['depot']): OrderDetail => ({
  discount: 100,
  otherCost: '',
  score: 0,
  scoreAmount: 0,
  wipeZero: '',
  payment: [],
  depot,
  ...signedInSaler()
})

/** Which document of the backend this sale is. */
export type DocumentIds = Pick<SaleHeader, 'id' | 'ordersSn' | 'optimisticLockVersion'>

export function useOrderDetail() {
  const orderDetail = shallowRef(fresh(null))
  /** Where the till sells from, unless a sale has brought a warehouse of its own. Nothing until one is chosen. */
  let ofTill: OrderDetail['depot'] | undefined
  const update = (change: Partial<OrderDetail>) => void (orderDetail.value = { ...orderDetail.value, ...change })
  return {
    orderDetail,
    update,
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
export type Header = ReturnType<typeof useOrderDetail>
