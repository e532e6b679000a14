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
  const update = (change: Partial<OrderDetail>) => void (orderDetail.value = { ...orderDetail.value, ...change })
  return {
    orderDetail,
    update,
    /** A new header for the same warehouse. */
    initOrderDetail: () => void (orderDetail.value = fresh(orderDetail.value.depot)),
    /** The sale as the backend knows it from now on; nothing for a new document. */
    setDocument: ({ id, ordersSn, optimisticLockVersion }: DocumentIds = {}) =>
      update({ id, ordersSn, optimisticLockVersion }),
    storehouse: computed(() => (orderDetail.value.depot?.val ? orderDetail.value.depot : null)),
    storeId: computed(() => orderDetail.value.depot?.storeId ?? 0)
  }
}
export type Header = ReturnType<typeof useOrderDetail>
