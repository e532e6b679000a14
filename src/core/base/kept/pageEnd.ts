import { onScopeDispose } from 'vue'
import { inContainer } from '../platform'

/** Keeps what is still unsaved when the page goes, which may never get another turn. Ends with its scope. */
export function beforePageGoes(keep: () => void) {
  window.addEventListener('pagehide', keep)
  onScopeDispose(() => window.removeEventListener('pagehide', keep), true)
}

/**
 * Devices end an app that nobody sees, be it behind its own camera, and the page isn't told. What is kept for that case is
 * taken back once the page is seen again, by the function that "keep" returns.
 */
export function whileOutOfSight(keep: () => (() => void) | undefined) {
  if (!inContainer()) return
  let takeBack: (() => void) | undefined
  const look = () => {
    if (document.hidden) return void (takeBack ??= keep())
    takeBack?.()
    takeBack = undefined
  }
  document.addEventListener('visibilitychange', look)
  onScopeDispose(() => document.removeEventListener('visibilitychange', look), true)
}
