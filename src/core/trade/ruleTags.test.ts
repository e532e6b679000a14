import { expect, test } from 'vitest'
import { buildRuleTags, capTags } from './ruleTags'

const rules = [
  { condition: 300, promotion: 50 },
  { condition: 500, promotion: 100 }
]

test('a promotion tells its tiers, or its only rule', () => {
  const money = { salesPromotionCondition: 1, mode: 2, rulesList: rules }
  expect(buildRuleTags({ ...money, salesPromotionConditionValue: 'reduce' })).toEqual(['满300元减50', '满500元减100'])
  const single = { salesPromotionConditionConfig: 2, salesPromotionConditionDiscount: 8 }
  expect(buildRuleTags({ ...single, salesPromotionConditionValue: 'discount' })).toEqual(['满2件打8折'])
  expect(buildRuleTags({ ...single, salesPromotionConditionValue: 'present' })).toEqual(['满2件送8件'])
})

test.each([
  { lines: 2, widths: [40, 40, 40, 40], shown: 3, why: 'all fit' },
  { lines: 2, widths: [40, 40, 40, 40, 40], shown: 3, why: 'the ellipsis stands for one' },
  { lines: 1, widths: [40, 40, 40], shown: 1, why: 'one before the ellipsis' },
  { lines: 1, widths: [90, 90], shown: 0, why: 'only the last' }
])('the highest tier stays in sight: $why', ({ lines, widths, shown }) => {
  expect(capTags(widths, { width: 100, lines, ellipsis: 10 })).toBe(shown)
})
