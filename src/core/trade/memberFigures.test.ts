import { expect, test } from 'vitest'
import { ageAt, heldBalance, isNewMember, lastPurchaseText, memberDiscount } from './memberFigures'

test('what the shop owes is what the member holds', () => {
  expect([-120.5, 30, null, '', -0.005, 'x'].map(heldBalance as (ledger: unknown) => string)).toEqual([
    '120.50',
    '-30.00',
    '0.00',
    '0.00',
    '0.01',
    '0.00'
  ])
})

const NOON = '2024-03-05 12:00'
test.each([
  ['2024-03-05 00:00', '今天消费'],
  ['2024-03-04 23:59', '1天前消费'],
  ['2024-02-28 12:01', '6天前消费'],
  // The backend's clock is ahead.
  ['2024-03-05 12:01', '今天消费'],
  [null, '无消费']
])('a last purchase at %s reads %s', (time, text) => expect(lastPurchaseText(time, NOON)).toBe(text))

test('a member is new on the day of joining', () => {
  expect([NOON, '2024-03-04 23:59', undefined].map((time) => isNewMember(time, '2024-03-05 23:00'))).toEqual([
    true,
    false,
    false
  ])
})

test.each([
  ['1990-03-05', 34],
  ['1990-03-06', 33],
  ['1992-02-29', 32],
  ['2023-03-06', 0]
])('who was born on %s is %i', (birthday, age) => expect(ageAt(birthday, NOON)).toBe(age))

const card = { discount: 88, discountStatus: 1 }
test.each([
  [{ discount: 90, clientPointDiscount: 85 }, true, 85, true],
  [{ discount: 90, clientPointDiscount: 85 }, false, 90, false],
  [{ discount: 90, clientPointDiscount: 85, paidMember: card }, false, 88, true],
  [{ discount: 90, clientPointDiscount: 85, paidMember: { ...card, discountStatus: 0 } }, false, 90, false],
  [{ discount: 90, paidMember: { ...card, discount: 0 } }, false, 90, false],
  [{ discount: 0 }, false, 100, false]
])('of %o, with levels counting: %s, %i %% are paid', (member, levelsCount, percent, byLevel) =>
  expect(memberDiscount(member, levelsCount)).toEqual({ percent, byLevel })
)
