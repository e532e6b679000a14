import { DialogBackStack } from '@/core/base/pages/dialogStack'

/** What lies over a page and has its keys: toasts and the bubbles beside a button don't. */
const POPUPS = '.van-popup[role=dialog]:not(.van-toast):not(.van-popover), .el-dialog'
const FOCUSABLE = 'a[href], button, input, select, textarea, [tabindex]'

/** A sheet may wait unseen for its report. */
const isShown = (element: HTMLElement) =>
  element.getClientRects().length > 0 && getComputedStyle(element).visibility === 'visible'
const layerOf = (element: HTMLElement) => Number(getComputedStyle(element).zIndex) || 0

function topmostPopup() {
  const shown = [...document.querySelectorAll<HTMLElement>(POPUPS)].filter(isShown)
  return shown.sort((one, other) => layerOf(one) - layerOf(other)).pop()
}

/** Had the focus last. Drop-downs give it up after a choice, and the kit's fields at once if they are locked. */
let latest: EventTarget | null = null

/** From the last field on to the first, and from wherever the focus got lost to the next one in the popup. */
function keepInside(popup: HTMLElement, event: KeyboardEvent) {
  const stops = [...popup.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (one) => one.tabIndex >= 0 && !one.matches(':disabled') && isShown(one)
  )
  const [first, last] = [stops[0], stops[stops.length - 1]]
  const present = document.activeElement
  const isInside = popup.contains(present) && !(event.shiftKey && present === popup)
  if (isInside && present !== (event.shiftKey ? first : last)) return
  event.preventDefault()
  const next = present === document.body && stops[stops.indexOf(latest as HTMLElement) + (event.shiftKey ? -1 : 1)]
  ;(next || (event.shiftKey ? last : first))?.focus()
}

/** Some browsers tell only by the key code that an Esc takes back a word, and call the key something else. */
const takesBackWord = ({ isComposing, keyCode, key, code }: KeyboardEvent) =>
  (isComposing || keyCode === 229) && [key, code].includes('Escape')

/** The first Esc belongs to a field whose list is open. */
const hasOwnEscape = ({ target }: KeyboardEvent) =>
  (target as Element).matches?.('[aria-expanded=true]:not(button), .el-popper *')

function onKeydown(event: KeyboardEvent) {
  // The desktop kit would close the list that the word is to search.
  if (takesBackWord(event)) return event.stopPropagation()
  if (event.key !== 'Tab' && event.key !== 'Escape') return
  const popup = topmostPopup()
  // The desktop kit's dialogs do all this themselves.
  if (popup?.matches('.el-dialog')) return
  if (event.key === 'Tab') return popup && keepInside(popup, event)
  // Without a popup there may still be something that has dropped down.
  if (!DialogBackStack.isOpen() || hasOwnEscape(event) || (popup && 'ignoresEscape' in popup.dataset)) return
  event.stopPropagation()
  DialogBackStack.popDialogHandler()
}

/**
 * On a keyboard Esc is the back button of whatever is open over the page, and Tab stays inside it. Drop-downs swallow
 * every Esc, so this listens before them.
 */
export function listenToPopupKeys() {
  document.addEventListener('keydown', onKeydown, true)
  document.addEventListener('focus', ({ target }) => void (latest = target), true)
}
