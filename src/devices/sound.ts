import { delay } from 'es-toolkit'
import { markRaw } from 'vue'
import { on } from '@/core/base/events'
import { isPC } from '@/core/base/platform'
import { ServerConfig } from '@/core/base/serverConfig'
import { userSetting } from '@/core/store/userSettings'

/** The container's media player. */
interface NativeSound {
  play(options: typeof ONCE): void
  stop(): void
  release(): void
}
export const nativeSound = (file: string) => new (window.Media as new (file: string) => NativeSound)(file)
export const ONCE = { numberOfLoops: 1, playAudioWhenScreenIsLocked: true }

const isVolume = (value: unknown): value is number => typeof value === 'number' && value >= 0 && value <= 1

/** As the user has just set it on this device, else as it is saved. */
const soundVolume = () =>
  [window.__mediaVolume, userSetting<{ mediaVolume?: number }>('retailCashierConfig')?.mediaVolume].find(isVolume) ?? 1

// The next shift hears what it has saved itself.
on('signedOut', () => void (window.__mediaVolume = undefined))

/**
 * What is heard on a PC comes from these. Some browsers play by themselves, long after the tap that asked for it, only what
 * was loaded during a tap before: so are these, with the first one.
 */
const voices: HTMLAudioElement[] = []
const voice = (place: number, file: string) => {
  const sound = (voices[place] ??= markRaw(new Audio()))
  sound.src = `./${file}`
  return sound
}
const [SPEAKER, NEXT_SPEAKER, SIGNAL] = [0, 1, 2] as const
export const wakeVoices = () => {
  for (const place of [SPEAKER, NEXT_SPEAKER, SIGNAL]) (voices[place] ??= markRaw(new Audio())).load()
}

/** Plays a sound of the web view, and resolves at its end; with false when it couldn't even start. */
export const playToEnd = (sound: HTMLAudioElement) =>
  new Promise<boolean>((resolve) => {
    sound.onended = sound.onerror = () => resolve(true)
    sound.volume = soundVolume()
    sound.play().catch(() => resolve(false))
  })

/** Sounds of a PC, one after another; while one is heard, the next one loads. One that can't be played is left out. */
export async function playInTurn(files: string[], pause: number) {
  let next = files.length ? voice(SPEAKER, files[0]!) : undefined
  for (let index = 0; next; index++) {
    const ended = playToEnd(next)
    const file = files[index + 1]
    next = file === undefined ? undefined : voice(index % 2 ? SPEAKER : NEXT_SPEAKER, file)
    await ended
    await delay(pause)
  }
}

function playOnPC(file: string) {
  const sound = voice(SIGNAL, file)
  ServerConfig.playSound = sound
  sound.volume = soundVolume()
  sound.onended = () => void (ServerConfig.playSound = null)
  // The next signal ends this one, and is no failure.
  sound.play().catch((error) => error?.name !== 'AbortError' && console.warn('音频播放失败:', error))
}

function playInContainer(file: string) {
  const playing = ServerConfig.playSound as NativeSound | null
  playing?.stop()
  playing?.release()
  const sound = nativeSound(`${window.cordova.file.applicationDirectory}www/${file}`)
  ServerConfig.playSound = markRaw(sound)
  sound.play(ONCE)
}

/** Tells the cashier by ear whether a scan was understood. A new sound ends the one before. */
export function playSound(isError = false, successFile = '', errorFile = '') {
  const file = isError ? errorFile || 'media/scannerError.mp3' : successFile || 'media/scannerSuccess.mp3'
  try {
    if (isPC()) playOnPC(file)
    else if (ServerConfig.deviceready) playInContainer(file)
    else console.info('请在真机上调用播放声音插件！')
  } catch (error) {
    console.warn('音频播放失败:', error)
  }
}
