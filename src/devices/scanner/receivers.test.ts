import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, h, KeepAlive, nextTick, ref, shallowRef } from 'vue'
import { emit } from '@/core/base/events'
import { showAlert, showMask, whileBusy } from '@/core/base/messages'
import { pageOnShow, pageOpening } from '@/core/base/pages/navigation'
import { ServerConfig } from '@/core/base/serverConfig'
import { isPassedOver } from '@/core/base/pages/parts'
import { lazyPopup } from './lazyPopup'
import { noCodes, registerScannerCallback, useKeydownHandler, useScanGun } from './receivers'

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
  scan(' to the page\r\n')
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

const lateCodes = () => new Promise((resolve) => setTimeout(resolve, 1))
const toasts = () => [...document.querySelectorAll('.van-toast')].map(({ textContent }) => textContent).join()

test('what is scanned while a page opens is for that page', async () => {
  const [list, register] = [vi.fn(), vi.fn()]
  const release = [registerScannerCallback(list)]
  pageOpening.value = 'CashRegister'
  scan('1')
  pageOnShow.value = 'CashRegister'
  scan('2')
  release.push(registerScannerCallback(register))
  pageOpening.value = undefined
  scan('3')
  await lateCodes()
  scan('4')
  expect(list).not.toHaveBeenCalled()
  expect(register.mock.calls.map(([code]) => code)).toEqual(['1', '2', '3', '4'])
  release.forEach((one) => one())
})

test.each([
  ['saved, the next screen has it', true, ['A1']],
  ['refused, nobody has it, which is told', false, []]
])('a piece scanned while a form saves: %s', async (_, isSaved, taken) => {
  const [page, form] = [vi.fn(), vi.fn()]
  const release = registerScannerCallback(page)
  const isOpen = ref(true)
  const close = useScanGun(form, () => isOpen.value, { isMeantLater: () => () => false })
  await whileBusy('保存中...', async () => {
    scan('130000000000000001')
    await whileBusy('货号检查中...', async () => scan())
    await lateCodes()
  })
  // What follows the work may take a turn, and more work.
  await nextTick()
  const lift = showMask()
  await lateCodes()
  isOpen.value = !isSaved
  lift()
  await lateCodes()
  expect(form).not.toHaveBeenCalled()
  expect(page.mock.calls.map(([code]) => code)).toEqual(taken)
  expect(toasts()).toContain('付款码未处理')
  expect(toasts()).not.toContain('1300')
  expect(toasts().includes('条码 A1 未处理')).toBe(!isSaved)
  close()
  release()
})

test('a popup whose file is still loading has the codes as soon as it is there', async () => {
  const [list, popup] = [vi.fn(), vi.fn()]
  const release = registerScannerCallback(list)
  let arrive = () => {}
  const file = new Promise<void>((resolve) => (arrive = resolve))
  const Popup = lazyPopup(async () => {
    await file
    const setup = (props: { visible?: boolean }) => void useScanGun(popup, () => Boolean(props.visible))
    return { __esModule: true, default: defineComponent({ props: { visible: Boolean }, setup, template: '<i />' }) }
  })
  const host = { components: { Popup }, props: { visible: Boolean }, template: '<popup :visible="visible" />' }
  const page = mount(host, { props: { visible: false } })
  scan('for the list')
  await page.setProps({ visible: true })
  scan('for the popup')
  await lateCodes()
  arrive()
  await vi.waitFor(() => expect(popup).toHaveBeenCalledWith('for the popup', true))
  expect(list.mock.calls).toEqual([['for the list']])
  page.unmount()
  release()
})

test('a popup whose file can’t be had closes and keeps no codes; the next opening asks for it again', async () => {
  const list = vi.fn()
  const release = registerScannerCallback(list)
  const file = { __esModule: true, default: defineComponent({ props: { visible: Boolean }, template: '<i />' }) }
  const load = vi.fn().mockRejectedValueOnce(new Error('no network')).mockResolvedValue(file)
  const isOpen = ref(true)
  const setup = () => ({ isOpen })
  const page = mount({ components: { Popup: lazyPopup(load) }, setup, template: '<popup v-model:visible="isOpen" />' })
  scan()
  await vi.waitFor(() => expect(list).toHaveBeenCalledWith('A1', true))
  expect(isOpen.value).toBe(false)
  isOpen.value = true
  await vi.waitFor(() => expect(page.find('i').exists()).toBe(true))
  page.unmount()
  release()
})

test('that the file of a closed popup can’t be had is no news', async () => {
  const failures = ['closed', 'open'].map((name) => new Error(name))
  for (const failure of failures) {
    const Popup = lazyPopup(() => Promise.reject(failure))
    mount(Popup, { props: { visible: failure.message === 'open' } as object }).unmount()
  }
  await vi.waitFor(() => expect(failures.map(isPassedOver)).toEqual([true, false]))
})

test('some screens answer at once, whatever lies over them, and some masks let scans through', async () => {
  const editor = vi.fn()
  const release = useScanGun(editor, undefined, { waits: (code) => (code === 'now' ? false : undefined) })
  const lift = showMask()
  scan('now')
  scan('later')
  expect(editor.mock.calls).toEqual([['now']])
  lift()
  await lateCodes()
  expect(editor).toHaveBeenLastCalledWith('later', true)
  await whileBusy('查询库存中...', async () => scan('beside'), { letsScansThrough: true })
  expect(editor).toHaveBeenLastCalledWith('beside')
  release()
})

test('what was scanned for somebody who has signed out is for nobody', async () => {
  const page = vi.fn()
  const lift = showMask()
  scan()
  emit('signedOut')
  const release = useScanGun(page)
  lift()
  await lateCodes()
  expect(page).not.toHaveBeenCalled()
  release()
})

test('a popup that opens when its page has been left takes no codes from the next one', async () => {
  const setup = (props: { visible: boolean }) => void useScanGun(noCodes('请先关闭'), () => props.visible)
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

test('what a slow answer brings to a page that has been left has its keys and codes when the page is back', async () => {
  const [form, home] = [vi.fn(), vi.fn()]
  const isFormOpen = ref(false)
  const Form = { setup: () => void useScanGun(form), render: () => null }
  const Page = { render: () => isFormOpen.value && h(Form) }
  const page = shallowRef<typeof Page | null>(Page)
  const app = mount({ render: () => h(KeepAlive, null, [page.value && h(page.value)]) })
  page.value = null
  pageOnShow.value = 'Home'
  await nextTick()
  const release = registerScannerCallback(home)
  isFormOpen.value = true
  await nextTick()
  scan('home')
  page.value = Page
  pageOnShow.value = 'goodsList'
  await nextTick()
  scan('form')
  expect([home.mock.calls, form.mock.calls]).toEqual([[['home']], [['form']]])
  release()
  app.unmount()
})

test('a component holds the scanner only while it wants it and only while it lives', async () => {
  const page = vi.fn()
  const release = registerScannerCallback(page)
  const popup = mount(
    {
      props: { visible: Boolean },
      setup: (props: { visible: boolean }) => void useScanGun(noCodes('请先关闭'), () => props.visible),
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
