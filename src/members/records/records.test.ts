import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { shownBalanceRecord } from './balanceRecords'
import { useTimeFilter } from './useTimeFilter'

const record = { businessSn: 'PF1', createTime: 0, accountName: '现金' }
test.each([
  [{ businessItem: 6, realAmount: 200, balanceDueAmount: -250 }, 250, '现金200', '现金'],
  [{ businessItem: 31, realAmount: 0, balanceDueAmount: 58 }, -58, '余额58', '余额'],
  [{ businessItem: 31, realAmount: 30, balanceDueAmount: 20 }, -20, '现金30+余额20', '现金+余额'],
  [{ businessItem: 32, realAmount: -30, balanceDueAmount: 0 }, 0, '现金30', '现金'],
  [{ businessItem: 6, realAmount: 8, balanceDueAmount: -8, accountName: null }, 8, '8', ''],
  [{ businessItem: 7, realAmount: 1, balanceDueAmount: -8.18 }, 8.18, '', '']
])('%o changes the member’s balance by %d: %s', (more, balanceDueAmount, detail, orderPayway) => {
  expect(shownBalanceRecord({ ...record, ...more })).toMatchObject({ balanceDueAmount, detail, orderPayway })
})

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test.each([
  ['2024-05-19T10:00', ['2024-05-01', '2024-05-13', '2024-04-20', '2024-05-13']],
  ['2024-07-01T00:00', ['2024-07-01', '2024-07-01', '2024-06-02', '2024-06-25']]
])('on %s the periods begin on %o', (now, begins) => {
  vi.setSystemTime(new Date(now))
  const { timeList, changSelectTime, dateValue, resetTimeFilter, setDateFilterValue, activeTimeId } = useTimeFilter(1)
  const begin = () => dateValue.value.split('~')[0]
  expect(
    timeList.map(({ val }) => {
      changSelectTime(val)
      return begin()
    })
  ).toEqual(begins)
  setDateFilterValue([new Date('2024-02-03T00:00'), new Date('2024-02-05T00:00')])
  expect([dateValue.value, activeTimeId.value]).toEqual(['2024-02-03~2024-02-05', ''])
  resetTimeFilter()
  expect(begin()).toBe(begins[0])
})
