import { ref } from 'vue'
import { readStored, writeStored } from '@/core/base/kept/storage'
import { isGiven, type Amount } from '@/core/base/money'
import { includeAuthority } from './rights'

/* Figures of goods that not everybody may see: stars stand in for them. */

/** Whoever stands beside the till reads along: purchase prices show only once they are switched on at this device. */
const priceVisible = ref(readStored('priceVisible') === true)
export const purchasePrices = {
  get areOpen() {
    return priceVisible.value
  },
  toggle() {
    priceVisible.value = !priceVisible.value
    writeStored('priceVisible', priceVisible.value)
  }
}

export const shownPurchasePrice = (price: Amount) =>
  priceVisible.value && includeAuthority('goodsManPurchasePrice') ? (price ?? '') : '***'

export const shownRetailPrice = (price: Amount) => (includeAuthority('goodsManRetailPrice') ? (price ?? '') : '***')

/** A stock of 0 is known, a missing one isn't. */
export const shownStock = (number: Amount, none: string | number = '无') => {
  if (!includeAuthority('goodsStoredView')) return '*'
  return isGiven(number) ? number : none
}

/* In documents the right alone decides: purchase prices show there whether or not this device has switched them on. */

const shownWith =
  (right: string) =>
  <Figure>(figure: Figure) =>
    includeAuthority(right) ? figure : '*'
export const shownFactoryPrice = shownWith('goodsManPurchasePrice')
/** What was paid to suppliers. */
export const shownCost = shownWith('purchaseOrderPurchasePrice')
/** What there was before a count, and what is too much or too little, tells the stock. */
export const shownCount = shownWith('goodsStoredView')
