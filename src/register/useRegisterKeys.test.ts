import { mount } from '@vue/test-utils'
import { nextTick, ref } from 'vue'
import { expect, test } from 'vitest'
import { ServerConfig } from '@/core/base/serverConfig'
import { takeTypedAhead } from '@/core/base/input/typedAhead'
import { RIGHT_CONTENT_TYPE, usePanels } from '@/sale/panels'
import { useRegisterKeys } from './useRegisterKeys'

test('what is typed while the sale form is opening is for it, and for nothing else where it doesn’t open', async () => {
  const panels = usePanels()
  const sale = { panels, scanning: { scanTerms: {} }, newGoods: { visible: ref(false) } }
  const register = mount({ setup: () => useRegisterKeys(sale as never), render: () => null })
  const type = async (opens: boolean) => {
    const unlock = panels.lock('正在结算，请稍候')
    await nextTick()
    ServerConfig.getKeydownEventFunction!(new KeyboardEvent('keydown', { key: '2' }))
    unlock()
    if (opens) panels.switchMainContent(RIGHT_CONTENT_TYPE.FORM)
    await nextTick()
    return takeTypedAhead()
  }
  expect(await type(false)).toBe('')
  expect(await type(true)).toBe('2')
  register.unmount()
})
