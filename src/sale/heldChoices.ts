import type { Id } from '@/api/replies'
import { isSameId } from '@/core/base/ids'
import { readStored, writeStored } from '@/core/base/storage'
import type { CartLine } from '@/core/trade/types'
import { goodsIn } from './payment/sentSales'

/*
 * Which coupons a hand had chosen or dropped when an order was held. The backend only keeps those in use, and gives the
 * order its number without telling: on this device it is known again by its member and goods.
 */

interface HeldChoice {
  clientId: Id
  goods: string
  chosenCoupons: string[]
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
  note(clientId: Id | undefined, cart: CartLine[], chosenCoupons?: string[]) {
    this.take(clientId, cart)
    if (clientId && chosenCoupons) keep([{ clientId, goods: nameOf(cart), chosenCoupons }, ...all()])
  },
  /** Nothing where nobody had touched them, or another device has held it. */
  take(clientId: Id | undefined, cart: CartLine[]) {
    const goods = nameOf(cart)
    const held = all()
    const found = held.find((one) => isSameId(one.clientId, clientId) && one.goods === goods)
    if (found) keep(held.filter((one) => one !== found))
    return found?.chosenCoupons
  }
}
