import { getCurrentInstance, nextTick, onBeforeUnmount, readonly, ref, watch } from 'vue'
import { DialogBackStack, type DialogNode } from './dialogStack'
import { isPageLeft } from './leftPages'

/**
 * What is open over a page: the back button closes it, unless something else lies over it. Whether something does is
 * what this returns. A bubble beside a button leaves the popup that it belongs to as it is.
 */
export function useBackButton(isOpen: () => boolean | undefined, close: () => void, isBubble = false) {
  const component = getCurrentInstance()!
  const isCovered = ref(false)
  let place: DialogNode | undefined
  function leave() {
    if (place) DialogBackStack.closeDialog(place)
    place = undefined
    isCovered.value = false
  }
  function enter() {
    place = DialogBackStack.addDialogHandler(
      async () => {
        close()
        // A screen that asks before it lets go keeps it open.
        await nextTick()
        return isOpen() && !component.isUnmounted
      },
      () => !isPageLeft(component),
      isBubble ? null : isCovered
    )
  }

  watch(isOpen, (open) => (open ? enter() : leave()), { immediate: true })
  onBeforeUnmount(() => {
    // A popup that goes with its page was closed by nobody, and nobody is there to be asked whether it may close.
    if (place) place.isClosing = true
    leave()
  })
  return readonly(isCovered)
}
