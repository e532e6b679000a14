import type { Shop, StorehouseOption } from '@/api/company'
import type { Id } from '@/api/replies'
import { isSameId, type MaybeId } from '@/core/base/ids'

type Maybe<T> = T | null | undefined
const isSet = (id: Maybe<Id>): id is Id => id !== null && id !== undefined && id !== ''
const same = (one: Maybe<Id>, other: Maybe<Id>) => isSet(one) && isSet(other) && isSameId(one, other)
const isEnabled = (entry: Maybe<Shop>) => entry?.status === 1

/** The warehouses of enabled shops and those that all shops share; all of them while no shop is known to be enabled. */
export function filterStorehousesByComStore(
  storehouses: Maybe<StorehouseOption[]>,
  shops: Maybe<Shop[]>
): StorehouseOption[] {
  if (!Array.isArray(storehouses)) return []
  const enabled = (shops ?? []).filter(isEnabled)
  if (!enabled.length) return storehouses
  return storehouses.filter(
    (entry) => entry && (String(entry.storeId) === '0' || enabled.some(({ id }) => same(id, entry.storeId)))
  )
}

export interface ShopStorehouses {
  id: Id
  name: string
  storehouseList: StorehouseOption[]
}
/** In the order in which the shops first come, the user's own before all others. */
export function groupStorehousesByShop(storehouses: StorehouseOption[], ownShop: MaybeId): ShopStorehouses[] {
  const groups: ShopStorehouses[] = []
  for (const entry of storehouses) {
    const found = groups.find(({ id }) => isSameId(id, entry.storeId))
    if (found) found.storehouseList.push(entry)
    else
      groups[same(entry.storeId, ownShop) ? 'unshift' : 'push']({
        id: entry.storeId,
        name: entry.storeName ?? '',
        storehouseList: [entry]
      })
  }
  return groups
}

interface SavedStorehouse {
  val?: Id | null
  depotId?: Id | null
  storeId?: Id | null
}
/** Finds a saved choice again. "depotOnly": the warehouse is there, but not in the saved shop. */
export function resolveSavedStorehouse(storehouses: Maybe<StorehouseOption[]>, saved: Maybe<SavedStorehouse>) {
  const id = isSet(saved?.val) ? saved.val : saved?.depotId
  const candidates = Array.isArray(storehouses) ? storehouses.filter((entry) => same(entry?.val, id)) : []
  const [first] = candidates
  if (!first) return { kind: 'none', storehouse: null } as const
  const exact = isSet(saved?.storeId) ? candidates.find(({ storeId }) => same(storeId, saved.storeId)) : first
  return exact ? ({ kind: 'exact', storehouse: exact } as const) : ({ kind: 'depotOnly', storehouse: first } as const)
}

type Named = Maybe<Partial<Pick<StorehouseOption, 'val' | 'text' | 'name' | 'storeId' | 'storeName'>>>

export function getStorehouseLabel(storehouse: Named): string {
  if (!isSet(storehouse?.val)) return '请选择仓库'
  const name = storehouse.text || storehouse.name
  return storehouse.storeName ? `${storehouse.storeName} - ${name ?? ''}` : name || '请选择仓库'
}

/** Shop and warehouse together tell a warehouse apart. */
export const getStorehouseKey = (storehouse: Named): string =>
  isSet(storehouse?.val) ? `${storehouse.storeId ?? ''}-${storehouse.val}` : ''
