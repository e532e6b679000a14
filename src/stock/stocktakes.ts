/** The whole warehouse was counted, or a part of it. */
export const STOCKTAKE_KINDS = [
  { val: 0, text: '无' },
  { val: 1, text: '全部盘点' },
  { val: 2, text: '部分盘点' }
]
export const stocktakeKind = (allStore: number) => (allStore ? STOCKTAKE_KINDS[allStore]?.text : undefined) ?? ''
