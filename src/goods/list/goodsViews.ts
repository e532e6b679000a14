/** Goods are shown as styles on cards, or as SKUs in rows. */
export const GRID = 2
export const TABLE = 1

export const GOODS_VIEWS = [
  { name: '宫格', value: GRID },
  { name: '列表', value: TABLE }
]
