import { refuse } from '../refusal.ts'
import type { Shop, WarehouseKey } from './types.ts'

/** Requests name a warehouse by its number; where several shops use it, a sale adds which. */
export function warehouseKey(shop: Shop, id: unknown, storeId?: unknown): WarehouseKey {
  const found = shop.warehouses.filter((warehouse) => warehouse.id === Number(id))
  const { storeId: itsStore } =
    found.find((row) => row.storeId === Number(storeId ?? 0)) ?? found[0] ?? refuse('请选择仓库')
  return `${itsStore}-${Number(id)}`
}

export const isClosed = ({ warehouses }: Shop, key: WarehouseKey) =>
  warehouses.some(({ id, storeId, status }) => `${storeId}-${id}` === key && Number(status) !== 1)
