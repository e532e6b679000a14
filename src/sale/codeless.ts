import type { Amount } from '@/core/base/money'
import { money } from '@/core/base/money'
import type { CartLine } from '@/core/trade/types'
import { appStore } from '@/core/store'

/* Goods without a code: each entry is goods of its own, told apart by a running number behind the common one. */

export function registerCodeless(price: Amount) {
  const { defaultCodeLess, codeLessGoods } = appStore.state.codeless
  const goods = {
    ...defaultCodeLess,
    goodsSn: `${defaultCodeLess.goodsSn}${codeLessGoods.length}`,
    retailPriceArea: money(price).toNumber()
  }
  void appStore.dispatch('codeless/setCodeLessGoods', goods)
  return goods
}

/** Lines that come from elsewhere, with numbers that nothing else in this run has. */
export const renumberCodeless = (cart: CartLine[]) =>
  cart.map((line) => {
    if (!line.isCodeLess) return line
    const { goodsSn } = registerCodeless(line.retailPriceArea ?? line.skuList[0]?.retailPriceArea)
    return { ...line, goodsSn, skuList: line.skuList.map((sku) => ({ ...sku, goodsSn })) }
  })
