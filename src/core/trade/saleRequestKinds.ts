import { mapValues } from 'es-toolkit'

/**
 * Requests that carry the parts of a sale: the sale itself, an order that is held, a payment code scanned at the
 * register, and the question what promotions take off each piece.
 */
export type SaleRequestKind = 'sale' | 'held' | 'quick' | 'calculation'

/** All that these parts say differently from one request to the other; the backend relies on it. */
// oxfmt-ignore
const DIFFERENCES = {
  // Goods
  pricesMustFit:       { sale: true,   held: false, quick: true,   calculation: true },
  linesAreNumbered:    { sale: true,   held: false, quick: false,  calculation: true },
  giftRemark:          { sale: '赠品', held: '',    quick: '赠品', calculation: '赠品' },

  // Payments: what the shop keeps, without change and member's balance, or the lines as they stand
  onlyWhatIsKept:      { sale: true,   held: false, quick: true,   calculation: true },

  // Header
  accountOfFirstPay:   { sale: true,   held: false, quick: true,   calculation: true },
  hasOrderDiscount:    { sale: true,   held: false, quick: true,   calculation: true },
  hasOtherCost:        { sale: false,  held: true,  quick: false,  calculation: false },
  hasDepotRecord:      { sale: false,  held: true,  quick: false,  calculation: false },
  hasStoreId:          { sale: true,   held: true,  quick: false,  calculation: false },
  hasSalerName:        { sale: true,   held: false, quick: true,   calculation: true },
  hasSalerInfo:        { sale: true,   held: true,  quick: 'shared', calculation: false },

  // Promotions; of coupons, the picker's verdict counts or the backend's, and all chosen or only usable ones are named
  pointsComeFirst:     { sale: false,  held: true,  quick: true,   calculation: false },
  pickerJudgesCoupons: { sale: true,   held: false, quick: false,  calculation: true },
  namesAllCoupons:     { sale: true,   held: false, quick: false,  calculation: true },
  hasSpecialPrices:    { sale: true,   held: true,  quick: true,   calculation: false },
  hasVouchers:         { sale: true,   held: true,  quick: false,  calculation: false }
} as const

export type Traits = { [Name in keyof typeof DIFFERENCES]: (typeof DIFFERENCES)[Name][SaleRequestKind] }

/** One column of the table. */
export const traitsOf = (kind: SaleRequestKind) => mapValues(DIFFERENCES, (row) => row[kind]) as Traits
