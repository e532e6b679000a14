/*
 * Serves the small lists that describe goods, such as colors, sizes and brands, and lets them be
 * edited. Reading endpoints are written out one by one because the shape of their answers differs:
 * a bare list, rows or optionList. Checking a name, saving and deleting work alike for every list,
 * so editing makes these three endpoints from a path, a list and a right. All work directly on the
 * arrays of the shop.
 */
import type { Id } from '../../src/api/replies.ts'
import { needs, ok, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { refuse } from '../refusal.ts'
import { nextId } from '../shop/papers.ts'
import type { Shop } from '../shop/types.ts'
import { removeRecord } from '../shop/usage.ts'

/**
 * The kind and an ending follow it: 'color/colorGroup' saved with 'Insert' becomes
 * /admin/inner/goods/color/colorGroupInsert.ac.
 */
const GOODS = '/admin/inner/goods/'

/**
 * Each name must be a key of Shop that holds entries with id and name, as editing reads the list
 * by it.
 */
type List = 'colorGroups' | 'colors' | 'sizeGroups' | 'sizes' | 'brands' | 'materials' | 'units' | 'styles' | 'seasons'
interface Saved {
  id?: Id
  name: string
}
const SWITCHES = ['status', 'isDefault', 'colorGroupId', 'sizeGroupId'] as const

/** Whoever holds the right may add, rename and delete entries. */
function editing(kind: string, list: List, right: string, save = 'SaveOrUpdate'): Endpoints {
  // Looks the list up anew for each call, since every call brings its own shop.
  const rows = (shop: Shop): { id: number; name: string }[] => shop[list]
  return {
    [`${GOODS}${kind}NameIsUnique.ac`]: answers('checkColorNameUnique', ({ shop, query }: Call) => ({
      isValid: !rows(shop).some(({ id, name }) => name === query.newName && id !== Number(query.id ?? NaN))
    })),
    [`${GOODS}${kind}${save}.ac`]: needs(
      right,
      answers('updateColor', ({ shop, body }: Call<Saved>) => {
        // A copy, so that the conversions below leave the request's body alone.
        const fields: Record<string, unknown> = { ...body }
        // Switches come as texts, and go out as numbers.
        for (const key of SWITCHES) if (fields[key] !== undefined) fields[key] = Number(fields[key])
        // Without an id this compares with NaN, which equals nothing, so no entry is found. The
        // name check above uses the same means to count every entry when a new name is tried.
        const known = rows(shop).find(({ id }) => id === Number(body.id ?? NaN))
        // An id that is given but unknown is refused rather than added. The held id is put back
        // last, because the one among the fields may be a text, and '5' would no longer match 5.
        // Without an id, a new entry gets the next free one.
        if (body.id !== undefined) Object.assign(known ?? refuse('找不到要修改的数据'), fields, { id: known!.id })
        else rows(shop).push({ ...fields, name: body.name, id: nextId(shop) })
        return ok()
      })
    ),
    [`${GOODS}${kind}Delete.ac`]: needs(
      right,
      answers('deleteColor', ({ shop, query }: Call) => {
        removeRecord(shop, list, query.id)
        return { ...ok(), content: '删除成功' }
      })
    )
  }
}

export const attributes: Endpoints = {
  [`${GOODS}color/colorGroupListJSON.ac`]: answers('getColorGroupList', ({ shop }: Call) => shop.colorGroups),
  [`${GOODS}color/allColorListJSON.ac`]: answers('getAllColorList', ({ shop }: Call) => ({ rows: shop.colors })),
  [`${GOODS}size/sizeAllGroupList.ac`]: answers('getSizeAllGroupList', ({ shop }: Call) => shop.sizeGroups),
  [`${GOODS}size/allSizeListJSON.ac`]: answers('getAllSizeList', ({ shop }: Call) => ({ rows: shop.sizes })),
  [`${GOODS}bland/getAllBlandJSON.ac`]: answers('getAllBland', ({ shop }: Call) => shop.brands),
  [`${GOODS}material/materialListMulJSON.ac`]: answers('getMaterialListMul', ({ shop }: Call) => ({
    optionList: shop.materials
  })),
  [`${GOODS}unit/getAllUnitJSON.ac`]: answers('getAllUnit', ({ shop }: Call) => shop.units),
  [`${GOODS}style/allStyleListJSON.ac`]: answers('getAllStyleList', ({ shop }: Call) => shop.styles),
  [`${GOODS}season/allSeasonListJSON.ac`]: answers('getAllSeasonList', ({ shop }: Call) => shop.seasons),

  ...editing('color/colorGroup', 'colorGroups', 'colorEdit', 'Insert'),
  ...editing('color/color', 'colors', 'colorEdit', 'Update'),
  ...editing('size/sizeGroup', 'sizeGroups', 'sizeEdit'),
  ...editing('size/size', 'sizes', 'sizeEdit'),
  ...editing('bland/bland', 'brands', 'blandEdit'),
  ...editing('material/material', 'materials', 'materialEdit'),
  ...editing('unit/unit', 'units', 'unitEdit'),
  ...editing('style/style', 'styles', 'styleEdit'),
  ...editing('season/season', 'seasons', 'seasonEdit')
}
