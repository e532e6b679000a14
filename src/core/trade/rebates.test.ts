import { expect, test } from 'vitest'
import { consumeBackRuleText, couponGiftRuleText, formatConsumeBackMoney } from './rebates'

test.each([
  [consumeBackRuleText({ type: 1 }, { ruleMinConsume: '100.00' }), '消费满100，返现固定金额'],
  [consumeBackRuleText({ type: 2 }), '消费金额*--%，四舍五入'],
  [consumeBackRuleText({ type: 2, backPercentage: 5, orderAmountRoundingMethod: 'ceil' }), '消费金额*5%，向上取整'],
  [consumeBackRuleText({ type: 3 }), ''],
  [couponGiftRuleText({ ruleType: 3, giftPercentage: 2 }), '消费金额*2%，四舍五入'],
  [couponGiftRuleText({ ruleType: 6 }), '消费满0，返固定优惠券'],
  [couponGiftRuleText(null), ''],
  [formatConsumeBackMoney('5'), '¥5.00'],
  [formatConsumeBackMoney('--'), '¥0.00']
])('%s', (text, expected) => expect(text).toBe(expected))
