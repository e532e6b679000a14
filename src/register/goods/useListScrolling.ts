import { onBeforeUnmount, ref } from 'vue'

/** True while a finger moves the list up or down, and for a second after: what floats over it makes way. */
export function useListScrolling() {
  const listScrolling = ref(false)
  let from = { clientX: 0, clientY: 0 }
  let timer: ReturnType<typeof setTimeout> | undefined
  onBeforeUnmount(() => clearTimeout(timer))

  const release = () => void (timer = setTimeout(() => (listScrolling.value = false), 1000))
  return {
    listScrolling,
    fingers: {
      touchstart({ touches }: TouchEvent) {
        clearTimeout(timer)
        from = touches[0]!
      },
      touchmove({ touches }: TouchEvent) {
        const { clientX, clientY } = touches[0]!
        const [across, along] = [Math.abs(clientX - from.clientX), Math.abs(clientY - from.clientY)]
        if (along > across && along > 5) listScrolling.value = true
      },
      touchend: release,
      touchcancel: release
    }
  }
}
