import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { useArrivals } from '../arrivals'
import AddPicture from './AddPicture.vue'

vi.mock('@/core/base/backend/request', () => ({ httpRequest: () => new Promise(() => {}) }))

test('a form doesn’t wait for ever for a picture whose tile has gone', async () => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Windows')
  let arrivals!: ReturnType<typeof useArrivals>
  const form = mount(
    {
      components: { AddPicture },
      props: { hasRoom: Boolean },
      setup: () => void (arrivals = useArrivals()),
      template: '<add-picture v-if="hasRoom" />'
    },
    { props: { hasRoom: true }, global: { stubs: { 'lh-popup': true } } }
  )
  const input = form.find('input')
  Object.defineProperty(input.element, 'files', { value: [new File(['x'], 'a.png', { type: 'image/png' })] })
  await input.trigger('change')
  await flushPromises()
  const haveCome = vi.fn()
  void arrivals.haveCome().then(haveCome)
  await flushPromises()
  expect(haveCome).not.toHaveBeenCalled()
  await form.setProps({ hasRoom: false })
  await flushPromises()
  expect(haveCome).toHaveBeenCalledExactlyOnceWith(false)
})
