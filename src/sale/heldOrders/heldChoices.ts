import type { Id } from '@/api/replies'
import { isSameId } from '@/core/base/ids'
import { readStored, writeStored } from '@/core/base/kept/storage'
import type { CartLine } from '@/core/trade/types'
import { goodsIn } from '../payment/sentSales'

/*
 * What the backend doesn't keep of an order that is held. It gives the order its number without telling: on this device
 * it is known again by its member and goods.
 */

interface Held {
  /** Which coupons a hand had chosen or dropped: the backend only has those in use. */
  chosenCoupons?: string[]
  /** The one that goods were added for, which comes before that choice. */
  reachedCoupons?: string[]
  /** Which sale it is, where a payment that was sent for it may have gone through. */
  saleId?: string
  /** It was held because nobody could tell which coupons it may have: that it has none was nobody's choice. */
  areCouponsUnknown?: boolean
}
interface HeldChoice extends Held {
  clientId: Id
  goods: string
}

/** The newest first; orders that nobody takes back are forgotten in time. */
const MOST = 50
const KEY = 'heldCouponChoices'
const all = () => {
  const held = readStored<HeldChoice[]>(KEY)
  return Array.isArray(held) ? held : []
}
const keep = (choices: HeldChoice[]) => {
  try {
    writeStored(KEY, choices.length ? choices.slice(0, MOST) : undefined)
  } catch {
    // The order is held all the same.
  }
}
const nameOf = (cart: CartLine[]) => goodsIn(cart).sort().join()

export const heldChoices = {
  /** To be called before an order is sent to be held: its answer may get lost. */
  note(clientId: Id = '', cart: CartLine[], held: Held) {
    this.take(clientId, cart)
    if (held.chosenCoupons || held.reachedCoupons || held.saleId || held.areCouponsUnknown)
      keep([{ clientId, goods: nameOf(cart), ...held }, ...all()])
  },
  /** Empty where there was nothing to keep, or another device has held it. */
  take(clientId: Id = '', cart: CartLine[]): Held {
    const goods = nameOf(cart)
    const held = all()
    const found = held.find((one) => isSameId(one.clientId, clientId) && one.goods === goods)
    if (found) keep(held.filter((one) => one !== found))
    return found ?? {}
  }
}
