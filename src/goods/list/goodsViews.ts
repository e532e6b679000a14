/** Goods are shown as styles on cards, or as SKUs in rows. */
export const GRID_VIEW = 2
export const TABLE_VIEW = 1

export const GOODS_VIEWS = [
  { name: '宫格', value: GRID_VIEW },
  { name: '列表', value: TABLE_VIEW }
]
