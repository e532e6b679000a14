import { ITEM_TYPE, SOURCE_TERMINAL } from '@/core/base/constants'
import { type Amount, cents, money, moneyText, sum } from '@/core/base/money'
import type { FreeLine, ReturnedLine } from './returnGoods'
import { type RefundSettlement, returnPayments, type ReturnSummary } from './returnPayments'
import type { Id } from './types'

/* A return as the backend takes it: one form, whichever editor it comes from. */

interface DocumentIds {
  id?: Id
  ordersSn?: string
  frontSn?: string
  frontType?: number
  optimisticLockVersion?: number
}

interface PricedLine {
  type: 1 | 2
  price: Amount
  quantity: number
}

export interface ReturnToSave {
  /** What only this editor says in the document's header. */
  header: object
  lines: PricedLine[]
  summary: ReturnSummary
  settlement: RefundSettlement
  saler: { saler?: { id: Id; name: string }; salerInfo?: string }
  clientId: Id
  storehouse: { val: Id; storeId?: Id | null }
  authCode?: string
  /** The document that an earlier payment code has made. */
  document?: DocumentIds
}

function identity({ id, ordersSn, frontSn, frontType, optimisticLockVersion }: DocumentIds = {}) {
  return id ? { id, ordersSn, frontSn, frontType, optimisticLockVersion } : {}
}

export function returnRequest(given: ReturnToSave) {
  const { summary, settlement, storehouse, clientId, authCode } = given
  const { reasonType, remark, balanceUse } = settlement
  const payments = returnPayments(settlement.refundAccountList, summary)
  const { saler, salerInfo } = given.saler
  const order = {
    itemType: ITEM_TYPE.REFUND,
    alreadyPaid: payments.alreadyPaid,
    discount: 100,
    totalAmount: moneyText(listTotal(given.lines)),
    trueTotalAmount: summary.trueAmount,
    wipeZero: 0,
    otherCost: 0,
    businessTime: Date.now(),
    sourceTerminal: SOURCE_TERMINAL.RETAIL,
    depotId: storehouse.val,
    storeId: storehouse.storeId ?? undefined,
    clientId,
    accountId: payments.accountId,
    ...given.header,
    ...(saler && { saler, salerId: saler.id, salerName: saler.name }),
    ...(salerInfo && { salerInfo }),
    ...(authCode && identity(given.document))
  }
  const ordersUesBalance = balanceUse &&
    !summary.refundStatus && {
      balance: cents(summary.trueAmount).abs().toNumber(),
      capitalBalance: balanceUse.deductCapitalBalance,
      giftBalance: balanceUse.deductGiftBalance,
      noGiftBalanceStatus: balanceUse.enable
    }
  return {
    order: JSON.stringify(order),
    goods: JSON.stringify(given.lines),
    saleCombinedPays: JSON.stringify(payments.saleCombinedPays),
    salePayTradeRefund: payments.isByPhone ? JSON.stringify({ reasonType, remark }) : undefined,
    ordersUesBalance: ordersUesBalance ? JSON.stringify(ordersUesBalance) : undefined,
    authCode
  }
}

const skuOf = ({ goodsSn, colorId, sizeId }: Pick<FreeLine, 'goodsSn' | 'colorId' | 'sizeId'>) => ({
  goodsSn,
  colorId,
  sizeId
})

type Exchanged = FreeLine | ReturnedLine
/** Of a return against a sale: the rate is what was really paid. */
export function exchangedLineFields(line: Exchanged & { id?: Id; isReplenish?: number }, showOrder: number) {
  const { quantity, price, truePrice, discount, trueAmount, type, isReplenish, id } = line
  const amount = moneyText(money(price).times(quantity))
  return {
    ...skuOf(line),
    quantity,
    price,
    truePrice,
    amount,
    trueAmount,
    discount: money(amount).isZero() ? discount : moneyText(money(trueAmount).div(money(amount)).times(100)),
    type,
    isReplenish,
    packetNumber: 1,
    remark: '',
    showOrder,
    ...(type === ITEM_TYPE.REFUND && { id })
  }
}

/** Of a return of its own. */
export function freeLineFields(line: FreeLine) {
  const { quantity, price, truePrice, amount, trueAmount, discount, type, packetNumber, isReplenish } = line
  return { ...skuOf(line), quantity, price, truePrice, amount, trueAmount, discount, type, packetNumber, isReplenish }
}

/** What comes back less what is taken, by list prices. */
const listTotal = (lines: readonly PricedLine[]) =>
  sum(
    lines.map(({ type, price, quantity }) =>
      money(price)
        .times(quantity)
        .times(type === ITEM_TYPE.REFUND ? 1 : -1)
    )
  )
