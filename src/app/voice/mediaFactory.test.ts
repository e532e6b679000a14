import { beforeEach, expect, test, vi } from 'vitest'
import { emit } from '@/core/base/events'
import { ServerConfig } from '@/core/base/serverConfig'
import { createMediaFactory } from './mediaFactory'

/** What was played: clip and volume on a PC, clip, "stop" and "release" in the container. */
let heard: string[]
let agent = ''

beforeEach(() => {
  vi.useFakeTimers()
  heard = []
  vi.spyOn(navigator, 'userAgent', 'get').mockImplementation(() => agent)
  vi.stubGlobal(
    'Audio',
    class {
      volume = 1
      onended?: () => void
      src = ''
      async play() {
        heard.push(`${/\w+(?=\.mp3)/.exec(this.src)![0]}@${this.volume}`)
        if (this.src.includes('o.mp3')) throw new Error('refused')
        setTimeout(() => this.onended?.(), this.src.includes('lot') ? 3400 : 400)
      }
    }
  )
  return () => void vi.useRealTimers()
})

test('on a PC the amounts of one rush are spoken one after another at the volume of the moment and the shift', async () => {
  agent = 'Windows'
  window.__mediaVolume = 0.5
  const { audio } = createMediaFactory()
  audio.start('128.50')
  await vi.advanceTimersByTimeAsync(1000)
  audio.start(12)
  expect(heard).toEqual([])
  await vi.advanceTimersByTimeAsync(500 + 410)
  emit('signedOut')
  await vi.runAllTimersAsync()
  expect(heard.join(' ')).toBe('g@0.5 1@0.5 b@1 2@1 a@1 8@1 o@1 5@1 y@1 g@1 a@1 2@1 y@1 it@1')
})

test('more than three amounts are one announcement, which also covers what comes meanwhile', async () => {
  agent = 'Windows'
  const { audio } = createMediaFactory()
  for (const amount of [1, 2, 3, 4]) audio.start(amount)
  await vi.advanceTimersByTimeAsync(1500)
  audio.start(5)
  await vi.runAllTimersAsync()
  expect(heard).toEqual(['lot@1'])
})

test("tablets time the clips of the container's player themselves", async () => {
  agent = 'Android'
  const failed = vi.fn()
  const { audio } = createMediaFactory()
  const begun = Date.now()
  const log = (what: string) => heard.push(`${Date.now() - begun} ${what}`)

  ServerConfig.deviceready = false
  audio.start(5, undefined, failed)
  ServerConfig.deviceready = true
  audio.start(5, undefined, failed)
  expect(failed.mock.calls).toEqual([['设备未准备好!'], ['media未准备好!']])

  vi.stubGlobal('cordova', { platformId: 'android', file: { applicationDirectory: 'file:///app/' } })
  vi.stubGlobal(
    'Media',
    class {
      constructor(readonly src: string) {}
      play = () => log(this.src)
      stop = () => log('stop')
      release = () => log('release')
    }
  )
  audio.start(5, undefined, failed)
  await vi.runAllTimersAsync()
  expect(heard.filter((line) => line.includes('mp3'))).toEqual([
    '1510 file:///app/www/media/g.mp3',
    '3010 file:///app/www/media/5.mp3',
    '3560 file:///app/www/media/y.mp3',
    '4210 file:///app/www/media/it.mp3'
  ])
  expect(heard.slice(1, 4)).toEqual(['3010 file:///app/www/media/5.mp3', '3020 stop', '3020 release'])
  expect(heard.slice(-1)).toEqual(['4860 release'])
})
