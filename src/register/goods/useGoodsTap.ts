import type { GoodsRow } from '@/api/goods'
import { showText } from '@/core/base/messages'
import { soldOutText } from '@/core/trade/stock'
import { companySetting, stockBasis } from '@/core/store/companySettings'
import type { Sale } from '@/sale/sale'
import { learnColorsAndSizes } from '@/core/store/learnColorsAndSizes'
import { hasSeveralSkus, searchedSku, usableColors, usableSizes } from '@/widgets/sku/skuOptions'

/** Why these goods can't be sold from this stock; of several SKUs only the popup can tell. */
const stockRefusal = (goods: GoodsRow) =>
  companySetting('saleNegativeStore') || hasSeveralSkus(goods) ? '' : soldOutText(goods, stockBasis())

export const useGoodsTap =
  ({ header, skuPopup }: Sale) =>
  async (goods: GoodsRow, searchKey: string) => {
    const refusal = header.storehouse.value && stockRefusal(goods)
    if (refusal) return showText(refusal)
    await learnColorsAndSizes(goods)
    const searched = searchedSku(goods, searchKey, { colors: usableColors(goods), sizes: usableSizes(goods) })
    await skuPopup.selectGoods(goods, (picked) => skuPopup.showGoodsDetail(picked, undefined, { searched }))
  }
