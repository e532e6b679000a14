import { type ComponentInternalInstance, getCurrentInstance, onActivated, onMounted, ref, shallowRef, watch } from 'vue'

/* Pages stay alive when they are left. What a slow answer brings there is for their return, and not for the page on show. */

/** The page that a component stands in isn't on show, but stays alive. */
export function isPageLeft(component: ComponentInternalInstance | null) {
  for (let at = component; at; at = at.parent) if (at.isDeactivated) return true
  return false
}

/** Whether it's open. What opens when its page has been left does so when the page is back. */
export function openOnPage(isOpen: () => boolean | undefined) {
  const component = getCurrentInstance()
  const isWaiting = ref(false)
  const look = (open = isOpen()) => void (isWaiting.value = Boolean(open) && isPageLeft(component))
  watch(isOpen, look, { immediate: true, flush: 'sync' })
  onActivated(look)
  return () => Boolean(isOpen()) && !isWaiting.value
}

/** The place that a page may mark for its popups, so that they leave with it. */
export function usePopupPlace() {
  const component = getCurrentInstance()
  const place = shallowRef<Element | null>(null)
  // A part that comes late would find that of the next page.
  const look = () => void (isPageLeft(component) || (place.value = document.querySelector('.popupteleport')))
  onMounted(look)
  onActivated(look)
  return place
}
