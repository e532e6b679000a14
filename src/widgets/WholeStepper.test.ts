import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { nextTick } from 'vue'
import { endNumber } from '@/core/base/input/endNumber'
import WholeStepper from './WholeStepper.vue'

test.each([
  [1, ['', '5'], [5]],
  [1, ['', '5', '', '3'], [5, 7, 3]],
  [1, ['', '-'], []],
  [1, ['', '0'], [1]],
  [1, [''], [1]],
  [0, [''], [0]],
  [-100, [''], [0]],
  [-100, ['', '-', '-5'], [-5]],
  [-100, ['-'], []]
])('from %i on: what is typed after the old number was deleted, as %j, gives %j', async (min, typed, given) => {
  const stepper = mount(WholeStepper, {
    props: { modelValue: 7, min, max: 100, 'onUpdate:modelValue': (modelValue) => stepper.setProps({ modelValue }) }
  })
  const field = stepper.get('input')
  for (const text of typed) {
    await field.setValue(text)
    expect(field.element.value).toBe(text)
  }
  await field.trigger('blur')
  await nextTick()
  expect(stepper.emitted('update:modelValue') ?? []).toEqual(given.map((number) => [number]))
})

test('more than can be typed comes back when that is deleted again, and never as 0', async () => {
  const stepper = mount(WholeStepper, {
    props: {
      modelValue: 1500,
      min: 0,
      max: 1500,
      'onUpdate:modelValue': (modelValue) => stepper.setProps({ modelValue, max: Math.max(999, modelValue) })
    }
  })
  for (const text of ['5', '']) await stepper.get('input').setValue(text)
  await nextTick()
  expect(stepper.emitted('update:modelValue')).toEqual([[5], [1500]])
})

const blur = (field: HTMLElement) => field.dispatchEvent(new Event('blur'))
test.each<[string, string[], (field: HTMLElement) => unknown]>([
  ['a scan takes the focus from it', [''], endNumber],
  ['it was deleted digit by digit', ['75', '5', ''], endNumber],
  ['a slow scanner has typed its code there', ['', '6', '69', ''], endNumber],
  ['its window goes behind another', [''], blur]
])('an emptied count stays as it was where %s', async (_, typed, leave) => {
  const stepper = mount(WholeStepper, {
    props: { modelValue: 7, min: -100, 'onUpdate:modelValue': (modelValue) => stepper.setProps({ modelValue }) },
    attachTo: document.body
  })
  const field = stepper.get('input')
  field.element.focus()
  for (const text of typed) await field.setValue(text)
  leave(field.element)
  await nextTick()
  expect([field.element.value, stepper.props('modelValue')]).toEqual(['7', 7])
  stepper.unmount()
})
