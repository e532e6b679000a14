import { setErrorAliLog } from '@/core/base/log'
import { appStore } from '@/core/store'

/** Goods come back only into warehouses that this right opens. */
export const RETURN_RIGHT = 'wholesaleOrderEdit'

/** A list that can't be loaded is offered as far as it is known. */
export async function ensureStorehouseLists() {
  const { comStore, storehouse } = appStore.state
  const known = storehouse.resourceEnNameStorehouseListObj[RETURN_RIGHT] ?? []
  const loads = [
    comStore.allComstore.length || appStore.dispatch('comStore/getAllComstoreList'),
    known.length ||
      appStore.dispatch('storehouse/getStorehouseListForResourceEnName', {
        resourceEnName: RETURN_RIGHT,
        multiStore: 1
      })
  ]
  for (const result of await Promise.allSettled(loads))
    if (result.status === 'rejected') setErrorAliLog('returnStorehouses', { error: String(result.reason) })
}
