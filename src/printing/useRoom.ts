import { onBeforeUnmount, reactive, watch, type Ref } from 'vue'

/** How much room there is inside an element; none before it is on the screen. */
export function useRoom(place: Readonly<Ref<HTMLElement | null>>) {
  const room = reactive({ width: 0, height: 0 })
  const observer = new ResizeObserver(([entry]) => {
    const { width, height } = entry!.contentRect
    // A page that is put aside keeps its measures for when it comes back.
    if (width && height) Object.assign(room, { width, height })
  })
  watch(place, (now, before) => {
    if (before) observer.unobserve(before)
    if (now) observer.observe(now)
  })
  onBeforeUnmount(() => observer.disconnect())
  return room
}
