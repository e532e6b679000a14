/**
 * Requests whose answers still change the cart. A sale that is settled, held or paid waits for them: until then, goods
 * stand there at provisional prices.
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
    async settled() {
      while (running.size) await Promise.allSettled(running)
    }
  }
}
export type Lookups = ReturnType<typeof useLookups>
