/**
 * For work that can be started again before it has ended: only the newest run may change anything.
 *
 *   const newest = latest()
 *   const isNewest = newest()          // at the start of a run
 *   const reply = await getGoods(...)
 *   if (!isNewest()) return
 */
export function latest() {
  let run = 0
  return () => {
    const mine = ++run
    return () => mine === run
  }
}
