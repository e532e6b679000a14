import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import * as documents from '@/api/documents'
import OrderSummary from './OrderSummary.vue'

test('every amount of a sale has two decimals', async () => {
  const line = { goodsSn: 'T1', price: 239, quantity: 1, amount: 239, discount: 85, trueAmount: 203.1 }
  const order = { ordersSn: 'PF1', trueTotalAmount: 203.1, wipeZero: 0.1, alreadyPaid: 203 }
  vi.spyOn(documents, 'getOrderOfMember').mockResolvedValue({ statusCode: 1, order, orderGoods: [line] } as never)
  const sheet = mount(OrderSummary, {
    props: { visible: true, ordersSn: 'PF1' },
    global: { stubs: { DocumentSheet: { template: '<div><slot /><slot name="totals" /></div>' } } }
  })
  await flushPromises()
  expect(sheet.text()).toMatch(/239\.00\s*1\s*239\.00\s*85\s*203\.10/)
  expect(sheet.text()).toMatch(/抹零：0\.10\s*合计金额：203\.00\s*实收金额：203\.00/)
})
