/** What Tab has led to. */
let reached: EventTarget | null = null
let isTabbing = false

export function listenToTab() {
  window.addEventListener(
    'keydown',
    ({ key }) => {
      isTabbing = key === 'Tab'
      // Whoever types an amount has gone on to that.
      if (/^([\d.]|Backspace)$/.test(key)) reached = null
    },
    true
  )
  window.addEventListener('pointerdown', () => void (isTabbing = false), true)
  window.addEventListener('focusin', ({ target }) => void (reached = isTabbing ? target : null), true)
}

/** Enter is for this button. One that was tapped last has the focus too, but nobody means it any more. */
export const isReachedByTab = (target: EventTarget | null) =>
  target === reached && target instanceof Element && target.matches('button')
