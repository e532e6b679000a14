import type { DeskState, Moods } from '../desk/devices.ts'
import { onDesk } from './line.ts'

/* How the devices behave is set at the desk. */

const ANSWER = 300
/** Longer than the till waits for a printer. */
const SLOW = 12_000

let moods: Moods
export const moodOf = (name: keyof Moods) => moods[name]

/** Resolves when the desk has told how things stand. */
export const deskKnown = new Promise<void>((resolve) =>
  onDesk('state', (state: DeskState) => {
    moods = state.moods
    resolve()
  })
)

type Failed = (error?: unknown) => void

/** Does the work when the device answers, which may be late or never. */
export function answerFor(name: keyof Moods, work: () => unknown, failed: Failed) {
  const mood = moodOf(name)
  if (mood === 'silent') return
  if (mood === 'off' || mood === 'refuses') setTimeout(failed, ANSWER, '设备没有响应')
  else setTimeout(work, mood === 'slow' ? SLOW : ANSWER)
}
