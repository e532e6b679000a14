import { computed, onBeforeUnmount, ref, watch } from 'vue'
import { preloadImage } from './imagePreloadQueue'

/** Thumbnails beside each other. */
const WINDOW = 3

/** Which of the goods' pictures are on show, and those beside them fetched ahead. An empty address: there is no picture. */
export function usePictureStrip(pictures: () => string[], isSplit: () => boolean) {
  const index = ref(0)
  const start = ref(0)
  const shown = ref<Record<number, string>>({})
  const lastStart = computed(() => Math.max(0, pictures().length - WINDOW))
  const inWindow = computed(() =>
    pictures()
      .map((_, place) => place)
      .slice(start.value, start.value + WINDOW)
  )

  let cancel = new AbortController()
  let asked = new Set<number>()
  function choose() {
    const all = pictures()
    if (!all.length) return
    // Looked at, a picture that couldn't be fetched ahead has another try.
    shown.value[index.value] ||= all[index.value]!
    shown.value[0] ??= all[0]!
    const [from, to] = isSplit() ? [start.value - 1, start.value + WINDOW] : [index.value - 1, index.value + 1]
    const { signal } = cancel
    for (let place = Math.max(0, from); place <= Math.min(to, all.length - 1); place++) {
      if (place in shown.value || asked.has(place)) continue
      asked.add(place)
      const show = (url: string) => signal.aborted || (shown.value[place] ??= url)
      preloadImage(all[place]!, signal).then(show, () => show(''))
    }
  }
  function startAnew() {
    cancel.abort()
    cancel = new AbortController()
    asked = new Set()
    index.value = start.value = 0
    shown.value = {}
    choose()
  }
  watch(() => [isSplit(), ...pictures()].join('\n'), startAnew, { immediate: true })
  watch([index, start], choose)
  onBeforeUnmount(() => cancel.abort())

  return {
    index,
    start,
    shown,
    lastStart,
    inWindow,
    /** The picture that is looked at comes into the window. */
    showPicture(place: number) {
      index.value = place
      start.value = Math.min(place, Math.max(start.value, place - WINDOW + 1))
    },
    /** One picture on or back; the one that has come in is marked. */
    moveWindow(step: 1 | -1) {
      start.value = Math.min(lastStart.value, Math.max(0, start.value + step))
      index.value = step > 0 ? Math.min(pictures().length, start.value + WINDOW) - 1 : start.value
    }
  }
}
