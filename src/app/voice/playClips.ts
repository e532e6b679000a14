import { delay } from 'es-toolkit'
import { isPC, Platform } from '@/core/base/platform'
import { nativeSound, ONCE, playInTurn } from '@/devices/sound'
import type { AnnouncementClip } from './clips'

/** Between a clip's end and the next step, in ms. */
const PAUSE = 10

/** The container's player doesn't tell when a clip has ended. */
async function playInContainer(clips: AnnouncementClip[]) {
  const folder = Platform.isAndroid() ? `${window.cordova.file.applicationDirectory}www/` : './'
  const sounds = clips.map((clip) => ({
    player: nativeSound(folder + clip.src),
    duration: Platform.isAndroid() ? clip.duration_android : clip.duration_ios
  }))
  await delay(PAUSE)
  try {
    for (const [index, { player, duration }] of sounds.entries()) {
      player.play(ONCE)
      await delay(PAUSE)
      const before = sounds[index - 1]?.player
      before?.stop()
      before?.release()
      await delay(duration - PAUSE)
    }
    sounds[sounds.length - 1]!.player.release()
  } catch (error) {
    console.warn('音频播放失败:', error)
  }
}

/** Resolves when all has been said or given up; rejects when it couldn't begin. */
export const playClips = (clips: AnnouncementClip[]) =>
  isPC()
    ? playInTurn(
        clips.map(({ src }) => src),
        PAUSE
      )
    : playInContainer(clips)
