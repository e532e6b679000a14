/**
 * Requests whose answers still change the sale: its goods, what they cost, who buys them. A sale that is settled, held or
 * paid waits for them: what hasn't come yet isn't missing.
 */
export function useLookups() {
  const running = new Set<Promise<unknown>>()
  return {
    track<T>(work: Promise<T>): Promise<T> {
      running.add(work)
      const end = () => void running.delete(work)
      work.then(end, end)
      return work
    },
    areRunning: () => running.size > 0,
    async settled() {
      while (running.size) await Promise.allSettled(running)
    }
  }
}
export type Lookups = ReturnType<typeof useLookups>
