import { CODELESS_GOODS } from '@/core/base/constants'
import { isGiven, money, type Amount } from '@/core/base/money'
import { hasSpecialCharacters, nameFault } from '@/core/base/nameFault'
import { findShade } from '@/widgets/colorSize/kinds'
import { enabledColors, enabledSizes, type StyleRecord } from './styleRecord'

const HIGHEST_PRICE = 1_000_000
const HIGHEST_LIMIT = 100_000

function priceFault(label: string, price: Amount) {
  if (money(price).lt(0)) return `${label}不能为负数`
  return money(price).gt(HIGHEST_PRICE) ? `${label}不能超过100万` : undefined
}

/** Told without the sign of a failure: something is still to be chosen, or out of bounds. */
export const HINTS = ['请选择颜色尺码', '库存上限或下限不能大于十万', '库存上限或下限不能小于0']

/** A limit alone can't be too high: only two are compared. */
function limitsFault({ warnNumberTop, warnNumberLow }: StyleRecord['goodsVO']) {
  const [top, low] = [Number(warnNumberTop ?? 0), Number(warnNumberLow ?? 0)]
  if ((!isGiven(warnNumberTop) && low >= 0) || (!isGiven(warnNumberLow) && top >= 0)) return undefined
  if (top < low) return '库存下限必须小于库存上限'
  if (Math.max(top, low) > HIGHEST_LIMIT) return '库存上限或下限不能大于十万'
  return Math.min(top, low) < 0 ? '库存上限或下限不能小于0' : undefined
}

const special = (label: string, text?: string) =>
  text && hasSpecialCharacters(text) ? `${label}不能包含特殊字符 ` : undefined

/** What has to be mended before the style can be saved; the first thing only. */
export function styleFault(style: StyleRecord, retailPriceText: string, hasLimits: boolean): string | undefined {
  const { id, name, barCode, goodsSn, factoryPrice, retailPriceArea } = style.goodsVO
  const colors = enabledColors(style)
  const sizes = enabledSizes(style)
  // Saved as it is, it would come back without a name.
  const unlisted = colors.find((row) => !findShade('color', row.id)) ?? sizes.find((row) => !findShade('size', row.id))
  if (!id && goodsSn === CODELESS_GOODS.GOODS_SN) return '此货号已无码商品使用'
  return (
    nameFault('名称', name) ??
    special('商品条码', barCode) ??
    (goodsSn ? special('商品货号', goodsSn) : '商品货号不能为空 ') ??
    priceFault('采购价', factoryPrice) ??
    priceFault(retailPriceText, retailPriceArea) ??
    (hasLimits ? limitsFault(style.goodsVO) : undefined) ??
    (colors.length && sizes.length ? undefined : '请选择颜色尺码') ??
    (unlisted && `${unlisted.name || '颜色或尺码'}未找到，请在颜色、尺码设置中刷新；已被删除的请取消选择`)
  )
}
