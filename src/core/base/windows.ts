import { on } from './events'
import { newRecordId } from './recordId'

/* The till may be open in several windows. Each says which records are in its hands; a window that is gone holds none. */

const lockOf = (id: string) => `till-window-${id}`

function open() {
  const id = newRecordId()
  let close = () => {}
  // Held as long as the page lives, however it ends.
  const held = navigator.locks?.request(lockOf(id), () => new Promise<void>((resolve) => (close = resolve)))
  held?.catch(() => {})
  return { id, close: () => close() }
}

let own = open()
export const thisWindow = () => own.id
/** After a sign-out it is another one, as after a reload. */
export function renewWindow() {
  own.close()
  own = open()
}
on('signedOut', renewWindow)

/** Where the browser can't tell, this one counts as the only one. */
export async function openWindows() {
  const held = await navigator.locks?.query().then(
    (locks) => locks.held ?? [],
    () => []
  )
  const names = new Set(held?.map(({ name }) => name))
  return (id?: string) => id === own.id || (id !== undefined && names.has(lockOf(id)))
}
