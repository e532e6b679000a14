import { beforeEach, expect, test, vi } from 'vitest'
import { ServerConfig } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import { playSound } from './sound'

const played: { src: string; volume: number }[] = []
class FakeAudio {
  volume = 1
  src = ''
  async play() {
    played.push({ ...this })
  }
}

beforeEach(() => {
  played.length = 0
  ServerConfig.playSound = null
  vi.stubGlobal('Audio', FakeAudio)
  delete window.__mediaVolume
})
const onPC = () => vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Windows')

test.each<[number | undefined, unknown, number]>([
  [0.5, '{"mediaVolume":0.3}', 0.5],
  [0, '{"mediaVolume":0.3}', 0],
  [1.5, '{"mediaVolume":0.3}', 0.3],
  [undefined, '{"mediaVolume":2}', 1],
  [undefined, 'damaged', 1],
  [undefined, undefined, 1]
])('window volume %s and settings %s play at %s', (own, configValue, volume) => {
  onPC()
  window.__mediaVolume = own
  appStore.commit('user/SET_USER_CONFIGS', [
    { configKey: 'retailCashierConfig', configValue: configValue as string | undefined }
  ])
  playSound()
  expect(played).toMatchObject([{ src: './media/scannerSuccess.mp3', volume }])
})

test('the next sound takes the place of the one before, which may have been allowed by a tap', () => {
  onPC()
  playSound(true, 'media/scannerSuccessStore.mp3', '')
  const first = ServerConfig.playSound
  playSound(false, 'media/scannerSuccessStore.mp3', '')
  expect(played.map(({ src }) => src)).toEqual(['./media/scannerError.mp3', './media/scannerSuccessStore.mp3'])
  expect(ServerConfig.playSound).toBe(first)
})

test("tablets play through the container's player once it is ready", () => {
  const log: string[] = []
  vi.stubGlobal('cordova', { file: { applicationDirectory: 'file:///app/' } })
  vi.stubGlobal(
    'Media',
    class {
      constructor(readonly src: string) {}
      play = () => log.push(this.src)
      stop = () => log.push('stop')
      release = () => log.push('release')
    }
  )
  vi.spyOn(console, 'info').mockImplementation(() => {})
  playSound()
  ServerConfig.deviceready = true
  playSound()
  playSound(true)
  expect(log).toEqual([
    'file:///app/www/media/scannerSuccess.mp3',
    'stop',
    'release',
    'file:///app/www/media/scannerError.mp3'
  ])
})
