import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { nextTick } from 'vue'
import WholeStepper from './WholeStepper.vue'

test.each([
  [1, ['', '5'], [5]],
  [1, ['', '-'], []],
  [1, [''], []],
  [-100, ['', '-', '-5'], [-5]],
  [-100, ['-'], []]
])('from %i on: what is typed after the old number was deleted, as %j, gives %j', async (min, typed, given) => {
  const stepper = mount(WholeStepper, {
    props: { modelValue: 1, min, max: 100, 'onUpdate:modelValue': (modelValue) => stepper.setProps({ modelValue }) }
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
