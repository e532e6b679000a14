import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { showAlert } from '@/core/base/messages'
import { pageOnShow, pageOpening } from '@/core/base/navigation'
import { ServerConfig } from '@/core/base/serverConfig'
import { registerScannerCallback, useKeydownHandler, useScanGun } from './receivers'

const scan = (code = 'A1') => ServerConfig.scannerCallbackFunction?.(code)
beforeEach(() => void (pageOnShow.value = 'goodsList'))

test('a popup takes the codes and gives them back, whoever registers or releases meanwhile', () => {
  const page = vi.fn()
  const popup = vi.fn()
  const releasePage = registerScannerCallback(page)
  const releasePopup = registerScannerCallback(popup)
  registerScannerCallback(page)
  scan('to the popup')
  releasePopup()
  releasePopup()
  scan('to the page')
  expect(popup.mock.calls).toEqual([['to the popup']])
  expect(page.mock.calls).toEqual([['to the page']])
  releasePage()
  expect(ServerConfig.scannerCallbackFunction).toBeNull()
})

test('a page in the background gets nothing, and has its popup on top when it is back', () => {
  const popup = vi.fn()
  const release = [registerScannerCallback(vi.fn()), registerScannerCallback(popup)]
  pageOnShow.value = 'Home'
  expect(ServerConfig.scannerCallbackFunction).toBeNull()
  const home = vi.fn()
  release.push(registerScannerCallback(home))
  scan('home')
  pageOnShow.value = 'goodsList'
  scan('list')
  expect([home.mock.calls, popup.mock.calls]).toEqual([[['home']], [['list']]])
  release.forEach((one) => one())
})

test('what is scanned while a page opens is for that page', () => {
  const [list, register] = [vi.fn(), vi.fn()]
  const release = [registerScannerCallback(list)]
  pageOpening.value = 'CashRegister'
  scan('1')
  pageOnShow.value = 'CashRegister'
  scan('2')
  release.push(registerScannerCallback(register))
  pageOpening.value = undefined
  scan('3')
  expect([list.mock.calls, register.mock.calls]).toEqual([[], [['1'], ['2'], ['3']]])
  release.forEach((one) => one())
})

test('a popup that opens when its page has been left takes no codes from the next one', async () => {
  const setup = (props: { visible: boolean }) => void useScanGun(undefined, () => props.visible)
  const popup = mount({ props: { visible: Boolean }, setup, template: '<i />' }, { props: { visible: false } })
  pageOnShow.value = 'Home'
  const home = vi.fn()
  const release = registerScannerCallback(home)
  await popup.setProps({ visible: true })
  scan()
  expect(home).toHaveBeenCalledWith('A1')
  release()
  popup.unmount()
})

test('a component holds the scanner only while it wants it and only while it lives', async () => {
  const page = vi.fn()
  const release = registerScannerCallback(page)
  const popup = mount(
    {
      props: { visible: Boolean },
      setup: (props: { visible: boolean }) => void useScanGun(undefined, () => props.visible),
      template: '<i />'
    },
    { props: { visible: false } }
  )
  scan('1')
  await popup.setProps({ visible: true })
  scan('swallowed')
  await popup.setProps({ visible: false })
  scan('2')
  await popup.setProps({ visible: true })
  popup.unmount()
  await nextTick()
  scan('3')
  expect(page.mock.calls).toEqual([['1'], ['2'], ['3']])
  release()
})

test('key presses go the same way, apart from the codes; nobody gets those behind a question, from a field or held down', async () => {
  const keys = vi.fn()
  const release = useKeydownHandler(keys)
  function press(key: string, from: EventTarget = document, repeat = false) {
    const event = new KeyboardEvent('keydown', { key, repeat })
    from.dispatchEvent(event)
    ServerConfig.getKeydownEventFunction?.(event)
  }
  press('Enter')
  press('Enter', document, true)
  press('Enter', document.createElement('input'))
  expect(ServerConfig.scannerCallbackFunction).toBeNull()
  showAlert('扫描的是付款码')
  await flushPromises()
  press('Enter')
  document.querySelector<HTMLElement>('.van-dialog__confirm')!.click()
  await flushPromises()
  press('1')
  expect(keys.mock.calls.map(([{ key }]) => key)).toEqual(['Enter', '1'])
  release()
})
