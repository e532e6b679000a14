import type { GoodsRow } from '@/api/goods'
import { isSameId } from '@/core/base/ids'
import { showMask, showText } from '@/core/base/messages'
import { appStore } from '@/core/store'
import { companySetting, stockBasis } from '@/core/store/companySettings'
import type { Sale } from '@/sale/sale'
import { hasSeveralSkus } from '@/widgets/sku/skuOptions'

/** Why these goods can't be sold from this stock; of several SKUs only the popup can tell. */
function stockRefusal(goods: GoodsRow) {
  if (companySetting('saleNegativeStore') || hasSeveralSkus(goods)) return ''
  const basis = stockBasis()
  if (basis === 'availableNumber') return (goods.availableNumber ?? 0) > 0 ? '' : '商品的可用库存不足！'
  if ((goods.currentNumber ?? 0) > 0) return ''
  return basis ? '商品的当前库存不足！' : '当前商品库存不足！'
}

/** Colours and sizes that another device has added since this one read them. */
async function learnColorsAndSizes({ colorIdNoHiddens, colorIds, sizeIdNoHiddens, sizeIds }: GoodsRow) {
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

export const useGoodsTap =
  ({ header, skuPopup }: Sale) =>
  async (goods: GoodsRow) => {
    const refusal = header.storehouse.value && stockRefusal(goods)
    if (refusal) return showText(refusal)
    await learnColorsAndSizes(goods)
    await skuPopup.selectGoods(goods)
  }
