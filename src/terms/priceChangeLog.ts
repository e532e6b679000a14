import type { Member } from '@/api/members'
import type { Id } from '@/api/replies'
import { type Amount, isGiven, money } from '@/core/base/money'
import { skuKey } from '@/core/trade/cart'
import { autoPriceSelect } from '@/core/trade/prices'
import type { CartLine, CartSku, SkuKey } from '@/core/trade/types'
import { appStore } from '@/core/store'
import { sendInBatches } from './logBatches'

/* How the prices of a sale came about: picked by the till, typed by the cashier, put right before the sale. */

type PriceOperation =
  | 'autoPriceSelect'
  | 'changePrice'
  | 'changeTruePrice'
  | 'changeDiscount'
  | 'autoFixPrice'
  | 'getWholeOrderDiscount'

type LoggedSku = SkuKey & { price?: Amount; truePrice?: Amount; discount?: Amount; quantity?: number } & Partial<
    Pick<CartSku, 'isGift' | 'promotionId' | 'promotionActivity' | 'retailPriceArea'>
  >

interface LoggedSale {
  ordersSn?: string
  saler?: { id: Id; name: string }
  discount?: Amount
  wipeZero?: Amount
  scoreAmount?: Amount
  finalTotalAmount?: Amount
}

interface PriceChange {
  oldSku?: LoggedSku
  newSku?: LoggedSku
  orderDetail?: LoggedSale
  clientDetail?: Partial<Member>
  source?: string
  extra?: object
}

interface SoldGoods {
  ordersSn?: string
  orderDetail?: LoggedSale
  clientDetail?: Partial<Member>
  skuList?: LoggedSku[]
  cartList?: CartLine[]
}

const TOPIC = 'ali_retail_sale_price_change'
const AUTOMATIC = 'autoPriceSelect'
const MOST_EVENTS = 50
const MOST_AUTOMATIC = 10
const LAST_NUMBER = 99_999_999

type LoggedEvent = Record<string, unknown> & { operation: PriceOperation }

const fresh = () => ({ events: [] as LoggedEvent[], dropped: 0, droppedManual: 0, flag: 0 })
/** What happened since the last sale. */
let session = fresh()

const isAutomatic = ({ operation }: LoggedEvent) => operation === AUTOMATIC
const isEqualNumber = (one: Amount, other: Amount) => money(one).eq(money(other))
const keyOf = (event: LoggedEvent) => skuKey(event as unknown as SkuKey)

const who = ({ orderDetail, clientDetail }: Pick<PriceChange, 'orderDetail' | 'clientDetail'>) => ({
  salerId: orderDetail?.saler?.id ?? '',
  salerName: orderDetail?.saler?.name ?? '',
  clientId: clientDetail?.id ?? 0,
  clientName: clientDetail?.clientName ?? clientDetail?.name ?? ''
})

export const snapshotSku = (sku?: LoggedSku) => {
  if (!sku) return {}
  const { goodsSn, colorId, sizeId, price, truePrice, discount, quantity } = sku
  return { goodsSn, colorId, sizeId, price, truePrice, discount, quantity }
}
const flatSku = (sku: LoggedSku, goodsSn = sku.goodsSn) => ({
  ...(snapshotSku(sku) as LoggedSku),
  goodsSn,
  isGift: sku.isGift ? 1 : 0,
  promotionId: sku.promotionId ?? sku.promotionActivity?.id ?? null
})
export const flattenCartSkus = (cart: CartLine[] = []) =>
  cart.flatMap(({ goodsSn, skuList }) => skuList.map((sku) => flatSku(sku, goodsSn)))

function eventOf(operation: PriceOperation, change: PriceChange): LoggedEvent {
  const { oldSku, newSku, orderDetail, source = '', extra = {} } = change
  const { goodsSn, colorId, sizeId } = newSku ?? oldSku ?? {}
  if (++session.flag === LAST_NUMBER) session.flag = 1
  return {
    operation,
    ordersSn: orderDetail?.ordersSn ?? '',
    saleEditAliLogFlag: session.flag,
    source,
    ...who(change),
    ts: Date.now(),
    goodsSn,
    colorId,
    sizeId,
    ...(oldSku && {
      oldPrice: oldSku.price,
      oldTruePrice: oldSku.truePrice,
      oldDiscount: oldSku.discount,
      oldQuantity: oldSku.quantity
    }),
    ...(newSku && {
      newPrice: newSku.price,
      newTruePrice: newSku.truePrice,
      newDiscount: newSku.discount,
      newQuantity: newSku.quantity
    }),
    ...Object.fromEntries(Object.entries(extra).filter(([, value]) => value !== null && value !== undefined))
  }
}

const TYPED: Partial<Record<PriceOperation, 'price' | 'truePrice' | 'discount'>> = {
  changePrice: 'price',
  changeTruePrice: 'truePrice',
  changeDiscount: 'discount'
}
const SAME_PICK = ['goodsSn', 'colorId', 'sizeId', 'newPrice', 'newTruePrice', 'reason', 'retailPriceArea']

/** A log never stands in the way of a sale. */
const quietly = (work: () => void) => {
  try {
    work()
  } catch (error) {
    console.warn(error)
  }
}

export const recordPriceChange = (operation: PriceOperation, change: PriceChange) =>
  quietly(() => {
    const field = TYPED[operation]
    const { oldSku, newSku } = change
    if (field && oldSku && newSku && isEqualNumber(oldSku[field], newSku[field])) return
    const event = eventOf(operation, change)
    const { events } = session
    const automatic = events.filter(isAutomatic)
    if (isAutomatic(event)) {
      if (automatic.some((one) => SAME_PICK.every((name) => one[name] === event[name]))) return
      if (automatic.length >= MOST_AUTOMATIC || events.length >= MOST_EVENTS) session.dropped++
      else events.push(event)
      return
    }
    if (events.length >= MOST_EVENTS) {
      // What a person typed says more than what the till picked.
      if (!automatic.length) session.droppedManual++
      events.splice(automatic[0] ? events.indexOf(automatic[0]) : 0, 1)
      session.dropped++
    }
    events.push(event)
  })

/** A price that the till has picked by itself; one that is the retail price says nothing. */
export function logAutoPriceSelect(...picked: Parameters<typeof autoPriceSelect>) {
  const change = autoPriceSelect(...picked)
  if (change) recordPriceChange(AUTOMATIC, change)
}

export const clearPriceChangeLog = () => void (session = fresh())

/** Prices that the till picked, of which there is no event any more: the cart still shows them. */
function inferredEvents(sold: SoldGoods, skus: LoggedSku[], kept: LoggedEvent[]) {
  const inCart = new Map<string, { line: CartLine; sku: CartSku }>()
  for (const line of sold.cartList ?? [])
    for (const sku of line.skuList) inCart.set(skuKey({ ...sku, goodsSn: line.goodsSn }), { line, sku })
  const known = new Set(kept.filter(isAutomatic).map((event) => `${keyOf(event)} ${Number(event.newPrice)}`))
  return skus.flatMap((newSku) => {
    const soldOne = inCart.get(skuKey(newSku))
    const mark = `${skuKey(newSku)} ${Number(newSku.price)}`
    const retailPriceArea = newSku.retailPriceArea ?? soldOne?.sku.retailPriceArea ?? soldOne?.line.retailPriceArea
    if (!soldOne || !isGiven(retailPriceArea) || isEqualNumber(retailPriceArea, newSku.price) || known.has(mark))
      return []
    const { storePrice, clientItemPrice } = soldOne.sku
    const is = (price: Amount) => isGiven(price) && isEqualNumber(price, newSku.price)
    const reason = is(storePrice) ? 'storePrice' : is(clientItemPrice) ? 'clientItemPrice' : undefined
    if (!reason) return []
    known.add(mark)
    const extra = { reason, retailPriceArea, storePrice, clientItemPrice, inferredFromCart: true }
    return eventOf(AUTOMATIC, { ...sold, newSku, source: 'cartSnapshot', extra })
  })
}

export const flushPriceChangeLog = (sold: SoldGoods) =>
  quietly(() => {
    try {
      const skus: LoggedSku[] = sold.skuList ?? flattenCartSkus(sold.cartList)
      const keys = new Set(skus.map(skuKey))
      const kept = session.events.filter((event) => !isAutomatic(event) || !keys.size || keys.has(keyOf(event)))
      const inferred = inferredEvents(sold, skus, kept)
      const events = [...kept, ...inferred]
      const user = appStore.state.user.userLoginInfo?.userVO
      const { discount, wipeZero, scoreAmount, finalTotalAmount } = sold.orderDetail ?? {}
      const ordersSn = sold.ordersSn ?? ''
      const header = {
        operation: 'flush',
        prefix: ordersSn ? `单号_${ordersSn}` : 'new_',
        ordersSn,
        saleEditSessionId: `${Date.now()}_${Math.floor(Math.random() * 1000)}`,
        cid: user?.cid ?? 0,
        userId: user?.id ?? '',
        ...who(sold),
        orderDiscount: discount ?? '',
        wipeZero: wipeZero ?? '',
        finalTotalAmount: finalTotalAmount ?? '',
        scoreAmount: scoreAmount ?? '',
        eventCount: session.events.length + session.dropped + inferred.length,
        storedEventCount: events.length,
        recoveredAutoEventCount: inferred.length,
        droppedEventCount: session.dropped,
        droppedManualEventCount: session.droppedManual,
        skuCount: skus.length,
        filteredAutoEventCount: session.events.length - kept.length
      }
      sendInBatches(
        TOPIC,
        header,
        events,
        skus.map((sku) => flatSku(sku))
      )
    } finally {
      clearPriceChangeLog()
    }
  })
