import type { StorehouseOption } from '@/api/company'
import type { GoodsStockRecord } from '@/api/goods'
import { isSameId, type Id } from '@/core/base/ids'
import { isGiven } from '@/core/base/money'

/* The stock of scanned goods: by warehouse, or of all warehouses together. */

export interface ScannedStock extends Partial<Omit<GoodsStockRecord, 'storehouseId'>> {
  storehouseId?: Id | null
  storedCount?: number | null
}
export interface StockedWarehouse {
  id: Id
  name: string
  storeId?: Id
}
export interface SkuIds {
  colorId: Id
  sizeId: Id
}

export const isSku = (row: ScannedStock, sku?: SkuIds) =>
  Boolean(sku) && isSameId(row.colorId, sku!.colorId) && isSameId(row.sizeId, sku!.sizeId)

/** By what the company goes: what is on the shelves, or what isn't sold yet. */
export function stockFigure({ number, availableNumber, storedCount }: ScannedStock, basis: string) {
  const figures =
    basis === 'availableNumber' ? [availableNumber, storedCount, number] : [number, storedCount, availableNumber]
  return Number(figures.find(isGiven)) || 0
}

/** The warehouses that hold the goods, in the order in which the shop has them. */
export function warehousesOf(rows: ScannedStock[], known: readonly StorehouseOption[]): StockedWarehouse[] {
  const held = new Map<string, StockedWarehouse>()
  for (const { storehouseId: id, storehouseName: name } of rows)
    if (isGiven(id) && !held.has(String(id))) held.set(String(id), { id, name: name || '仓库' })
  const sorted = new Map<string, StockedWarehouse>()
  for (const { val, text, storeId, status } of known) {
    const warehouse = held.get(String(val))
    if (warehouse && status === 1 && !sorted.has(String(val)))
      sorted.set(String(val), { id: val, name: text || warehouse.name, storeId })
  }
  return [...new Map([...sorted, ...[...held].filter(([key]) => !sorted.has(key))]).values()]
}

function merged(rows: ScannedStock[], basis: string) {
  const skus = new Map<string, ScannedStock>()
  for (const row of rows) {
    const key = `${row.colorId ?? ''}_${row.sizeId ?? ''}`
    const number = (skus.get(key)?.number ?? 0) + stockFigure(row, basis)
    const sum = { number, availableNumber: number, storedCount: number }
    skus.set(key, { ...(skus.get(key) ?? row), storehouseId: null, storehouseName: '合并', ...sum })
  }
  return [...skus.values()]
}

interface View {
  mergeStock: boolean
  selectedStorehouseId?: Id
  basis: string
  /** The SKU whose rows come first. */
  sku?: SkuIds
}
export function stockInView(rows: ScannedStock[], { mergeStock, selectedStorehouseId: id, basis, sku }: View) {
  const inView = mergeStock
    ? merged(rows, basis)
    : rows.filter(({ storehouseId }) => !isGiven(id) || isSameId(storehouseId, id))
  const list = inView.map((row) => ({ ...row, number: stockFigure(row, basis) }))
  return {
    number: list.reduce((sum, { number }) => sum + number, 0),
    list: [...list.filter((row) => isSku(row, sku)), ...list.filter((row) => !isSku(row, sku))]
  }
}
