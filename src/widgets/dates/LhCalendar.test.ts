import { mount } from '@vue/test-utils'
import { Calendar, type CalendarInstance } from 'vant'
import { expect, test } from 'vitest'
import { nextTick } from 'vue'
import LhCalendar from './LhCalendar.vue'

const may = (day: number) => new Date(2026, 4, day)

test.each([
  ['is turned round and counts as finished', 3, [may(1), may(3)], { select: 2, confirm: 1, overRange: 0 }],
  ['that is too long ends at the limit and waits', 2, [may(1), may(2)], { select: 2, confirm: 0, overRange: 1 }]
])('a range picked backwards %s', async (_, maxRange, range, told) => {
  const attrs = { defaultDate: null, minDate: may(1), maxDate: may(31) }
  const calendar = mount(LhCalendar, { props: { type: 'range', show: true, showConfirm: false, maxRange }, attrs })
  await nextTick()
  const kit = calendar.findComponent(Calendar)
  // The kit begins anew with a day before the first.
  for (const day of [3, 1]) kit.vm.$emit('select', [may(day)])

  expect(calendar.emitted('select')!.at(-1)).toEqual([range])
  expect((kit.vm as CalendarInstance).getSelectedDate()).toEqual(range)
  for (const [event, times] of Object.entries(told)) expect(calendar.emitted(event) ?? [], event).toHaveLength(times)
})
