import { range } from 'es-toolkit'
import type { ClientLevel, ClientLevelBaseConfig, PointBaseConfig } from '@/api/members'
import type { Id } from '@/api/replies'
import { isGiven } from '@/core/base/money'

type Typed = number | string

/** How points are earned. */
export interface EarningRules {
  consumeEnable: number
  consumeAmount: Typed
  consumePointIncome: Typed
  rechargeEnable: number
  rechargeAmount: Typed
  rechargePointIncome: Typed
  clientLevelPointEnable: number
  discountType?: number
  /** How many times as much each level earns when it buys. */
  clientLevelList: { name: string; clientLevelId: Id; pointTimes: Typed }[]
}
/** How long points last. */
export interface ValidityRules {
  pointAvailableType: number
  /** 0: every month. */
  pointAvailableTypeMonth: Typed
  pointAvailableTypeDay: Typed
}

export const readEarningRules = (
  points: PointBaseConfig = {},
  config: ClientLevelBaseConfig = {},
  levels: ClientLevel[] = []
): EarningRules => ({
  consumeEnable: points.consumeEnable ?? 0,
  consumeAmount: points.consumeAmount ?? '',
  consumePointIncome: points.consumePointIncome ?? '',
  rechargeEnable: points.rechargeEnable ?? 0,
  rechargeAmount: points.rechargeAmount ?? '',
  rechargePointIncome: points.rechargePointIncome ?? '',
  clientLevelPointEnable: config.clientLevelPointEnable ?? 0,
  discountType: config.discountType,
  clientLevelList: levels.map(({ id, name, pointTimes }) => ({ name, clientLevelId: id, pointTimes: pointTimes ?? '' }))
})
export const readValidityRules = (points: PointBaseConfig = {}): ValidityRules => ({
  pointAvailableType: points.pointAvailableType ?? 1,
  pointAvailableTypeMonth: points.pointAvailableTypeMonth ?? '',
  pointAvailableTypeDay: points.pointAvailableTypeDay ?? ''
})

export function earningRulesFault(rules: EarningRules) {
  if (rules.consumeEnable && !rules.consumeAmount) return '消费金额不能为空'
  if (rules.consumeEnable && !rules.consumePointIncome) return '消费获得积分不能为空'
  if (rules.rechargeEnable && !rules.rechargeAmount) return '充值金额不能为空'
  if (rules.rechargeEnable && !rules.rechargePointIncome) return '充值获得积分不能为空'
  const isOpen = rules.clientLevelPointEnable && rules.clientLevelList.some(({ pointTimes }) => !pointTimes)
  return isOpen ? '等级积分标准倍数不能为空' : undefined
}
export const validityRulesFault = (rules: ValidityRules) =>
  rules.pointAvailableType === 2 && !(isGiven(rules.pointAvailableTypeMonth) && rules.pointAvailableTypeDay)
    ? '已选择积分定时清零，请设置积分有效期'
    : undefined

/** The days on which points can end; the 29th of February isn't in every year. */
export function daysOf(month: Typed) {
  const count =
    Number(month) === 2 ? 28 : isGiven(month) && [0, 1, 3, 5, 7, 8, 10, 12].includes(Number(month)) ? 31 : 30
  return range(1, count + 1)
}
