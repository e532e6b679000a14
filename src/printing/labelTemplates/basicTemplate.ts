import { LabelPrintColumnList } from '@/core/base/constants'

/** A length as it was typed, or as a number that nobody has touched. */
type Length = number | string

/** What is kept as printObj of the setting labelPrintSetting; the order is that of the stored text. */
const NEW = {
  id: 0,
  barCodePrice: 'retailPrice',
  barCodeType: '128',
  blineHeight: 0 as Length,
  gap: 3 as Length,
  height: 0 as Length,
  labelType: 'normal',
  paperType: 'GAP',
  printAsCurrentNum: false,
  textAlign: 'left',
  times: '' as Length,
  width: 0 as Length
}
type BasicLabel = typeof NEW
export interface LabelPrintSetting {
  printObj?: Partial<BasicLabel>
  checkColumns?: string[]
}
export interface BasicForm {
  printObj: BasicLabel
  checkColumns: string[]
}

const USUAL = ['goodsName', 'goodsSn', 'color', 'size', 'price', 'barCode']

/** What is missing, empty, zero or off in the stored setting is as in a new one, except for a gap of zero. */
export function basicFormOf(stored?: LabelPrintSetting): BasicForm {
  if (!stored) return { printObj: { ...NEW }, checkColumns: USUAL }
  const { gap, barCodePrice: _fixed, ...given } = stored.printObj ?? {}
  const set = Object.fromEntries(Object.entries(given).filter(([key, value]) => key in NEW && value))
  return {
    printObj: { ...NEW, ...set, gap: gap || gap === 0 ? gap : NEW.gap },
    checkColumns: stored.checkColumns ?? []
  }
}

export const basicSettingOf = ({ printObj, checkColumns }: BasicForm): BasicForm => ({
  printObj,
  checkColumns: LabelPrintColumnList.map(({ val }) => val).filter((val) => checkColumns.includes(val))
})

const isWithin = (length: Length, min: number, max: number) => Number(length) >= min && Number(length) <= max

export function basicFaultOf({ printObj }: BasicForm) {
  const { gap, labelType, width, height, paperType, blineHeight } = printObj
  if (!(Number(gap) >= 0)) return '请检查 标签间隙'
  if (labelType === 'diy' && !isWithin(width, 5, 110)) return '标签宽度需要大于等于5小于等于110的整数'
  if (labelType === 'diy' && !isWithin(height, 5, 200)) return '标签高度度需要大于等于5小于等于200的整数'
  if (!paperType) return '请检查 打印纸张类型'
  if (paperType === 'BLINE' && !(Number(blineHeight) > 0)) return '请检查 黑标高度'
  return undefined
}
