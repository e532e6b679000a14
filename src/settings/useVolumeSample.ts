import { delay } from 'es-toolkit'
import { onUnmounted, ref } from 'vue'
import { latest } from '@/core/base/latest'
import { showFail } from '@/core/base/messages'
import { playToEnd } from '@/devices/sound'

/** The sample ends after this time, in ms, however much is left. */
const LONGEST = 5000

function loadClips() {
  const voice = window.mediaFactory?.audio
  if (!voice) throw new Error('音频模块未初始化')
  let clips: { src: string }[]
  try {
    clips = voice.getArrayByNumber(100)
  } catch {
    throw new Error('获取音频列表失败')
  }
  if (!clips.length) throw new Error('音频列表为空')
  return clips.map(({ src }) => new Audio(`./${src}`))
}

/** Announces a payment of 100 yuan, so that the user hears how loud that is. */
export function useVolumeSample() {
  const playing = ref(false)
  const newest = latest()
  let clips: HTMLAudioElement[] = []
  let timer: ReturnType<typeof setTimeout>

  // On a PC, sounds are ready when they are wanted.
  if (window.isPC)
    try {
      clips = loadClips()
    } catch (error) {
      console.warn(error)
    }

  function stop() {
    newest()
    clearTimeout(timer)
    playing.value = false
    for (const clip of clips) {
      clip.pause()
      clip.currentTime = 0
    }
  }

  async function play() {
    try {
      if (!clips.length) clips = loadClips()
    } catch (error) {
      return showFail((error as Error).message)
    }
    const isNewest = newest()
    playing.value = true
    // During the tap: some browsers would refuse to play them later.
    for (const clip of clips) clip.load()
    timer = setTimeout(stop, LONGEST)
    for (const clip of clips) {
      const started = await playToEnd(clip)
      if (!isNewest()) return
      if (!started && clip === clips[0]) {
        showFail('播放失败，请检查音频文件')
        break
      }
      await delay(10)
    }
    stop()
  }

  onUnmounted(stop)
  return { playing, toggle: () => (playing.value ? stop() : play()) }
}
