import { getBarpayConfig } from '@/api/company'
import { deleteAllRequestCache } from '@/core/base/storage'
import { appStore } from '@/core/store'
import { answered } from '@/core/store/answered'
import { loadShopQrCodes } from './shopQrCodes'

/* What screens choose from: warehouses, colours, people and the like. */

const companyId = () => appStore.state.user.userLoginInfo?.userVO?.cid ?? 0

/** Each starts its load when it is called. With kept, those that rarely change may come from a kept reply. */
const lists = (kept: boolean) => [
  () => appStore.dispatch('storehouse/getAllStorehouseList'),
  () => appStore.dispatch('color/setColors'),
  () => appStore.dispatch('size/setSizes'),
  () => appStore.dispatch('color/setColorGroup', kept),
  () => appStore.dispatch('size/setSizeGroup', kept),
  () => appStore.dispatch('bland/setBindList', kept),
  () => appStore.dispatch('material/setMaterialList', kept),
  () => appStore.dispatch('unit/setUnitList', kept),
  () => appStore.dispatch('style/setStyleList', kept),
  () => appStore.dispatch('season/setSeasonList', kept),
  () => appStore.dispatch('comStore/getAllComstoreList'),
  () => appStore.dispatch('category/setCategoryList'),
  () => appStore.dispatch('area/getAllArea'),
  () => appStore.dispatch('account/setAccountList', kept),
  () => appStore.dispatch('saler/setSalerList'),
  () => appStore.dispatch('businessUser/setBusinessUserList'),
  () => appStore.dispatch('customConfig/setCustomConfig', companyId()),
  () => appStore.dispatch('storehouse/getIsOpenAllStorehouse', companyId())
]

const priceTypes = () => [
  appStore.dispatch('priceType/setPriceTypeList'),
  appStore.dispatch('priceType/setPriceSearchCustomPriceTypeList')
]

/** After signing in, all side by side. A refused list is no obstacle; one without a reply is. */
export async function loadBaseData() {
  await Promise.all([
    ...lists(true).map((load) => load()),
    appStore.dispatch('clientItem/setClientItem'),
    answered(getBarpayConfig()).then((config) => appStore.dispatch('lhpay/checkOpenqBarpay', config?.object))
  ])
  // These never fail, and nobody waits for them.
  void priceTypes()
}

/** For the clear-cache commands: loads everything anew, one list after the other, and ends with the first failure. */
export async function reloadBaseData() {
  try {
    for (const load of lists(false)) await load()
    await Promise.all(priceTypes())
    await loadShopQrCodes()
    await appStore.dispatch('saler/setSaleSalerList', { resourceEnName: 'wholesaleOrderEdit' })
    deleteAllRequestCache()
  } catch (failure) {
    console.error(failure)
    throw failure
  }
}
