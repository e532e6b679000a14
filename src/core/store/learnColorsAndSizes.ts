import { type Id, isSameId } from '@/core/base/ids'
import { showMaskSoon } from '@/core/base/messages'
import { companyId } from './companySettings'
import { appStore } from './index'

/* Colours and sizes that another device has added since this one read them. */

type Kind = 'color' | 'size'
const KINDS = {
  color: { known: () => appStore.state.color.allColorList, load: () => appStore.dispatch('color/setColors', {}) },
  size: { known: () => appStore.state.size.allSizeList, load: () => appStore.dispatch('size/setSizes', {}) }
}
const running: Partial<Record<Kind, Promise<unknown>>> = {}
/** Deleted ones stand in no list: nobody asks for them twice. */
const unlisted = new Set<string>()

const keyOf = (kind: Kind, id: string) => `${companyId()}:${kind}:${id}`
const unknownOf = (kind: Kind, ids: string[]) => {
  const wanted = ids.filter((id) => id && id !== '0' && !unlisted.has(keyOf(kind, id)))
  return wanted.filter((id) => !KINDS[kind].known().some((one: { id: Id }) => isSameId(one.id, id)))
}

async function ask(kind: Kind, ids: string[]) {
  const before = running[kind]
  const load = (running[kind] ??= KINDS[kind].load().finally(() => delete running[kind]))
  await load
  if (!before) for (const id of unknownOf(kind, ids)) unlisted.add(keyOf(kind, id))
}

async function learn(ids: Record<Kind, string[]>) {
  const loads = (['color', 'size'] as const).flatMap((kind) => {
    const unknown = unknownOf(kind, ids[kind])
    return unknown.length ? ask(kind, unknown) : []
  })
  if (!loads.length) return
  // What fails leaves them without names.
  await Promise.allSettled(loads).finally(showMaskSoon('正在同步商品信息...'))
}

const listed = (ids: unknown) => String(ids ?? '').split(',')
/** The colours and sizes that a style comes in. */
export const learnColorsAndSizes = (style: {
  colorIds?: string | null
  sizeIds?: string | null
  colorIdNoHiddens?: string | null
  sizeIdNoHiddens?: string | null
}) =>
  learn({
    color: listed(style.colorIdNoHiddens ?? style.colorIds),
    size: listed(style.sizeIdNoHiddens ?? style.sizeIds)
  })

/** Colours and sizes of single pieces, before a document names them. */
export const learnColorsAndSizesOf = (skus: Iterable<{ colorId?: Id; sizeId?: Id }>) => {
  const all = [...skus]
  return learn({
    color: [...new Set(all.map(({ colorId }) => String(colorId ?? '')))],
    size: [...new Set(all.map(({ sizeId }) => String(sizeId ?? '')))]
  })
}
