import type { TextField } from './fields'

const textOf = ({ value, selectionStart, selectionEnd }: TextField) => ({ value, selectionStart, selectionEnd })
type Text = ReturnType<typeof textOf>

function write(field: TextField, { value, selectionStart, selectionEnd }: Text) {
  if (field.value !== value) field.value = value
  // Some kinds of field don't tell.
  if (selectionStart !== null) field.setSelectionRange(selectionStart, selectionEnd)
}

/**
 * What is typed on a PC stands in its field at once, but nobody hears of it before it's certain that no scanner gun is
 * typing: after `patience` ms without another key. So a code is never a price on its way through a field, and no keypad
 * ever gets one.
 */
export function justTyped(press: (event: KeyboardEvent) => void, patience: number) {
  /** The fields of this burst, as they were before. */
  const before = new Map<TextField, Text>()
  /** Fields whose present text nobody has been told. */
  const unheard = new Map<TextField, Text>()
  /** Fields of which somebody has heard all the same. */
  const heard = new Set<TextField>()
  let keys: KeyboardEvent[] = []
  let timer: ReturnType<typeof setTimeout> | undefined

  let isTelling = false
  function announce(field: TextField) {
    isTelling = true
    heard.add(field)
    field.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertText' }))
    isTelling = false
  }
  /** The burst was typed by hand. */
  function tell() {
    clearTimeout(timer)
    const fields = [...unheard]
    const pressed = keys
    unheard.clear()
    keys = []
    for (const [field, text] of fields) {
      // The screen may have been drawn anew meanwhile.
      if (field.value !== text.value) write(field, text)
      announce(field)
    }
    pressed.forEach(press)
  }
  function tellSoon() {
    clearTimeout(timer)
    timer = setTimeout(tell, patience)
  }

  function onInput(event: Event) {
    const field = event.target as TextField
    if (isTelling) return
    const { inputType, isComposing } = event as InputEvent
    if (inputType !== 'insertText' || isComposing || !before.has(field)) return tell()
    event.stopImmediatePropagation()
    unheard.set(field, textOf(field))
    tellSoon()
  }

  return {
    /** Before anybody else does something with a field's text. */
    listen() {
      document.addEventListener('input', onInput, true)
      for (const name of ['change', 'blur', 'pointerdown']) document.addEventListener(name, tell, true)
    },
    ignore() {
      tell()
      document.removeEventListener('input', onInput, true)
      for (const name of ['change', 'blur', 'pointerdown']) document.removeEventListener(name, tell, true)
    },
    tell,
    /** A new burst: what was typed before it is no part of a code. */
    begin() {
      tell()
      before.clear()
      heard.clear()
    },
    /** The next key goes into this field. */
    into: (field: TextField) => void (before.has(field) || before.set(field, textOf(field))),
    /** A key that goes into no field. */
    pressed(event: KeyboardEvent) {
      keys.push(event)
      tellSoon()
    },
    /** The burst was a code. */
    takeBack() {
      clearTimeout(timer)
      keys = []
      unheard.clear()
      for (const [field, text] of before) {
        write(field, text)
        if (heard.has(field)) announce(field)
      }
    },
    fill(field: TextField, code: string) {
      field.value = code
      announce(field)
    }
  }
}
