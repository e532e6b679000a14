import { shallowReactive, watch } from 'vue'

/*
 * There is one reader on a terminal. Whoever has taken it, and nobody else, starts it, stops it and lets it go. Whoever
 * had it before may still call these functions: they have no effect then.
 */

type Phase = 'idle' | 'starting' | 'reading' | 'stopping'
interface Turn {
  mode: string
}
const reader = shallowReactive<{ phase: Phase; turn?: Turn }>({ phase: 'idle' })

export function useReader(mode: string) {
  let mine: Turn | undefined
  const isMine = () => mine !== undefined && reader.turn === mine

  return {
    isMine,
    phase: () => reader.phase,
    isStarting: () => reader.phase === 'starting' && isMine(),
    isReading: () => reader.phase === 'reading' && isMine(),
    isFree: () => reader.phase === 'idle',
    /** Who has it. */
    holder: () => reader.turn?.mode ?? '',
    take(phase: Phase) {
      mine = reader.turn = { mode }
      reader.phase = phase
    },
    change: (phase: Phase) => void (isMine() && (reader.phase = phase)),
    release() {
      if (!isMine()) return
      reader.turn = undefined
      reader.phase = 'idle'
    },
    /** Waits until the reader has stopped. */
    async stopped() {
      while (reader.phase === 'stopping')
        await new Promise((changed) => watch(() => reader.phase, changed, { once: true, flush: 'sync' }))
    }
  }
}
