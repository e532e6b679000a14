import { expect, test } from 'vitest'
import { money } from '@/core/base/money'
import {
  amountDue,
  calcFinalTotalAmount,
  type DueTerms,
  formulaList,
  sumUsableCoupons,
  typeOrderAmount
} from './amountDue'

const terms: DueTerms = {
  totals: { totalAmount: '250.00', totalTrueAmount: '200.50' },
  selectedCoupon: [
    { couponCode: 'A', benifitAmount: 20, isCanUse: true },
    { couponCode: 'B', benifitAmount: '5.5', isCanUse: false, uiCanUse: 1 },
    { couponCode: 'C', benifitAmount: 50, isCanUse: true, uiCanUse: false },
    {}
  ],
  otherCost: '',
  scoreAmount: 3,
  douYinPromotionAmount: null
}

test('the amount due is what the goods cost less coupons, points and vouchers', () => {
  expect(sumUsableCoupons(terms.selectedCoupon)).toEqual({ benifitAmount: money('25.5'), count: 2 })
  expect(amountDue(terms).toNumber()).toBe(172)
  expect(amountDue({ ...terms, otherCost: 10, douYinPromotionAmount: 80.25 }).toNumber()).toBe(101.75)
  expect(amountDue({ ...terms, otherCost: 'x', selectedCoupon: [], scoreAmount: '' }).toNumber()).toBe(200.5)
  expect(calcFinalTotalAmount(money('172.3'), '-0.7')).toBe('173.00')
})

test.each([
  ['a key over a selected text', { field: 'wipeZero', text: '1.205', isSelected: true }, '5', '93.50', undefined],
  ['a deletion of a selected text', { field: 'wipeZero', text: '1.2', isSelected: true }, '', '98.50', undefined],
  ['a third decimal', { field: 'wipeZero', text: '1.205' }, '1.20', '97.30', undefined],
  ['more than is due', { field: 'wipeZero', text: '98.6' }, '98.', '0.50', '抹零金额不能大于98.5'],
  ['a second point', { field: 'wipeZero', text: '1.2.' }, '1.2', '97.30', undefined],
  ['a point before any digit', { field: 'wipeZero', text: '1.20.', isSelected: true }, '0.', '98.50', undefined],
  ['more received than is due', { field: 'finalTotalAmount', text: '100' }, '-1.50', '100', undefined],
  ['nothing received', { field: 'finalTotalAmount', text: '' }, '98.50', '', undefined]
] as const)('typing %s', (_, typing, wipeZero, finalTotalAmount, message) => {
  const order = { wipeZero: '1.20', finalTotalAmount: '97.30' }
  expect(typeOrderAmount(order, typing, money('98.50'), true)).toEqual({ wipeZero, finalTotalAmount, message })
})

test('without the right to wipe off small change the received amount stays', () => {
  const order = { wipeZero: '', finalTotalAmount: '98.50' }
  const typed = typeOrderAmount(order, { field: 'finalTotalAmount', text: '98.5' }, money(98.5), false)
  expect(typed).toEqual({ ...order, message: '暂无抹零权限，无法修改实收金额' })
})

test('the formula under the order', () => {
  const shown = (wipeZero: string | number, rights: { maxScore: number; mayWipeZero: boolean }, of = terms) =>
    formulaList(of, wipeZero, rights)
      .map(({ symbol, number, text }) => symbol + number + text)
      .join(' ')
  expect(shown(-0.3, { maxScore: 500, mayWipeZero: true })).toBe(
    '250.00总金额 －49.50折扣 －3.00积分抵现 －25.50优惠券 ＋0.30抹零'
  )
  expect(shown('', { maxScore: 500, mayWipeZero: false })).toBe('250.00总金额 －3.00积分抵现 －25.50优惠券 －49.50折扣')
  expect(shown('', { maxScore: 0, mayWipeZero: true }, { ...terms, selectedCoupon: [{}] })).toBe(
    '250.00总金额 －49.50折扣 －0.00抹零'
  )
})
