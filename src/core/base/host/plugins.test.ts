import { showToast } from 'vant'
import { beforeEach, expect, test, vi } from 'vitest'
import { pluginProxy } from './plugins'

vi.mock('vant', async (original) => ({ ...(await original<object>()), showToast: vi.fn(() => ({ close() {} })) }))

beforeEach(() => {
  vi.useFakeTimers()
  vi.mocked(showToast)
    .mockReset()
    .mockReturnValue({ close: () => {} } as never)
})

test('inside the container a call reaches the native function, with its plugin as the receiver', () => {
  const scanner = {
    code: 'A1',
    singleShoot(done: (code: string) => void) {
      done(this.code)
    }
  }
  const pick = vi.fn()
  vi.stubGlobal('cordova', { plugins: {} })
  vi.stubGlobal('plugins', { scanner })
  vi.stubGlobal('ImagePicker', pick)
  const done = vi.fn()
  const failed = vi.fn()
  pluginProxy.scanner!('singleShoot', done).error(failed)
  pluginProxy.ImagePicker!(undefined, { max: 1 })
  expect(done).toHaveBeenCalledWith('A1')
  expect(pick).toHaveBeenCalledWith({ max: 1 })
  expect(failed).not.toHaveBeenCalled()
})

test('a browser does what it can, and says so when it can not, unless the caller wants silence', () => {
  pluginProxy.toast!('show', '已保存')
  expect(showToast).toHaveBeenLastCalledWith(expect.objectContaining({ message: '已保存' }))

  const failed = vi.fn()
  pluginProxy.contacts!('find').error(failed, true)
  vi.runAllTimers()
  expect(failed).toHaveBeenCalledOnce()
  expect(showToast).toHaveBeenCalledOnce()

  pluginProxy.contacts!('find')
  vi.runAllTimers()
  expect(showToast).toHaveBeenLastCalledWith(
    expect.objectContaining({ message: '此功能需要下载岚禾进销存App才能使用' })
  )
})
