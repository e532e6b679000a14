import { partition, uniq } from 'es-toolkit'
import { watch } from 'vue'
import { money } from '@/core/base/money'
import { companySetting } from '@/core/store/companySettings'
import { skuKey } from '@/core/trade/cart'
import type { CartSku } from '@/core/trade/types'
import type { Priced } from './bundles/priced'

const SHOWN = 3

function named(skus: { name: string }[]) {
  const names = uniq(skus.map(({ name }) => name))
  return `${names.slice(0, SHOWN).join('、')}${names.length > SHOWN ? `等${names.length}款商品` : ''}`
}

/** Where prices can't be had, the cashier says whether to sell at those that stand in the cart. */
export function useMissingPrices({
  identity,
  context,
  cartPrices
}: Pick<Priced, 'identity' | 'context' | 'cartPrices'>) {
  /** What this sale's cashier has said yes to: another price is another question, and so is another customer or shop. */
  const accepted = new Set<string>()
  watch([identity.saleId, context], () => accepted.clear(), { flush: 'sync' })
  const shown = (sku: CartSku) => `${skuKey(sku)}:${sku.truePrice}`

  async function ask() {
    const missing = cartPrices.withoutPrice()
    if (missing.every((sku) => accepted.has(shown(sku)))) return true
    const [atRetailPrice, others] = partition(missing, ({ truePrice, retailPriceArea }) =>
      money(truePrice).eq(money(retailPriceArea))
    )
    const parts = [
      atRetailPrice.length &&
        `${named(atRetailPrice)}的价格获取失败，将按${companySetting('retailPriceCustomName')}出售。`,
      others.length && `${named(others)}的价格获取失败，将按购物车中的价格出售。`,
      '是否继续？'
    ]
    const isAccepted = await identity.confirmed({
      title: '提示',
      message: parts.filter(Boolean).join('\n'),
      confirmButtonText: '继续'
    })
    if (isAccepted) for (const sku of missing) accepted.add(shown(sku))
    return isAccepted
  }
  let asking: Promise<boolean> | undefined

  /** True where all are there. Who presses again while this is asked waits for the same answer. */
  return () => (asking ??= ask().finally(() => (asking = undefined)))
}
