import { expect, test, vi } from 'vitest'
import { getDeviceInfo, isDesktopShell, isIpad, isPC, Platform } from './platform'

const WINDOWS = 'Mozilla/5.0 (Windows NT 10.0; Win64; x64) Chrome/126.0'
const MAC = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) Safari/605.1'

test.each<[device: string, agent: string, touchPoints: number, what: string]>([
  ['Windows PC', WINDOWS, 0, 'pc'],
  ['Windows PC with a touch screen', WINDOWS, 10, 'pc'],
  ['desktop shell', `${WINDOWS} ShopTillShell/2.1`, 0, 'pc shell'],
  ['Mac', MAC, 0, 'pc'],
  ['iPad that says so', 'Mozilla/5.0 (iPad; CPU OS 14_1 like Mac OS X)', 5, 'ipad ios'],
  ['iPad that calls itself a Mac', MAC, 5, 'ipad'],
  ['iPhone', 'Mozilla/5.0 (iPhone; CPU iPhone OS 14_1 like Mac OS X) Macintosh', 5, 'ios'],
  ['Android tablet', 'Mozilla/5.0 (Linux; Android 9; T2) Chrome/85.0', 5, 'android'],
  ['Linux desktop', 'Mozilla/5.0 (X11; Linux x86_64) Chrome/126.0', 0, '']
])('%s', (_, agent, touchPoints, what) => {
  vi.stubGlobal('navigator', {
    userAgent: agent,
    platform: agent.includes('Mac') ? 'MacIntel' : 'other',
    maxTouchPoints: touchPoints
  })
  const answers = {
    pc: isPC(),
    shell: isDesktopShell(),
    ipad: isIpad(),
    ios: Platform.isIOS(),
    android: Platform.isAndroid()
  }
  expect(Object.keys(answers).filter((key) => answers[key as keyof typeof answers])).toEqual(
    what.split(' ').filter(Boolean)
  )
})

test('inside the container its own word counts', () => {
  vi.stubGlobal('cordova', { platformId: 'harmony' })
  vi.stubGlobal('device', { model: 'T2', platform: 'HarmonyOS', version: '4' })
  expect([Platform.isHarmony(), Platform.isAndroid(), Platform.isIOS()]).toEqual([true, false, false])
  expect(getDeviceInfo()).toBe('T2 HarmonyOS 4')
})
