import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { dayjs } from '@/core/base/time'
import LhSelectDay from './LhSelectDay.vue'
import { asOfToday, rangeOf } from './ranges'

const at = (time: string) => dayjs(time).toDate()

test.each([
  ['today', '2026-03-10', '2026-03-10'],
  ['yesterday', '2026-03-09', '2026-03-09'],
  ['week', '2026-03-04', '2026-03-10'],
  ['month', '2026-02-09', '2026-03-10']
] as const)('%s', (preset, begin, end) => {
  vi.useFakeTimers({ now: at('2026-03-10 15:30') })
  expect(rangeOf(preset)).toEqual([at(`${begin} 00:00:00.000`), at(`${end} 23:59:59.999`)])
  vi.useRealTimers()
})

test('a range is asked for in whole days, and a preset as of the day on which that is', () => {
  vi.useFakeTimers({ now: at('2026-03-10 23:59') })
  const week = rangeOf('week')!
  vi.setSystemTime(at('2026-03-12 00:01'))
  expect(asOfToday(week)).toEqual([at('2026-03-06'), at('2026-03-12 23:59:59.999')])
  // As the calendar gives them.
  expect(asOfToday([at('2026-03-01'), at('2026-03-12')])).toEqual([at('2026-03-01'), at('2026-03-12 23:59:59.999')])
  vi.useRealTimers()
})

test('a list hears of the range before it hears of the choice, and of no choice that it made itself', () => {
  const heard: string[] = []
  const { vm } = mount(LhSelectDay, {
    props: {
      'onUpdate:model-value': (range: Date[]) => heard.push(`${dayjs(range[1]).diff(range[0], 'day') + 1} days`),
      onChange: (preset: string) => heard.push(preset)
    }
  })
  vm.setDateFilterValue('month', true)
  vm.setDateFilterValue('today')
  vm.updateSearchDate(['2026-03-01', at('2026-03-03').getTime()])
  vm.refreshShortcuts()
  expect(heard).toEqual(['7 days', '30 days', '1 days', 'today', '3 days'])
})
