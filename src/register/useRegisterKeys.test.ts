import { mount } from '@vue/test-utils'
import { nextTick, ref } from 'vue'
import { expect, test } from 'vitest'
import { listenToWriting, takeTypedAhead, typeAhead } from '@/core/base/input/typedAhead'
import { ServerConfig } from '@/core/base/serverConfig'
import { usePanels } from '@/sale/panels'
import { useRegisterKeys } from './useRegisterKeys'

test('what is typed while the sale form is opening is for it, whatever is tapped or typed elsewhere', async () => {
  listenToWriting()
  const panels = usePanels()
  const sale = { panels, scanning: { scanTerms: {} }, newGoods: { visible: ref(false) } }
  const register = mount({ setup: () => useRegisterKeys(sale as never), render: () => null })
  panels.lock('正在结算，请稍候')
  await nextTick()
  const type = (key: string) => ServerConfig.getKeydownEventFunction!(new KeyboardEvent('keydown', { key }))
  const tap = () => document.body.dispatchEvent(new MouseEvent('pointerdown', { bubbles: true }))
  type('2')
  tap()
  typeAhead({ key: '1' })
  expect([panels.typedEarly.take(), takeTypedAhead()]).toEqual(['2', '1'])
  // 结算 is pressed once more, as nothing has come yet, and the amount typed once more.
  for (const press of [() => type('3'), tap, () => type('4'), () => type('0')]) press()
  expect(panels.typedEarly.take()).toBe('40')
  register.unmount()
})
