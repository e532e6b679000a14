import { getGoodsListStoredCountNew } from '@/api/register'
import { setErrorAliLog } from '@/core/base/log'
import { showAlert, whileBusy } from '@/core/base/messages'
import { findShortage } from '@/core/trade/shortage'
import { appStore } from '@/core/store'
import { useRetailCashierConfig } from '@/core/store/cashierConfig'
import { companySetting, stockBasis } from '@/core/store/companySettings'
import { knownStock } from '@/widgets/sku/knownStock'
import type { Priced } from '../bundles/priced'

/** True when the warehouse has all that is in the cart, or the cashier may and will sell what it hasn't got. */
export async function checkStockBeforeSale({ identity, cart, header }: Priced): Promise<boolean> {
  cart.oversaleList.value = new Set()
  const skus = cart.cartList.value
    .filter(({ isCodeLess }) => !isCodeLess)
    .flatMap(({ skuList }) => skuList.map(({ goodsSn, colorId, sizeId }) => ({ goodsSn, colorId, sizeId })))
  if (!skus.length) return true

  const request = { storehouseId: header.storehouse.value?.val ?? '', goodsList: JSON.stringify(skus) }
  const asked = getGoodsListStoredCountNew(request)
  asked.catch((error?: Error) =>
    setErrorAliLog('getGoodsListStoredCountNewApi', { ...request, error: error?.message || '库存校验失败' })
  )
  const known = () =>
    knownStock(asked, '库存校验失败，请重试', (message) => {
      const cashierConfig = useRetailCashierConfig().getRetailCashierConfig()
      setErrorAliLog('catchSubmitSales', { error: '负库存校验失败', submitProcess: { cashierConfig } })
      showAlert(message)
    })
  // Customers may renew the code that pays.
  const rows = await whileBusy('请稍等...', known, { letsScansThrough: true })
  if (!rows) return false

  const shortage = findShortage(cart.cartList.value, rows, request.storehouseId, stockBasis())
  if (!shortage.isShort) return true
  cart.oversaleList.value = shortage.keys
  if (!companySetting('saleNegativeStore')) {
    showAlert(shortage.refusal)
    return false
  }
  if (appStore.state.customConfig.isHideSaleNegativeStore) return true
  return identity.confirmed({ title: '负库存销售提醒', message: shortage.question })
}
