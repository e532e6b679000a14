import { expect, test, vi } from 'vitest'
import { scanWithCamera } from './camera'

type Ending = (done: (result: object) => void, failed: (error: unknown) => void) => void

test.each<[string, Ending, unknown]>([
  ['a code', (done) => done({ text: '690123' }), '690123'],
  ['closed by the user', (done) => done({ cancelled: true, text: '690123' }), undefined],
  ['neither', (done) => done({}), undefined],
  ['permission refused', (_, failed) => failed(20), new Error('授权失败，请在设置中开启拍照和存储权限')],
  ['broken camera', (_, failed) => failed('no camera'), new Error('no camera')]
])('%s', async (_, dialogScan, outcome) => {
  window.cordova = { platformId: 'ios', plugins: { LanheQrcodeScan: { dialogScan } } }
  expect(await scanWithCamera().catch((error: unknown) => error)).toEqual(outcome)
  window.cordova = undefined
})

test('whoever takes a minute to find the bar code isn’t cut off', async () => {
  vi.useFakeTimers()
  const dialogScan = (done: (result: object) => void) => void setTimeout(() => done({ text: '690123' }), 60_000)
  window.cordova = { platformId: 'ios', plugins: { LanheQrcodeScan: { dialogScan } } }
  const code = scanWithCamera()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await code).toBe('690123')
  window.cordova = undefined
  vi.useRealTimers()
})
