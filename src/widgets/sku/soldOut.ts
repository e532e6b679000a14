import type { Amount } from '@/core/base/money'

interface Stocked {
  currentNumber?: Amount
  availableNumber?: Amount
}

const pieces = (number: Amount) => Math.trunc(Number(number)) || 0

/** The stock that counts, as goods and SKUs carry it; a text such as 无 is none. */
export const stockBy = ({ currentNumber, availableNumber }: Stocked, basis: string) =>
  pieces(basis === 'availableNumber' ? availableNumber : currentNumber)

/** What is said of goods that are sold out; nothing while there are any. */
export function soldOutText(goods: Stocked, basis: string, its = '商品的') {
  if (stockBy(goods, basis) > 0) return ''
  if (basis === 'availableNumber') return `${its}可用库存不足！`
  return basis ? `${its}当前库存不足！` : '当前商品库存不足！'
}

/** What the stock that counts is called. */
export const stockName = (basis: string) => (basis === 'availableNumber' ? '可用库存' : basis ? '当前库存' : '库存')
