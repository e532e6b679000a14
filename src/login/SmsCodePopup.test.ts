import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { httpRequest } from '@/core/base/backend/request'
import LhPopup from '@/widgets/LhPopup.vue'
import SmsCodePopup from './SmsCodePopup.vue'

vi.mock('@/core/base/backend/request', () => ({ httpRequest: vi.fn() }))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

async function open(reply: object) {
  vi.mocked(httpRequest)
    .mockReset()
    .mockResolvedValue(reply as never)
  const popup = mount(SmsCodePopup, {
    attachTo: document.body,
    props: { visible: true, encryptVerifiedPhone: '138****0003' },
    global: { components: { 'lh-popup': LhPopup } }
  })
  await nextTick()
  const boxes = popup.findAll('input')
  const values = () => boxes.map(({ element }) => element.value || '_').join('')
  const focused = () => boxes.findIndex(({ element }) => element === document.activeElement)
  return { popup, boxes, values, focused }
}
const codesSent = () => vi.mocked(httpRequest).mock.calls.map(([{ data }]) => data)

test.each([
  ['a code that begins with 0, into any box', 2, '024681', '024681', [{ smsCode: '024681' }]],
  ['more than a code leaves its first digit', 0, '1234567', '1_____', []],
  ['no digit at all', 0, 'a', '______', []],
  ['a digit before its turn', 2, '5', '______', []]
])('%s', async (_, box, typed, values, sent) => {
  const { popup, boxes, ...shown } = await open({ statusCode: 1 })
  await boxes[box]!.setValue(typed)
  expect(shown.values()).toBe(values)
  await vi.advanceTimersByTimeAsync(300)
  expect(codesSent()).toEqual(sent)
  expect(popup.emitted('verified')).toEqual(sent.length ? [[]] : undefined)
  popup.unmount()
})

test('typed digits move on by themselves, a refused code makes room for the next', async () => {
  const { popup, boxes, values, focused } = await open({ statusCode: 0, content: '验证码错误' })
  boxes[0]!.element.focus()
  for (const digit of '11111') await boxes[focused()]!.setValue(digit)
  expect([values(), focused()]).toEqual(['11111_', 5])
  await boxes[5]!.trigger('keyup', { key: 'Backspace' })
  await boxes[4]!.trigger('keyup', { key: 'Backspace' })
  expect([values(), focused()]).toEqual(['1111__', 3])
  await boxes[4]!.setValue('2')
  await boxes[5]!.setValue('3')
  await vi.advanceTimersByTimeAsync(300)
  expect(codesSent()).toEqual([{ smsCode: '111123' }])
  expect([values(), focused(), popup.emitted('verified')]).toEqual(['______', 0, undefined])
  popup.unmount()
})

test('another code can be asked for after a minute, and finds room', async () => {
  const { popup, boxes, values } = await open({ statusCode: 1 })
  const button = popup.find('button')
  expect(button.text()).toBe('获取验证码')
  await button.trigger('click')
  await vi.advanceTimersByTimeAsync(1000)
  expect([button.text(), button.element.disabled]).toEqual(['59秒后可重发', true])
  await vi.advanceTimersByTimeAsync(59_000)
  expect([button.text(), button.element.disabled]).toEqual(['0秒后可重发', true])
  await vi.advanceTimersByTimeAsync(1000)
  expect([button.text(), button.element.disabled]).toEqual(['重新获取验证码', false])
  await boxes[0]!.setValue('1')
  await button.trigger('click')
  expect(values()).toBe('______')
  popup.unmount()
})
