import type { Id } from '@/api/replies'

/** A line of a return as it was sent: of a sale its id tells it, else SKU and direction. */
export interface SentLine {
  key: Id
  quantity: number
  /** None from older versions. */
  trueAmount?: string
}
export const sentLine = (key: Id, { quantity, trueAmount }: Omit<SentLine, 'key'>): SentLine => ({
  key,
  quantity,
  trueAmount
})
