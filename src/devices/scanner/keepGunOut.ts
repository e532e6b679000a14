/** Keys that follow each other this fast, in ms, are a gun's; people may press two of them nearly at once, not three. */
const FAST = 30
const GUN = 3

let keys = 0
let last = 0
let before = ''

/**
 * For fields that hold a number, on keydown. PCs have scanner guns that type like a keyboard: what is scanned while such
 * a field has the focus would become a part of its number. The field gets back what it held and lets the focus go, and
 * the code reaches whoever is in charge of codes.
 */
export function keepGunOut(event: KeyboardEvent) {
  if (event.key.length !== 1) return
  const field = event.target as HTMLInputElement
  if (event.timeStamp - last > FAST) {
    keys = 0
    before = field.value
  }
  last = event.timeStamp
  if (++keys !== GUN) return
  event.preventDefault()
  field.value = before
  field.dispatchEvent(new Event('input', { bubbles: true }))
  // The field takes note of it first.
  queueMicrotask(() => field.blur())
}
