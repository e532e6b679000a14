const OTHERS = /[０-９．－。｡]/g
const plain = (sign: string) => (/[。｡]/.test(sign) ? '.' : String.fromCharCode(sign.charCodeAt(0) - 0xfee0))

/** Chinese keyboards type 59。9 and ５９ where 59.9 and 59 are meant. */
export const plainNumber = (typed: string) => typed.replace(OTHERS, plain)

function rewrite(field: HTMLInputElement) {
  const { value, selectionStart, selectionEnd } = field
  const text = plainNumber(value)
  if (text === value) return
  field.value = text
  field.setSelectionRange(selectionStart, selectionEnd)
}

const numberField = ({ target }: Event) =>
  target instanceof HTMLInputElement && target.matches('[inputmode=numeric], [inputmode=decimal], [type=tel]')
    ? target
    : undefined

/**
 * For all fields that take a number: before anybody reads what was typed. A sign that is still being put together is
 * none yet, and a field that drops it would break off the keyboard's work.
 */
export function listenToTypedNumbers() {
  window.addEventListener(
    'input',
    (event) => {
      const field = numberField(event)
      if (!field) return
      if (!(event as InputEvent).isComposing) rewrite(field)
      else if (/[^\d.-]/.test(field.value)) event.stopImmediatePropagation()
    },
    true
  )
  window.addEventListener(
    'compositionend',
    (event) => void numberField(event)?.dispatchEvent(new Event('input', { bubbles: true })),
    true
  )
}
