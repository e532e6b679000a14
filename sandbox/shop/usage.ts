/*
 * Guards the deletion of master data: a record leaves its list only if nothing in the shop points
 * to it. USED holds one test per list, and its keys are also the names of the shop's lists, so
 * removeRecord finds both the rows and the test by the same key.
 */
import { refuse } from '../refusal.ts'
import type { Shop } from './types.ts'

const inGoods = (field: 'blandId' | 'materialId' | 'styleId' | 'seasonId') => (shop: Shop, id: number) =>
  shop.goods.some((goods) => goods[field] === id)

const USED = {
  colorGroups: (shop: Shop, id: number) => shop.colors.some(({ colorGroupId }) => colorGroupId === id),
  colors: (shop: Shop, id: number) => shop.goods.some(({ skus }) => skus.some(({ colorId }) => colorId === id)),
  sizeGroups: (shop: Shop, id: number) => shop.sizes.some(({ sizeGroupId }) => sizeGroupId === id),
  sizes: (shop: Shop, id: number) => shop.goods.some(({ skus }) => skus.some(({ sizeId }) => sizeId === id)),
  brands: inGoods('blandId'),
  materials: inGoods('materialId'),
  styles: inGoods('styleId'),
  seasons: inGoods('seasonId'),
  // Goods keep their unit as a name, so the id is first turned into the name of its row.
  units: (shop: Shop, id: number) =>
    shop.goods.some(({ unit }) => unit === shop.units.find((row) => row.id === id)?.name),
  categories: (shop: Shop, id: number) =>
    id === -1 ||
    shop.categories.some(({ pid }) => pid === id) ||
    shop.goods.some(({ categoryId }) => categoryId === id),
  suppliers: (shop: Shop, id: number) =>
    shop.goods.some(({ supplierId }) => supplierId === id) ||
    shop.documents.some((document) => 'supplierId' in document && document.supplierId === id),
  // The dash keeps warehouse 6 from matching "1-16". Any past movement counts, in whichever shop,
  // even if no stock is left.
  warehouses: (shop: Shop, id: number) => shop.movements.some(({ warehouse }) => warehouse.endsWith(`-${id}`)),
  memberLevels: (shop: Shop, id: number) => shop.members.some(({ clientLevelId }) => clientLevelId === id),
  memberCategories: (shop: Shop, id: number) => shop.members.some(({ clientItem }) => clientItem === id)
}

/** Whether something still refers to the record. */
export const isUsed = (shop: Shop, list: keyof typeof USED, id: number) => USED[list](shop, id)

/** Takes a record off its list, unless it is in use; of a warehouse, each shop that uses it has a row there. */
export function removeRecord(shop: Shop, list: keyof typeof USED, id: unknown) {
  const rows: { id: number }[] = shop[list]
  const isMeant = (row: { id: number }) => row.id === Number(id)
  if (!rows.some(isMeant)) refuse('找不到要删除的数据')
  // The tests compare strictly, hence Number for an id that may come as text. Both checks rely on
  // refuse not returning.
  if (isUsed(shop, list, Number(id))) refuse('已被使用，不能删除')
  // Emptied and refilled in place, because the shop holds this very array.
  rows.splice(0, rows.length, ...rows.filter((row) => !isMeant(row)))
}
