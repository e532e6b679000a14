import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { h, KeepAlive } from 'vue'
import PointRulesPage from './PointRulesPage.vue'

vi.mock('@/core/base/backend/request', () => ({ httpRequest: async () => ({ statusCode: 1, object: null }) }))

test('a company without any rules can set them', async () => {
  const stubs = { MemberFrame: { template: '<div><slot /></div>' } }
  const page = mount({ render: () => h(KeepAlive, () => h(PointRulesPage)) }, { global: { stubs } })
  await flushPromises()
  expect(page.text()).toContain('消费产生积分')
})
