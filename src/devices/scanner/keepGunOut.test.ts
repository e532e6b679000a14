import { expect, test } from 'vitest'
import { keepGunOut } from './keepGunOut'

test.each([
  ['what a gun types goes elsewhere', '6901', 5, '12', false],
  ['two keys at once are a person’s', '69', 0, '1269', true],
  ['so are three, one after the other', '690', 60, '12690', true]
])('%s', async (_, keys, gap, value, hasFocus) => {
  const field = document.body.appendChild(document.createElement('input'))
  field.addEventListener('keydown', keepGunOut)
  const noted: string[] = []
  field.addEventListener('input', () => noted.push(field.value))
  field.value = '12'
  field.focus()
  let time = performance.now() + 1000
  for (const key of keys) {
    const press = new KeyboardEvent('keydown', { key, cancelable: true })
    Object.defineProperty(press, 'timeStamp', { value: (time += gap) })
    if (document.activeElement === field && field.dispatchEvent(press)) {
      field.value += key
      field.dispatchEvent(new Event('input'))
    }
    await Promise.resolve()
  }
  expect([noted.at(-1), document.activeElement === field]).toEqual([value, hasFocus])
  field.remove()
})
