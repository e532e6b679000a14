import { isSameId } from '@/core/base/ids'
import { showMask } from '@/core/base/messages'
import { appStore } from '@/core/store'
import type { ColorsAndSizes } from './skuOptions'

/** Colours and sizes that another device has added since this one read them. */
export async function learnColorsAndSizes({ colorIdNoHiddens, colorIds, sizeIdNoHiddens, sizeIds }: ColorsAndSizes) {
  const { color, size } = appStore.state
  const isUnknown = (ids: unknown, known: { id: string | number }[]) =>
    String(ids ?? '')
      .split(',')
      .some((id) => id && id !== '0' && !known.some((one) => isSameId(one.id, id)))
  const loads = [
    isUnknown(colorIdNoHiddens ?? colorIds, color.allColorList) && appStore.dispatch('color/setColors', {}),
    isUnknown(sizeIdNoHiddens ?? sizeIds, size.allSizeList) && appStore.dispatch('size/setSizes', {})
  ].filter(Boolean)
  if (!loads.length) return
  let close = () => {}
  const timer = setTimeout(() => (close = showMask('正在同步商品信息...')), 100)
  await Promise.allSettled(loads)
  clearTimeout(timer)
  close()
}
