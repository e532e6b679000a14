import type { StorehouseOption } from '@/api/company'
import { isSameId } from '@/core/base/ids'
import { appStore } from '@/core/store'
import { withShop } from '@/widgets/lists/useStorehouseOptions'

const inUse = (list: StorehouseOption[]) => list.filter(({ status }) => status === 1).map(withShop)

/** The only warehouse that documents may use, where there is one. */
export function onlyStorehouse() {
  const [only, ...others] = inUse(appStore.state.storehouse.storehouseListForOrder)
  return others.length ? undefined : only
}

/** A remembered warehouse as it is now. Several shops may share one: its key says whose it was. */
export function rememberedStorehouse({ onlyKey, val }: Partial<StorehouseOption> = {}) {
  const { storehouseListForOrder, storehouseListForOrderMulti } = appStore.state.storehouse
  return onlyKey
    ? inUse(storehouseListForOrderMulti).find((one) => one.onlyKey === onlyKey)
    : inUse(storehouseListForOrder).find((one) => isSameId(one.val, val))
}
