import { onScopeDispose } from 'vue'

/** Keeps what is still unsaved when the page goes, which may never get another turn. Ends with its scope. */
export function beforePageGoes(keep: () => void) {
  window.addEventListener('pagehide', keep)
  onScopeDispose(() => window.removeEventListener('pagehide', keep), true)
}
