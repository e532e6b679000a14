import { getCurrentInstance } from 'vue'

/** The mark by which a screen's scoped styles find its elements, for popups, which stand elsewhere in the page. */
export function useScreenStyles() {
  const mark = getCurrentInstance()?.vnode.scopeId
  return mark ? { [mark]: '' } : {}
}
