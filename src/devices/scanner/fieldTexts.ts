import { selectAll } from '@/core/base/input/selectText'
import type { TextField } from './fields'

export const textOf = ({ value, selectionStart, selectionEnd }: TextField) => ({ value, selectionStart, selectionEnd })
export type Text = ReturnType<typeof textOf>

function write(field: TextField, { value, selectionStart, selectionEnd }: Text) {
  if (field.value !== value) field.value = value
  // Some kinds of field don't tell what is selected.
  if (selectionStart === null || selectionEnd === null) return
  field.setSelectionRange(selectionStart, selectionEnd)
  // What was selected as a whole is to be replaced, also if a scan has changed it by then.
  if (selectionEnd - selectionStart === value.length && field === document.activeElement) selectAll(field)
}

/** What fields hold while somebody types, and what their screens take them to hold. */
export function fieldTexts() {
  /** Fields whose present text nobody has been told. */
  const unheard = new Map<TextField, Text>()
  const heard = new Map<TextField, string>()

  let isTelling = false
  function announce(field: TextField) {
    isTelling = true
    heard.set(field, field.value)
    field.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertText' }))
    isTelling = false
  }

  return {
    isTelling: () => isTelling,
    /** Its screen knows what it holds. */
    isHeard(field: TextField) {
      unheard.delete(field)
      heard.set(field, field.value)
    },
    /** Before a key goes to it. */
    begin: (field: TextField) => void (heard.has(field) || heard.set(field, field.value)),
    keepBack: (field: TextField) => void unheard.set(field, textOf(field)),
    tell() {
      const fields = [...unheard]
      unheard.clear()
      for (const [field, text] of fields) {
        // The screen may have been drawn anew meanwhile.
        if (field.value !== text.value) write(field, text)
        announce(field)
      }
    },
    forget: () => heard.clear(),
    /** The latest first. Returns whether a screen took one of them to hold something else: it has been told. */
    putBack(texts: { field: TextField; text: Text }[]) {
      unheard.clear()
      for (const { field, text } of texts) write(field, text)
      const misled = new Set(texts.flatMap(({ field }) => (heard.get(field) === field.value ? [] : [field])))
      misled.forEach(announce)
      return misled.size > 0
    }
  }
}
