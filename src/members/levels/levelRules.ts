import type {
  ClientLevel,
  ClientLevelDowngradeRule,
  ClientLevelUpgradeRule,
  CouponOffer,
  UpdownRuleInfo
} from '@/api/members'
import type { Id } from '@/api/replies'
import { isSameId } from '@/core/base/ids'

type Typed = number | string

/** How long somebody stays, and how much they have to do for it. */
interface Term {
  /** 1 days, 2 months, 3 years. */
  unit: number
  time: Typed
  value: Typed
}
/** Each choice keeps what was typed beside it: only the chosen one is saved. */
export interface LevelRules {
  clientLevelId: Id
  upgrade: ClientLevelUpgradeRule
  downgrade: ClientLevelDowngradeRule
  /** The period of what was spent: days up to now, or a first day. */
  days: Typed
  since: string
  /** What has to be reached: money spent, points earned. */
  sums: { 1: Typed; 2: Typed }
  /** 1 points, 2 coupons. */
  awards: number[]
  coupons: number[]
  /** By downgradeType; at the end of the year there's nothing to set. */
  terms: Record<number, Term>
}

export const UNITS = [
  { id: 1, name: '天' },
  { id: 2, name: '月' },
  { id: 3, name: '年' }
]

const NO_UPGRADE: ClientLevelUpgradeRule = {
  consumeUpgradeEnable: 0,
  consumeUpgradeTimeType: 1,
  consumeUpgradeTimeTypeValue: '',
  consumeUpgradeCumulativeType: 1,
  consumeUpgradeCumulativeTypeValue: '',
  rechargeUpgradeEnable: 0,
  rechargeUpgradeAmount: '',
  inviteUpgradeEnable: 0,
  inviteUpgradeCount: '',
  upgradeAwardEnable: 0,
  upgradeAwardPoint: 0,
  upgradeAwardCoupons: ''
}
const NO_DOWNGRADE: ClientLevelDowngradeRule = {
  downgradeEnable: 0,
  downgradeType: 1,
  downgradeTimeType: 1,
  downgradeTimeTypeValue: '',
  downgradeTimeTypeConditionValue: '',
  downgradeClientLevelId: ''
}

/** A level without rules has none stored. */
export function readLevelRules(level: ClientLevel, info?: UpdownRuleInfo): LevelRules {
  const clientLevelId = info?.clientLevelId ?? level.id
  const upgrade = { ...NO_UPGRADE, ...info?.clientLevelUpgradeRuleVO, clientLevelId }
  const downgrade = { ...NO_DOWNGRADE, ...info?.clientLevelDowngradeRuleVO, clientLevelId }
  const hasPeriod = info?.clientLevelUpgradeRuleVO?.consumeUpgradeTimeTypeValue !== undefined
  const period = upgrade.consumeUpgradeTimeTypeValue ?? ''
  const sum = upgrade.consumeUpgradeCumulativeTypeValue ?? ''
  const byDate = upgrade.consumeUpgradeTimeType === 2
  const byPoints = upgrade.consumeUpgradeCumulativeType === 2
  const coupons = (upgrade.upgradeAwardCoupons ?? '').split(',').filter(Boolean).map(Number)
  const terms: LevelRules['terms'] = Object.fromEntries(
    [1, 2, 3, 4].map((type) => [type, { unit: 1, time: '', value: '' }])
  )
  if (terms[downgrade.downgradeType ?? 0])
    terms[downgrade.downgradeType!] = {
      unit: downgrade.downgradeTimeType || 1,
      time: downgrade.downgradeTimeTypeValue ?? '',
      value: downgrade.downgradeTimeTypeConditionValue ?? ''
    }
  return {
    clientLevelId,
    upgrade,
    downgrade,
    days: hasPeriod && !byDate ? period : 365,
    since: byDate ? String(period) : '',
    sums: { 1: byPoints ? '' : sum, 2: byPoints ? sum : '' },
    awards: [...(Number(upgrade.upgradeAwardPoint) ? [1] : []), ...(coupons.length ? [2] : [])],
    coupons,
    terms
  }
}

export const risesAtAll = ({ upgrade }: LevelRules) =>
  Boolean(upgrade.consumeUpgradeEnable || upgrade.rechargeUpgradeEnable || upgrade.inviteUpgradeEnable)

const sumOf = ({ upgrade, sums }: LevelRules) => sums[upgrade.consumeUpgradeCumulativeType === 2 ? 2 : 1]

/** The first thing that is missing. */
export function levelRulesFault(rules: LevelRules): string | undefined {
  const { upgrade, downgrade, days, since, awards, coupons, terms } = rules
  const byDate = upgrade.consumeUpgradeTimeType === 2
  const byPoints = upgrade.consumeUpgradeCumulativeType === 2
  if (upgrade.consumeUpgradeEnable) {
    if (!(byDate ? since : days)) return `消费升级已启用，请${byDate ? '选择日期' : '输入指定时段'}`
    if (!sumOf(rules)) return `消费升级已启用，请输入累计${byPoints ? '获得积分' : '消费金额'}`
  }
  if (upgrade.rechargeUpgradeEnable && !upgrade.rechargeUpgradeAmount) return '充值升级已启用，请输入充值金额'
  if (upgrade.inviteUpgradeEnable) {
    if (!upgrade.inviteUpgradeCount) return '请填写邀请人数。'
    if (Number(upgrade.inviteUpgradeCount) > 99_999) return '邀请人数需填写大于 0 的整数。'
  }
  if (upgrade.upgradeAwardEnable) {
    if (!awards.length) return '升级奖励已启用，请选择对应赠送奖励'
    if (awards.includes(1) && !Number(upgrade.upgradeAwardPoint)) return '赠送积分已勾选，请输入积分'
    if (awards.includes(2) && !coupons.length) return '赠送优惠券已勾选，请选择优惠券'
  }
  if (!downgrade.downgradeEnable) return undefined
  const type = downgrade.downgradeType ?? 0
  const term = terms[type]
  if (!term) return '降级规则已开启，请选择对应的降级规则'
  if (type === 2 && !term.time) return '降级规则中生效起时间已选中，请输入正确降级天数'
  if (type === 3 && !term.value) return '降级规则中时间段内累计消费金额已选中，请输入正确降级金额'
  if (type === 3 && !term.time) return '降级规则中时间段内累计消费金额已选中，请输入正确降级天数'
  if (type === 4 && !term.value) return '降级规则中时间段内累计积分已选中，请输入正确降级积分'
  if (type === 4 && !term.time) return '降级规则中时间段内累计积分已选中，请输入正确天数'
  return downgrade.downgradeClientLevelId ? undefined : '降级规则已开启，请选择将降级的等级'
}

export function levelRulesToSave(rules: LevelRules): UpdownRuleInfo {
  const { clientLevelId, upgrade, downgrade, days, since, awards, coupons, terms } = rules
  const { inviteUpgradeEnable, inviteUpgradeCount } = upgrade
  const term = terms[downgrade.downgradeType ?? 0]
  return {
    clientLevelId,
    clientLevelUpgradeRuleVO: {
      ...upgrade,
      consumeUpgradeTimeTypeValue: upgrade.consumeUpgradeTimeType === 2 ? since : days,
      consumeUpgradeCumulativeTypeValue: sumOf(rules),
      inviteUpgradeCount: inviteUpgradeEnable && inviteUpgradeCount ? Number(inviteUpgradeCount) : inviteUpgradeCount,
      upgradeAwardPoint: awards.includes(1) ? upgrade.upgradeAwardPoint : null,
      upgradeAwardCoupons: awards.includes(2) ? coupons.join() : null,
      ...('giftCouponList' in upgrade && { giftCouponList: upgrade.giftCouponList || [] })
    },
    clientLevelDowngradeRuleVO: {
      ...downgrade,
      ...(term && {
        downgradeTimeType: term.unit || 1,
        downgradeTimeTypeValue: term.time,
        downgradeTimeTypeConditionValue: term.value
      })
    }
  }
}

/** An offer that can't be given any more stays until it is taken out. */
export type AwardCoupon = CouponOffer & { disabled?: 1 }
export const couponLabel = ({ shareContent = '', shareTitle }: CouponOffer) =>
  shareContent + (shareTitle ? `(${shareTitle})` : '')

/** The stored rules in words: how members rise, what they get for it, how they fall. */
export function describeLevelRules(rules: LevelRules, levels: ClientLevel[], offers: AwardCoupon[]) {
  const { upgrade, downgrade, days, since, coupons, awards, terms } = rules
  const byPoints = upgrade.consumeUpgradeCumulativeType === 2
  const period = upgrade.consumeUpgradeTimeType === 2 ? `${since}起至今，` : `${days}天之内，`
  const rise = [
    upgrade.consumeUpgradeEnable &&
      `消费升级：${period}${byPoints ? '历史累计获取积分达' : '累计消费金额达'}${sumOf(rules)}${byPoints ? '' : '元'}升至本级；`,
    upgrade.rechargeUpgradeEnable && `充值升级：单次充值达${upgrade.rechargeUpgradeAmount}元时升至本级；`,
    upgrade.inviteUpgradeEnable && `老带新升级：邀请${upgrade.inviteUpgradeCount}人时升至本级；`
  ].filter((line) => typeof line === 'string')

  const given = offers.filter(({ id }) => coupons.includes(Number(id))).map((offer) => `${couponLabel(offer)};`)
  const award = upgrade.upgradeAwardEnable
    ? [
        ...(awards.includes(1) ? [`赠送${upgrade.upgradeAwardPoint}积分`] : []),
        ...(coupons.length ? [`赠送优惠券：${given.join('')}`] : [])
      ]
    : []

  const type = downgrade.downgradeType ?? 0
  const { time, unit, value } = terms[type] ?? { time: '', unit: 1, value: '' }
  const target = levels.find(({ id }) => isSameId(id, downgrade.downgradeClientLevelId))?.name ?? ''
  const after = `进入当前级别后${time}${UNITS.find(({ id }) => id === unit)?.name ?? ''}`
  const falls: Record<number, string> = {
    1: '升级当年的12月31日降级',
    2: `${after}降级至${target}`,
    3: `${after}内累计消费金额小于${value}时降级至${target}`,
    4: `${after}内累计产生积分小于${value}时降级至${target}`
  }
  return [
    { title: '升级规则', lines: rise },
    { title: '升级奖励', lines: award },
    { title: '降级规则', lines: downgrade.downgradeEnable ? [falls[type] ?? ''] : [] }
  ]
}
