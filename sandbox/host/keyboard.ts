import { onDesk } from './line.ts'

/* On a PC a scanner gun is a keyboard: it types the code into whatever has the focus, and presses Enter. */

function press(key: string) {
  const target = document.activeElement ?? document.body
  const keyCode = key === 'Enter' ? 13 : key.charCodeAt(0)
  const isWanted = target.dispatchEvent(
    new KeyboardEvent('keydown', { key, keyCode, bubbles: true, cancelable: true } as KeyboardEventInit)
  )
  if (isWanted && key.length === 1 && target.matches('input, textarea')) document.execCommand('insertText', false, key)
}

onDesk('scan', (code) => [...code, 'Enter'].forEach(press))
