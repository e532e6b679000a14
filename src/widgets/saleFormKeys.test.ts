import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { defineComponent, nextTick, reactive } from 'vue'
import { type SaleFormKeys, useSaleFormKeys } from './saleFormKeys'

test('popups that close in any order leave the form its own keys', async () => {
  const [pay, recharge, confirm, print] = [() => 'pay', () => 'recharge', () => 'confirm', () => 'print']
  const table: SaleFormKeys = { Enter: pay }
  const open = reactive({ recharge: true, confirm: false, done: false })
  const screen = mount(
    defineComponent(() => {
      useSaleFormKeys(() => open.recharge, { Enter: recharge }, table)
      useSaleFormKeys(() => open.confirm, { Enter: confirm }, table)
      useSaleFormKeys(() => open.done, { Enter: print }, table)
      return () => null
    })
  )
  open.confirm = true
  await nextTick()
  expect(table.Enter).toBe(confirm)
  // The recharge is booked: all of it closes at once, and its result opens.
  Object.assign(open, { recharge: false, confirm: false, done: true })
  await nextTick()
  expect(table.Enter).toBe(print)
  open.done = false
  await nextTick()
  expect(table.Enter).toBe(pay)
  screen.unmount()
})
