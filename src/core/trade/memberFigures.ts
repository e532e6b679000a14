import { money, moneyText, type Amount } from '@/core/base/money'
import { dayjs } from '@/core/base/time'

/* What every screen tells of a member, worked out from what the backend sends. */

type Time = number | string | null | undefined
interface PaidCard {
  promotionName?: string
  discount?: Amount
  /** 1: the discount is in force. */
  discountStatus?: number
}

/** What the member holds; below zero, what is owed. The backend keeps it the other way round, as the shop's debt. */
export const heldBalance = (ledger: Amount) => moneyText(money(ledger).neg())

/** A paid card stands in for the level. */
export const levelName = ({ paidMember, memberGrade }: { paidMember?: PaidCard | null; memberGrade?: string }) =>
  paidMember?.promotionName || memberGrade || ''

// 0 is a discount that nobody has set, not goods for nothing.
const percentOf = (discount: Amount) => money(discount).toNumber() || undefined

/** In percent; nothing where the card brings none. */
export const cardDiscount = (card?: PaidCard | null) =>
  card?.discountStatus === 1 ? percentOf(card.discount) : undefined

export interface Discounts {
  paidMember?: PaidCard | null
  /** The level's, and the member's own. */
  clientPointDiscount?: Amount
  discount?: Amount
}
/** In percent: the paid card's, the level's where levels count, or the member's own; 100 = none. */
export function memberDiscount({ paidMember, clientPointDiscount, discount }: Discounts, levelsCount: boolean) {
  const ofCard = cardDiscount(paidMember)
  return {
    percent: ofCard ?? percentOf(levelsCount ? clientPointDiscount : discount) ?? 100,
    byLevel: ofCard !== undefined || levelsCount
  }
}

/** Whole days between the two, by the calendar. */
const daysBetween = (time: Time, today: Time) => dayjs(today).startOf('day').diff(dayjs(time).startOf('day'), 'day')

export function lastPurchaseText(time: Time, today: Time = Date.now()) {
  if (!time) return '无消费'
  const days = daysBetween(time, today)
  return days > 0 ? `${days}天前消费` : '今天消费'
}

/** Joined on this day. */
export const isNewMember = (createTime: Time, today: Time = Date.now()) =>
  Boolean(createTime) && dayjs(createTime).isSame(today, 'day')

/** In whole years: who was born on a 29th of February is a year older on the 1st of March. */
export function ageAt(birthday: Time, today: Time = Date.now()) {
  const [born, now] = [dayjs(birthday), dayjs(today)]
  return now.year() - born.year() - (now.format('MMDD') < born.format('MMDD') ? 1 : 0)
}
