import { getCurrentInstance, onActivated, onDeactivated, ref, watch } from 'vue'

/** Whether somebody can see it: the page around it, which stays alive when it is left, and what is open there. */
export function useOnShow(isOpen = () => true) {
  const isPageShown = ref(true)
  if (getCurrentInstance()) {
    onActivated(() => void (isPageShown.value = true))
    onDeactivated(() => void (isPageShown.value = false))
  }
  return () => isPageShown.value && isOpen()
}

/**
 * Runs whenever something comes on show again, for lists that change while nobody looks at them:
 *
 *   onReopened(list.renewList)                       // a page
 *   onReopened(list.renewList, () => visible.value)  // a popup, its first opening included
 */
export const onReopened = (renew: () => unknown, isOpen?: () => boolean) =>
  watch(useOnShow(isOpen), (isShown) => void (isShown && renew()))
