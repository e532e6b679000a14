import { createApp, h, KeepAlive, nextTick, ref } from 'vue'
import { expect, test, vi } from 'vitest'
import { onNewDay } from './newDay'

test('a page that stands open over midnight is asked once for each day, and a hidden one never', async () => {
  vi.useFakeTimers({ now: new Date('2024-03-05T23:59:00') })
  const renew = vi.fn()
  const Page = { setup: () => (onNewDay(renew), () => h('p')) }
  const isShown = ref(true)
  const app = createApp({ render: () => h(KeepAlive, null, isShown.value ? [h(Page)] : []) })
  app.mount(document.createElement('div'))
  vi.advanceTimersByTime(50_000)
  expect(renew).not.toHaveBeenCalled()
  vi.advanceTimersByTime(3_600_000)
  expect(renew).toHaveBeenCalledOnce()
  isShown.value = false
  await nextTick()
  vi.advanceTimersByTime(86_400_000)
  expect(renew).toHaveBeenCalledOnce()
  app.unmount()
  vi.useRealTimers()
})
