import { type Amount, isGiven } from '@/core/base/money'
import type { SkuKey } from '@/core/trade/types'
import { appStore } from '@/core/store'
import { companySetting } from '@/core/store/companySettings'
import { includeAuthority } from '@/core/store/rights'
import type { SkuPrices } from './useSkuPrice'

interface Priced extends SkuKey {
  retailPriceArea?: Amount
  clientItemPrice?: Amount
  storePrice?: Amount
}

/** Every price that a cashier may put in place of a SKU's own. */
export function otherPrices(
  sku: Priced,
  clientItemName: string | undefined,
  { getCustomPricePopoverList }: Pick<SkuPrices, 'getCustomPricePopoverList'>
): { type: string; name: string; price: Amount; isApplied?: boolean }[] {
  const { retailPriceArea, clientItemPrice, storePrice } = sku
  const isMemberPrice = isGiven(clientItemPrice) && companySetting('clientItemPriceStatus') && clientItemName
  const custom = includeAuthority('saleCustomPrice')
    ? getCustomPricePopoverList(sku, appStore.state.priceType.enabledPriceTypeList).filter(({ hasPrice }) => hasPrice)
    : []
  return [
    ...(isGiven(retailPriceArea)
      ? [{ type: 'retailPriceArea', name: companySetting('retailPriceCustomName'), price: retailPriceArea }]
      : []),
    ...(isMemberPrice ? [{ type: 'clientItemPrice', name: clientItemName, price: clientItemPrice }] : []),
    ...(isGiven(storePrice) ? [{ type: 'storePrice', name: '门店销售价', price: storePrice }] : []),
    ...custom.map(({ name, price, isApplyPrice }) => ({
      type: 'customPrice',
      name,
      price,
      isApplied: isApplyPrice && companySetting('clientApplyPriceStatus')
    }))
  ]
}
