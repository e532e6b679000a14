import { getCurrentInstance, nextTick, onBeforeUnmount, watch } from 'vue'
import { DialogBackStack, type DialogNode } from './dialogStack'

/** What is open over a page: the back button closes it, unless something else lies over it. */
export function useBackButton(isOpen: () => boolean | undefined, close: () => void) {
  const component = getCurrentInstance()!
  const isOnShow = () => {
    for (let at: typeof component | null = component; at; at = at.parent) if (at.isDeactivated) return false
    return true
  }
  let place: DialogNode | undefined
  function leave() {
    if (place) DialogBackStack.closeDialog(place)
    place = undefined
  }
  function enter() {
    place = DialogBackStack.addDialogHandler(async () => {
      close()
      // A screen that asks before it lets go keeps it open.
      await nextTick()
      return isOpen() && !component.isUnmounted
    }, isOnShow)
  }

  watch(isOpen, (open) => (open ? enter() : leave()), { immediate: true })
  onBeforeUnmount(leave)
}
