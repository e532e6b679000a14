import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { httpRequest } from '@/core/base/backend/request'
import { deployment } from '@/core/base/deployment'
import { dialCodes } from './dialCodes'
import { useSignUpSms } from './useSignUpSms'

vi.mock('@/core/base/backend/request', () => ({ httpRequest: vi.fn() }))

beforeEach(() => {
  vi.useFakeTimers()
  vi.mocked(httpRequest)
    .mockReset()
    .mockResolvedValue({ statusCode: 1 } as never)
})
afterEach(() => vi.useRealTimers())

const openForm = () => effectScope().run(() => useSignUpSms(() => {}))!
const sent = () =>
  vi.mocked(httpRequest).mock.calls.map(([{ data }]) => Object.fromEntries(new URLSearchParams(String(data))))
const always = { smsType: '1', verifyCode: deployment.smsVerifyCode }

test.each([
  ['中国', '13712345678', [{ ...always, cellphone: '13712345678' }]],
  ['中国', '12712345678', []],
  ['中国', '', []],
  ['中国香港特别行政区', '091234567', [{ ...always, cellphone: '0085291234567', pre: '00852' }]],
  ['中国香港特别行政区', '9123456', []]
])('a code for a phone in %s: %s', async (place, number, requests) => {
  const form = openForm()
  form.selectInternational.value = dialCodes.find(({ text }) => text === place)!
  form.phone.value = number
  await form.sendsms()
  expect(sent()).toEqual(requests)
  expect(form.smsDisable.value).toBe(requests.length > 0)
})

test('why no code comes is told in the words of the backend', async () => {
  vi.mocked(httpRequest).mockResolvedValue({ statusCode: 7, content: '今日发送次数已达上限' } as never)
  const form = openForm()
  form.phone.value = '13712345678'
  await form.sendsms()
  expect(document.body.textContent).toContain('今日发送次数已达上限')
  expect(form.smsDisable.value).toBe(false)
})

test('the captcha, when it is asked for, serves one request; the next code has to wait', async () => {
  let pass!: (result: object) => void
  const reset = vi.fn()
  const init = vi.fn(({ success }) => {
    pass = success
    return { reset }
  })
  vi.stubGlobal('AWSC', { use: (_kind: string, ready: (factory: object) => void) => ready({ init }) })
  document.body.innerHTML = '<div id="nc"></div>'
  const form = openForm()
  form.phone.value = '13712345678'

  vi.mocked(httpRequest).mockResolvedValueOnce({ statusCode: 5 } as never)
  void form.sendsms()
  await vi.advanceTimersByTimeAsync(300)
  expect([form.isShowNC.value, form.loading.value]).toEqual([true, false])
  pass({ sessionId: 's', sig: 'g', token: 't' })
  await vi.advanceTimersByTimeAsync(0)
  expect(form.isShowNC.value).toBe(false)
  const captcha = { appKey: deployment.captchaKey, scene: 'nc_message', sessionId: 's', sig: 'g', token: 't' }
  expect(sent()[1]).toEqual({ ...always, cellphone: '13712345678', ...captcha })

  await vi.advanceTimersByTimeAsync(60_000)
  expect([form.messageText.value, form.smsDisable.value]).toEqual(['0秒后重新获取', true])
  await vi.advanceTimersByTimeAsync(1000)
  expect([form.messageText.value, form.smsDisable.value]).toEqual(['发送验证码', false])

  vi.mocked(httpRequest).mockResolvedValueOnce({ statusCode: 5 } as never)
  await form.sendsms()
  expect(sent()[2]).toEqual({ ...always, cellphone: '13712345678' })
  expect([form.isShowNC.value, reset.mock.calls.length, init.mock.calls.length]).toEqual([true, 1, 1])
})
