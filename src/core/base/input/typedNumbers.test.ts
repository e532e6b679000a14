import { expect, test } from 'vitest'
import { listenToTypedNumbers } from './typedNumbers'

test('numbers are read as they are meant, and not before they are complete; other texts stay as typed', () => {
  listenToTypedNumbers()
  document.body.innerHTML = '<input inputmode="decimal"><input type="tel"><input>'
  const heard: string[] = []
  document.body.addEventListener('input', ({ target }) => void heard.push((target as HTMLInputElement).value))
  const [price, count, remark] = document.querySelectorAll('input')
  const type = (field: HTMLInputElement, text: string, isComposing = false) => {
    field.value = text
    field.setSelectionRange(1, 1)
    field.dispatchEvent(new InputEvent('input', { bubbles: true, isComposing }))
  }
  type(price!, '－５9。９')
  expect(price!.selectionStart).toBe(1)
  type(count!, '１２')
  type(remark!, '５。')
  type(price!, '5', true)
  type(price!, '5。', true)
  price!.dispatchEvent(new CompositionEvent('compositionend', { bubbles: true }))
  expect(heard).toEqual(['-59.9', '12', '５。', '5', '5.'])
})
