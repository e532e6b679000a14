import { expect, test } from 'vitest'
import type { ClientLevelDowngradeRule, ClientLevelUpgradeRule } from '@/api/members'
import { formatDiscount, formatTimes, formatToNumber } from '../digits'
import { describeLevelRules, levelRulesFault, levelRulesToSave, readLevelRules } from './levelRules'

const SILVER = { id: 2, name: '银卡', discount: 95, showOrder: 10 }
const GOLD = { id: 3, name: '金卡', discount: 90, showOrder: 20 }
const rules = (upgrade: ClientLevelUpgradeRule = {}, downgrade: ClientLevelDowngradeRule = {}) =>
  readLevelRules(GOLD, {
    clientLevelId: 3,
    clientLevelUpgradeRuleVO: upgrade,
    clientLevelDowngradeRuleVO: downgrade
  })

test.each([
  [{ consumeUpgradeEnable: 1, consumeUpgradeTimeType: 2 }, {}, '消费升级已启用，请选择日期'],
  [{ consumeUpgradeEnable: 1 }, {}, '消费升级已启用，请输入累计消费金额'],
  [{ consumeUpgradeEnable: 1, consumeUpgradeCumulativeType: 2 }, {}, '消费升级已启用，请输入累计获得积分'],
  [{ rechargeUpgradeEnable: 1 }, {}, '充值升级已启用，请输入充值金额'],
  [{ inviteUpgradeEnable: 1, inviteUpgradeCount: '100000' }, {}, '邀请人数需填写大于 0 的整数。'],
  [{ upgradeAwardEnable: 1 }, {}, '升级奖励已启用，请选择对应赠送奖励'],
  [{}, { downgradeEnable: 1, downgradeType: 3 }, '降级规则中时间段内累计消费金额已选中，请输入正确降级金额'],
  [{}, { downgradeEnable: 1 }, '降级规则已开启，请选择将降级的等级'],
  [{}, { downgradeEnable: 0, downgradeType: 3 }, undefined]
])('%o and %o', (upgrade, downgrade, fault) => {
  expect(levelRulesFault(rules(upgrade, downgrade))).toBe(fault)
})

test('a level without rules starts with a year, and nothing switched on', () => {
  const none = readLevelRules(GOLD)
  expect(none).toMatchObject({ clientLevelId: 3, days: 365, awards: [], coupons: [] })
  expect(describeLevelRules(none, [], []).flatMap(({ lines }) => lines)).toEqual([])
})

test('stored rules are read out, and go back as they came with what the form doesn’t know', () => {
  const upgrade = {
    consumeUpgradeEnable: 1,
    consumeUpgradeTimeType: 2,
    consumeUpgradeTimeTypeValue: '2026-01-01',
    consumeUpgradeCumulativeType: 2,
    consumeUpgradeCumulativeTypeValue: 800,
    upgradeAwardEnable: 1,
    upgradeAwardCoupons: '4,7',
    giftCouponList: null,
    creator: '林'
  }
  const downgrade = {
    downgradeEnable: 1,
    downgradeType: 2,
    downgradeTimeType: 2,
    downgradeTimeTypeValue: 6,
    downgradeClientLevelId: 2
  }
  const read = rules(upgrade, downgrade)
  expect(describeLevelRules(read, [SILVER], [{ id: 7, shareContent: '满减', shareTitle: '20元' }])).toEqual([
    { title: '升级规则', lines: ['消费升级：2026-01-01起至今，历史累计获取积分达800升至本级；'] },
    { title: '升级奖励', lines: ['赠送优惠券：满减(20元);'] },
    { title: '降级规则', lines: ['进入当前级别后6月降级至银卡'] }
  ])
  const saved = levelRulesToSave(read)
  expect(saved.clientLevelUpgradeRuleVO).toMatchObject({ ...upgrade, upgradeAwardPoint: null, giftCouponList: [] })
  expect(saved.clientLevelDowngradeRuleVO).toMatchObject(downgrade)
})

test('what is typed becomes a number at once', () => {
  expect(['0100', '0', '12a3', ''].map(formatToNumber)).toEqual(['100', '1', '123', ''])
  expect(['9a5', '150', ''].map(formatDiscount)).toEqual(['95', '100', ''])
  expect(['150', '2.75', '1..2', 'x', '.', '.5'].map(formatTimes)).toEqual(['100', '2.7', '1.', '', '0.', '.5'])
})
