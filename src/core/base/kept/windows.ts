import { on } from '../events'
import { newRecordId } from '../recordId'
import { writeText } from './storage'

/*
 * The till may be open in several windows. Each says which records are in its hands; a window that is gone holds none.
 * A window holds a lock as long as it lives, however it ends. Pages over http and older browsers have no locks: there it
 * leaves a mark in local storage, which one that crashes can't take away.
 */

const nameOf = (id: string) => `till-window-${id}` as const
/** A window that opens something calls the marked ones; each answers by writing its mark anew. */
const CALL = 'windowCall'

/** Writes what other windows hear of; false when the storage is full. */
function write(key: string) {
  try {
    writeText(key, newRecordId())
    return true
  } catch {
    return false
  }
}

function open() {
  const id = newRecordId()
  const name = nameOf(id)
  let close = () => localStorage.removeItem(name)
  const held = navigator.locks?.request(name, () => new Promise<void>((resolve) => (close = resolve)))
  if (held) held.catch(() => {})
  else write(name)
  return { id, name, close: () => close() }
}

let own = open()
export const thisWindow = () => own.id
/** After a sign-out it is another one, as after a reload. */
export function renewWindow() {
  own.close()
  own = open()
}
on('signedOut', renewWindow)

if (!navigator.locks) {
  window.addEventListener('pagehide', () => own.close())
  // The page was only put aside.
  window.addEventListener('pageshow', ({ persisted }) => persisted && write(own.name))
  window.addEventListener('storage', ({ key }) => key === CALL && write(own.name))
  // A window that was asleep has heard no call, and its mark may be gone.
  document.addEventListener('visibilitychange', () => document.visibilityState === 'visible' && write(own.name))
}

const marks = () => Object.keys(localStorage).filter((key) => key.startsWith(nameOf('')) && key !== own.name)

/** How long a window may take to answer, in ms. */
const PATIENCE = 1000

/** The marks of those that answer; the others go. */
async function answering() {
  const silent = new Set(marks())
  if (!silent.size || !write(CALL)) return marks()
  await new Promise<void>((resolve) => {
    const end = () => {
      clearTimeout(timer)
      window.removeEventListener('storage', hear)
      resolve()
    }
    const hear = ({ key, newValue }: StorageEvent) => {
      if (key && newValue) silent.delete(key)
      if (!silent.size) end()
    }
    const timer = setTimeout(end, PATIENCE)
    window.addEventListener('storage', hear)
  })
  for (const mark of silent) localStorage.removeItem(mark)
  return marks()
}

const locked = () =>
  navigator.locks.query().then(
    ({ held = [] }) => held.map(({ name }) => name),
    () => []
  )

export async function openWindows() {
  const names = new Set<string | undefined>(await (navigator.locks ? locked() : answering()))
  return (id?: string) => id === own.id || (id !== undefined && names.has(nameOf(id)))
}
