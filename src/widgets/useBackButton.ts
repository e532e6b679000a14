import { getCurrentScope, nextTick, onBeforeUnmount, watch } from 'vue'
import { DialogBackStack, type DialogNode } from '@/core/base/dialogStack'

/** What is open over a page: the container's back button closes it, and first what was opened last. */
export function useBackButton(isOpen: () => boolean | undefined, close: () => void) {
  const scope = getCurrentScope()!
  let onStack: DialogNode | undefined
  function enterStack() {
    onStack = DialogBackStack.addDialogHandler(async () => {
      onStack = undefined
      close()
      // A screen that asks before it lets go keeps the popup, and the next press is for it again.
      await nextTick()
      if (isOpen() && !onStack && scope.active) enterStack()
    })
  }
  const leaveStack = () => onStack && DialogBackStack.closeDialog(onStack)

  watch(isOpen, (open) => (open ? enterStack() : leaveStack()), { immediate: true })
  onBeforeUnmount(leaveStack)
}
