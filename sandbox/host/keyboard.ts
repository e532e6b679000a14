import { onDesk } from './line.ts'

/* On a PC a scanner gun is a keyboard: it types the code into whatever has the focus, and presses Enter. */

function press(key: string, timeStamp: number) {
  const target = document.activeElement ?? document.body
  const keyCode = key === 'Enter' ? 13 : key.charCodeAt(0)
  const event = new KeyboardEvent('keydown', { key, keyCode, bubbles: true, cancelable: true } as KeyboardEventInit)
  // A pause of the page between two keys would be one of the gun's.
  Object.defineProperty(event, 'timeStamp', { value: timeStamp })
  const isWanted = target.dispatchEvent(event)
  if (isWanted && key.length === 1 && target.matches('input, textarea')) document.execCommand('insertText', false, key)
}

onDesk('scan', (code) => {
  const now = performance.now()
  for (const key of [...code, 'Enter']) press(key, now)
})
