/** Labels are printed from the list of all goods, or from the detail of one. This is all that differs. */
export const ORIGINS = {
  list: {
    placeholder: '货号/条码/名称',
    skuBarCode: '单品条码',
    /** By goods, too, they are searched and ticked. Otherwise there is but the one, and it is printed. */
    picksGoods: true,
    filtersGoods: true,
    hasPriceStores: true,
    soldOutTip: '开启开关将过滤无库存，零库存，负库存的商品',
    /** Filters that are being set count only once they are confirmed, or a code is scanned. */
    filtersWait: true,
    /** At first, what is sold out is listed whatever the filter says. */
    startsWithSoldOut: false,
    keepsModeOnOpening: true
  },
  detail: {
    placeholder: '查询单品条码',
    skuBarCode: '条码',
    picksGoods: false,
    filtersGoods: false,
    hasPriceStores: false,
    soldOutTip: undefined,
    filtersWait: false,
    startsWithSoldOut: true,
    keepsModeOnOpening: false
  }
} as const
export type Origin = (typeof ORIGINS)[keyof typeof ORIGINS]
