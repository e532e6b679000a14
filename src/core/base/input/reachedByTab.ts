/*
 * On a keyboard Enter is 结算, 收银 or 确定, whatever was tapped last. Only where Tab has led to a button, a link or a switch
 * it presses that, and nobody else hears of it: 取消 books no sale.
 */

const CONTROLS = 'button, a[href], [role=button], [role=switch], [role=checkbox], [role=radio]'

/** What Tab has led to. Whoever taps something or types has gone on to that. */
let reached: EventTarget | null = null
let isTabbing = false

function press(event: KeyboardEvent) {
  const { target } = event
  if (target !== reached || !(target instanceof HTMLElement) || !target.matches(CONTROLS)) return
  event.stopPropagation()
  // Browsers press these themselves, again and again while the key is held down.
  const isNative = target.matches('button, a, input')
  if (isNative && !event.repeat) return
  event.preventDefault()
  if (!event.repeat) target.click()
}

export function listenToTab() {
  window.addEventListener(
    'keydown',
    (event) => {
      isTabbing = event.key === 'Tab'
      if (/^(\S|Backspace)$/.test(event.key)) reached = null
      else if (/^(Enter| )$/.test(event.key)) press(event)
    },
    true
  )
  window.addEventListener(
    'pointerdown',
    () => {
      reached = null
      isTabbing = false
    },
    true
  )
  // A mask or another window may have had the focus meanwhile.
  window.addEventListener(
    'focusin',
    ({ target }) => {
      if (isTabbing) reached = target
      else if (target !== reached) reached = null
    },
    true
  )
}
