import { type Amount, money, moneyText } from '@/core/base/money'

/** A sale or a return, as lists of documents have it. */
interface SoldDocument {
  businessType?: string
  trueTotalAmount?: Amount
}

export const isSale = ({ businessType }: SoldDocument) => businessType === '销售单'

/** What a return costs the shop is negative. */
export const signed = (row: SoldDocument, amount?: Amount) => money(amount).times(isSale(row) ? 1 : -1)

export const amountOf = (row: SoldDocument) => moneyText(signed(row, row.trueTotalAmount))
