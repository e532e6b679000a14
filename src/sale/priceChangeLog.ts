import type { Member } from '@/api/members'
import type { Amount } from '@/core/base/money'
import type { CartLine, SkuKey } from '@/core/trade/types'
import type { OrderDetail } from './orderDetail'

/* How the prices of a sale came about: picked by the till, typed by the cashier, put right before the sale. */

type PriceOperation =
  'autoPriceSelect' | 'changePrice' | 'changeTruePrice' | 'changeDiscount' | 'autoFixPrice' | 'getWholeOrderDiscount'

type LoggedSku = SkuKey & { price?: Amount; truePrice?: Amount; discount?: Amount; quantity?: number }

interface PriceChange {
  oldSku?: LoggedSku
  newSku?: LoggedSku
  orderDetail?: Partial<OrderDetail>
  clientDetail?: Partial<Member>
  source?: string
  extra?: object
}

interface SoldGoods {
  ordersSn?: string
  orderDetail?: Partial<OrderDetail>
  clientDetail?: Partial<Member>
  skuList?: LoggedSku[]
  cartList?: CartLine[]
}

export function recordPriceChange(_operation: PriceOperation, _change: PriceChange) {}
export function flushPriceChangeLog(_sold: SoldGoods) {}
export function clearPriceChangeLog() {}
