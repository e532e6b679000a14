import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { remoteJsonConfig } from '@/core/base/backend/remoteConfig'
import { readStored } from '@/core/base/kept/storage'
import { ServerConfig } from '@/core/base/serverConfig'
import { useLaunchAd } from './useLaunchAd'

vi.mock('@/core/base/backend/remoteConfig')

const DAY = 86_400_000
const ad = { imgUrl: '/ad.png', beginTime: '2024-03-05', endTime: '2024-03-05' }

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2024-03-05T00:00:01') })
  vi.mocked(remoteJsonConfig).mockResolvedValue(ad)
})
afterEach(() => {
  vi.useRealTimers()
  ServerConfig.deviceready = false
})

/** The login page of another start of the app. */
async function start() {
  const shown = effectScope().run(useLaunchAd)!
  await vi.advanceTimersByTimeAsync(0)
  return shown
}
const left = () => readStored<{ count: number }>('adLastTime')!.count

test('none on the first start, then one a day', async () => {
  expect((await start()).adLaunchObj.value).toBeUndefined()
  expect([readStored('splashScreen'), left()]).toEqual([true, 1])

  const { adLaunchObj, closeAdPage } = await start()
  expect(adLaunchObj.value).toEqual(ad)
  closeAdPage()
  expect([adLaunchObj.value, left()]).toEqual([undefined, 0])
  expect((await start()).adLaunchObj.value).toBeUndefined()

  vi.setSystemTime(Date.now() + DAY + 1)
  vi.mocked(remoteJsonConfig).mockResolvedValue({ ...ad, endTime: '2024-03-06' })
  expect((await start()).adLaunchObj.value).toBeDefined()
})

test.each([
  ['2024-03-05T23:59:58', true],
  ['2024-03-06T00:00:01', false],
  ['2024-03-04T23:59:58', false]
])('an ad of one day, at %s: %s', async (time, shows) => {
  localStorage.setItem('splashScreen', 'true')
  vi.setSystemTime(new Date(time))
  expect(Boolean((await start()).adLaunchObj.value)).toBe(shows)
  expect(left()).toBe(1)
})

test('it counts down once its picture is there and a tablet’s host is ready', async () => {
  localStorage.setItem('splashScreen', 'true')
  vi.stubGlobal('cordova', {})
  const { adLaunchObj, adTimer, pictureLoaded } = await start()
  pictureLoaded.value = true
  await vi.advanceTimersByTimeAsync(5000)
  expect(adTimer.value).toBe(3)

  ServerConfig.deviceready = true
  await nextTick()
  await vi.advanceTimersByTimeAsync(3000)
  expect([adTimer.value, adLaunchObj.value]).toEqual([0, ad])
  await vi.advanceTimersByTimeAsync(1000)
  expect([adLaunchObj.value, left()]).toEqual([undefined, 0])
})
