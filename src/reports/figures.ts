import { CODELESS_GOODS } from '@/core/base/constants'
import { isSameId, type Id } from '@/core/base/ids'
import { moneyText, type Amount } from '@/core/base/money'
import { BALANCE_NAME } from '@/core/trade/paymentKinds'

/* How figures and names stand in all reports. */

/** For figures that the user may not see, or hasn't opened. */
export const shownIf = (isOpen: boolean, value: Amount) => (isOpen ? moneyText(value) : '***')

/** Where the money of a sale went; what the accounts haven't got came from the member's balance. */
export function accountText(sale: {
  itemType?: number
  accountNames?: string | null
  orderAlreadyPaid?: Amount
  orderSaleAmount?: Amount
}) {
  const { itemType, orderAlreadyPaid, orderSaleAmount } = sale
  const accountNames = sale.accountNames ?? ''
  const isPartlyBalance =
    itemType === 1 && accountNames !== BALANCE_NAME && Number(orderAlreadyPaid) < Number(orderSaleAmount)
  return isPartlyBalance ? `${accountNames}+${BALANCE_NAME}` : accountNames
}

export const customerText = ({ clientId, clientName }: { clientId?: Id; clientName?: string }) =>
  isSameId(clientId, 0) ? '散客' : clientName

interface Sold {
  goodsSn: string
  goodsName: string
  colorName?: string
  sizeName?: string
}
const isCodeless = ({ goodsSn }: Sold) => isSameId(goodsSn, CODELESS_GOODS.GOODS_SN)

export const goodsText = (sold: Sold) =>
  isCodeless(sold) ? CODELESS_GOODS.GOOD_NAME : [sold.goodsName, sold.goodsSn].filter(Boolean).join(' - ')

export const shadeOf = (sold: Sold) =>
  isCodeless(sold)
    ? { color: CODELESS_GOODS.COLOR_NAME, size: CODELESS_GOODS.SIZE_NAME }
    : { color: sold.colorName, size: sold.sizeName }
