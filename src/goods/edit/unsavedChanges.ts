import { isEqual, omit, pick, pickBy, uniqBy } from 'es-toolkit'
import type { Id } from '@/core/base/ids'
import { placeOf, skusOf, type StyleRecord } from './styleRecord'

/*
 * What somebody has changed about saved goods and couldn't save: that and nothing else, so that it can be put onto the
 * goods as others have left them since. Pictures are no part of it: they are saved as soon as they are tapped.
 */

/** Told apart in ways of their own, or never changed here. All else that there is of a style is a choice. */
const NO_CHOICES = [
  'goodsVO',
  'colorData',
  'sizeData',
  'colorCanHideMap',
  'sizeCanHideMap',
  'goodsSkuList',
  'submitGoodsStoredMap',
  'imgList'
] as const
const SHADES = { colorData: 'colorCanHideMap', sizeData: 'sizeCanHideMap' } as const
const SHADE_LISTS = ['colorData', 'sizeData'] as const
const CODES = ['skuBarCode', 'made', 'skuSn'] as const

const changed = <T extends object>(before: T, now: T) =>
  pickBy(now, (value, key) => !isEqual(value, before[key as keyof T])) as Partial<T>

/** Colours, or sizes, that were added, taken off, stopped or resumed. */
function changedShades(before: StyleRecord, now: StyleRecord, list: keyof typeof SHADES) {
  const stateIn = (style: StyleRecord, id: Id) => ({
    isIn: style[list].some((row) => row.id === id),
    isStopped: style[SHADES[list]][id] === false
  })
  return uniqBy([...before[list], ...now[list]], ({ id }) => id)
    .filter(({ id }) => !isEqual(stateIn(before, id), stateIn(now, id)))
    .map((row) => ({ row, ...stateIn(now, row.id) }))
}

function changedCodes(before: StyleRecord, now: StyleRecord) {
  const skusBefore = new Map(before.goodsSkuList.map((sku) => [placeOf(sku), sku]))
  return Object.fromEntries(
    now.goodsSkuList.map((sku) => [
      placeOf(sku),
      pickBy(pick(sku, CODES), (code, field) => !isEqual(code || '', skusBefore.get(placeOf(sku))?.[field] || ''))
    ])
  )
}

export const changesOf = (before: StyleRecord, now: StyleRecord) => ({
  fields: changed(before.goodsVO, now.goodsVO),
  choices: changed(omit(before, NO_CHOICES), omit(now, NO_CHOICES)),
  colorData: changedShades(before, now, 'colorData'),
  sizeData: changedShades(before, now, 'sizeData'),
  codes: changedCodes(before, now)
})
export type StyleChanges = ReturnType<typeof changesOf>

export function putOnto(style: StyleRecord, { fields, choices, codes, ...shades }: StyleChanges) {
  Object.assign(style.goodsVO, fields)
  Object.assign(style, choices)
  for (const list of SHADE_LISTS)
    for (const { row, isIn, isStopped } of shades[list]) {
      const others = style[list].filter(({ id }) => id !== row.id)
      if (!isIn) style[list] = others
      else if (others.length === style[list].length) style[list] = [...others, row]
      const stopped = style[SHADES[list]]
      if (isStopped) stopped[row.id] = false
      else delete stopped[row.id]
    }
  style.goodsSkuList = skusOf(style).map((sku) => ({ ...sku, ...codes[placeOf(sku)] }))
}
