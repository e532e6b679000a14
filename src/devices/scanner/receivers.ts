import { getCurrentScope, onScopeDispose, shallowRef, watch } from 'vue'
import { isAsking, isMasked } from '@/core/base/messages'
import { pageOnShow, pageOpening } from '@/core/base/navigation'
import { ServerConfig, type KeyHandler, type ScanHandler } from '@/core/base/serverConfig'

/*
 * Who gets scanned codes, and who gets key presses: of the pages and popups that want them, the one on top of the page
 * on show. A page in the background keeps its place, and so do its popups. One line in the setup of a component is all:
 *
 *   useScanGun((code) => search(code))                       // a page
 *   useScanGun((code) => add(code), () => props.visible)     // a popup, while it is open
 *   useScanGun(undefined, () => scansWithCamera.value)       // nobody below gets codes meanwhile
 */

interface Receiver<Handler> {
  handler: Handler
  page: typeof pageOnShow.value
}

function receivers<Handler>(putInCharge: (handler: Handler | null) => void, whileOpening?: Handler) {
  const waiting = shallowRef<Receiver<Handler>[]>([])
  const onShow = () => waiting.value.filter(({ page }) => !page || page === pageOnShow.value)
  const inCharge = () => (pageOpening.value && whileOpening) || (onShow().pop()?.handler ?? null)
  watch(inCharge, putInCharge, { flush: 'sync' })

  const leave = (handler: Handler) => void (waiting.value = waiting.value.filter((one) => one.handler !== handler))
  const enter = (receiver: Receiver<Handler>) => {
    if (!waiting.value.some(({ handler }) => handler === receiver.handler)) waiting.value = [...waiting.value, receiver]
  }

  /** Returns the function that gives it up; the end of the component does so too. */
  return (handler: Handler, wanted = () => true) => {
    // A slow reply may open a popup when the user has long gone on to another page.
    const receiver = { handler, page: pageOnShow.value }
    const stopWatching = watch(wanted, (now) => (now ? enter(receiver) : leave(handler)), { immediate: true })
    const release = () => {
      stopWatching()
      leave(handler)
    }
    if (getCurrentScope()) onScopeDispose(release)
    return release
  }
}

/** Who taps a page in the menu and scans at once means that page, however long it takes to open. */
const early: string[] = []
export const registerScannerCallback = receivers<ScanHandler>(
  (handler) => void (ServerConfig.scannerCallbackFunction = handler),
  (code) => void early.push(code)
)
watch(
  pageOpening,
  (opening) => {
    if (!opening) for (const code of early.splice(0)) ServerConfig.scannerCallbackFunction?.(code)
  },
  { flush: 'sync' }
)
/**
 * Who reads a question or waits for a mask to go doesn't mean what lies below it, and the Enter that ends a search on a
 * tablet settles no sale. The cash drawer opens all the same.
 */
const isMeant = ({ key, target }: KeyboardEvent) =>
  key === 'End' || !(isAsking() || isMasked() || (target instanceof Element && target.matches('input, textarea')))
/** An Enter that is held down is one: the next would pay what the first has only opened. */
const isHeld = ({ key, repeat }: KeyboardEvent) => key === 'Enter' && repeat
const passOn = (handler: KeyHandler) => (event: KeyboardEvent) => {
  if (!isMeant(event)) return
  if (isHeld(event)) event.preventDefault()
  else handler(event)
}
export const useKeydownHandler = receivers<KeyHandler>(
  (handler) => void (ServerConfig.getKeydownEventFunction = handler && passOn(handler))
)

const swallowing = new WeakSet<ScanHandler>()
function swallow() {
  const nothing = () => {}
  swallowing.add(nothing)
  return nothing
}

/** Without a callback the codes are swallowed. */
export const useScanGun = (callback: ScanHandler = swallow(), wanted?: () => boolean) =>
  registerScannerCallback(callback, wanted)

/** Somebody does something with the next code. */
export function areCodesTaken() {
  const handler = ServerConfig.scannerCallbackFunction
  return handler !== null && !swallowing.has(handler)
}
