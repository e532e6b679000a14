import { getCurrentScope, onScopeDispose } from 'vue'

/**
 * Requests whose answers still change the sale: its goods, what they cost, who buys them. A sale that is settled, held or
 * paid waits for them: what hasn't come yet isn't missing.
 */
export function useLookups() {
  const running = new Set<Promise<unknown>>()
  const missing: (() => string)[] = []
  const answered = () => Promise.allSettled(running)
  return {
    /** What the cashier has begun and the cart doesn't hold yet: a sale without it isn't meant. The text says what to do. */
    isMissing(whatToDo: () => string) {
      missing.push(whatToDo)
      const forget = () => void missing.splice(missing.indexOf(whatToDo), 1)
      if (getCurrentScope()) onScopeDispose(forget)
    },
    whatIsMissing: () => missing.map((whatToDo) => whatToDo()).find(Boolean),
    track<T>(work: Promise<T>): Promise<T> {
      running.add(work)
      const end = () => void running.delete(work)
      work.then(end, end)
      return work
    },
    areRunning: () => running.size > 0,
    /** Those that have been begun by now. */
    answered,
    async allAnswered() {
      while (running.size) await answered()
    }
  }
}
export type Lookups = ReturnType<typeof useLookups>
