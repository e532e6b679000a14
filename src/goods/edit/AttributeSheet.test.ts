import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { touch } from '@/app/directives'
import { httpRequest } from '@/core/base/backend/request'
import * as messages from '@/core/base/messages'
import { appStore } from '@/core/store'
import LhPopup from '@/widgets/LhPopup.vue'
import { signedIn } from '../../../sandbox/backend.ts'
import AttributeSheet from './AttributeSheet.vue'

type Brand = ReturnType<typeof signedIn>['shop']['brands'][number]

vi.mock('@/core/base/backend/request', () => ({ httpRequest: vi.fn() }))

test('goods keep their brand while another one is held or deleted, also one that was tapped before, and lose it with its own', async () => {
  const { ask, shop } = signedIn()
  vi.mocked(httpRequest).mockImplementation(async (request) => ask(request) as never)
  vi.spyOn(messages, 'confirmed').mockResolvedValue(true)
  const brandOf = (id: number): Brand => ({ ...shop.brands[0]!, id, name: `品牌${id}` })
  const [own, other, third] = [brandOf(97), brandOf(98), brandOf(99)]
  shop.brands.push(own, other, third)
  appStore.commit('user/SET_USER_LOGIN_INFO', { accessResource: ['blandEdit'] })
  await appStore.dispatch('bland/setBindList', false)

  const sheet = mount(AttributeSheet, {
    props: { show: true, title: '品牌', selectInputData: { id: own.id } },
    global: { directives: { touch, showScrollTip: {} }, components: { 'lh-popup': LhPopup } },
    attachTo: document.body
  })
  await flushPromises()
  const button = (name: string) => [...document.querySelectorAll('button')].find((one) => one.innerText === name)!
  const touchDown = (name: string) => button(name).dispatchEvent(new PointerEvent('pointerdown'))
  async function hold({ name }: Brand) {
    vi.useFakeTimers()
    touchDown(name)
    vi.advanceTimersByTime(1000)
    vi.useRealTimers()
    await flushPromises()
  }
  function tap({ name }: Brand) {
    touchDown(name)
    button(name).click()
  }
  async function remove(brand: Brand) {
    await hold(brand)
    button('删除').click()
    await vi.waitFor(() => expect(shop.brands).not.toContainEqual(brand))
    await flushPromises()
  }
  const chosen = () => sheet.emitted('selectData')?.at(-1)

  await hold(other)
  button('确定').click()
  expect(chosen()).toEqual([{ id: own.id }])
  tap(other)
  await remove(other)
  expect(sheet.emitted('selectData')).toHaveLength(1)
  button('确定').click()
  expect(chosen()).toEqual([{ id: own.id }])
  tap(third)
  await remove(own)
  expect(chosen()).toEqual([{}])
})
