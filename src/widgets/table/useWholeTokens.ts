import { onMounted, onUpdated, type Ref } from 'vue'

/** A code, a date, an amount. Shorter ones fit into any column. */
const TOKEN = /[\w.:%+-]{7,}/
/** Smaller than this nobody reads: then it breaks after all. */
const SMALLEST = 0.7

/** What stands in a cell in one piece never breaks within itself: where it is too wide, the cell's text gets smaller. */
export function useWholeTokens(table: Readonly<Ref<HTMLElement | null>>) {
  const fitted = new WeakMap<Element, string>()
  let width = 0

  function fit() {
    const now = table.value?.clientWidth
    if (!now) return
    const isResized = now !== width
    width = now
    const cells = [...table.value!.querySelectorAll<HTMLElement>('.lh-table__row .lh-table__text')].filter((cell) => {
      const text = cell.textContent ?? ''
      if (!isResized && fitted.get(cell) === text) return false
      fitted.set(cell, text)
      if (cell.style.fontSize) cell.style.fontSize = cell.style.overflowWrap = ''
      return TOKEN.test(text) && !cell.matches('.lh-table__text--line, .lh-table__text--scroll')
    })
    // All are measured before one is changed: the page is laid out once.
    const shares = cells.map((cell) => cell.clientWidth / cell.scrollWidth)
    cells.forEach((cell, index) => {
      const share = shares[index]!
      if (share < 1) cell.style.fontSize = `${Math.floor(Math.max(share, SMALLEST) * 100)}%`
      if (share < SMALLEST) cell.style.overflowWrap = 'anywhere'
    })
  }

  onMounted(fit)
  onUpdated(fit)
  return fit
}
