import { setAliLog } from '../log'
import { isDesktopShell } from '../platform'

/** Expires the page's cookies; the desktop shell also clears those that the page can't see. */
export function deleteAllCookies() {
  try {
    for (const pair of document.cookie.split(';'))
      document.cookie = `${pair.split('=')[0]!.trim()}=;expires=Thu, 01 Jan 1970 00:00:00 GMT; path=/`
    if (isDesktopShell()) window.clearCookies?.()
  } catch (error) {
    console.error(error)
  }
}

/** What Android's web view offers beside the standard. */
interface WebView {
  app?: { clearHistory?(): void; clearCache?(): void }
}
interface Memory {
  memory?: { usedJSHeapSize: number; totalJSHeapSize: number; jsHeapSizeLimit: number }
}

function logMemory(topic: string) {
  const { usedJSHeapSize, totalJSHeapSize, jsHeapSizeLimit } = (performance as Memory).memory!
  setAliLog(topic, JSON.stringify({ usedJSHeapSize, totalJSHeapSize, jsHeapSizeLimit })).catch(console.error)
}

/** Frees the memory of an Android web view, and records what it brought. */
export function clearMemory() {
  const { app } = navigator as WebView
  if (!app || !(performance as Memory).memory) return
  try {
    logMemory('clearMemory-before')
    app.clearHistory?.()
    app.clearCache?.()
  } catch (error) {
    console.error(error)
  }
  setTimeout(() => logMemory('clearMemory-after'), 500)
}
