import { onMounted, onUpdated, type Ref } from 'vue'

/** A code, a date, an amount. Shorter ones fit into any column. */
const TOKEN = /[\w.:%+-]{7,}/
/** Nothing but one. Browsers would break it behind each hyphen. */
const ONLY_TOKENS = /^\s*[\w.:%+¥￥-]+(\s[\d:]+)?\s*$/
const DAY_AND_TIME = /^(\s*\d{4}-\d\d-\d\d)\s(?=\d)/
/** Smaller than this nobody reads: then it breaks after all. */
const SMALLEST = 0.7

/** A day may stand above its time, and nowhere else break. */
function breakBeforeTime(cell: HTMLElement) {
  const text = [...cell.childNodes].find((node) => DAY_AND_TIME.test(node.textContent ?? ''))
  if (!(text instanceof Text)) return
  text.data = text.data.replace(DAY_AND_TIME, '$1\n').trim()
  cell.style.whiteSpace = 'pre'
}

/**
 * What is one word to the shop never breaks within itself: where its column is too narrow, the cell's text gets smaller. All
 * cells are measured before one is changed, so that the page is laid out once.
 */
export function useWholeTokens(table: Readonly<Ref<HTMLElement | null>>) {
  const fitted = new WeakMap<Element, string>()
  let width = 0

  const widths = (cells: HTMLElement[]) => cells.map((cell) => [cell, cell.clientWidth / cell.scrollWidth] as const)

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
      cell.style.whiteSpace = ONLY_TOKENS.test(text) ? 'nowrap' : ''
      return TOKEN.test(text) && !cell.matches('.lh-table__text--line, .lh-table__text--scroll')
    })
    const tooWide = widths(cells).flatMap(([cell, share]) => (share < 1 ? cell : []))
    for (const cell of tooWide) {
      breakBeforeTime(cell)
      fitted.set(cell, cell.textContent ?? '')
    }
    for (const [cell, share] of widths(tooWide)) {
      if (share < 1) cell.style.fontSize = `${Math.floor(Math.max(share, SMALLEST) * 100)}%`
      if (share < SMALLEST) Object.assign(cell.style, { whiteSpace: '', overflowWrap: 'anywhere' })
    }
  }

  onMounted(fit)
  onUpdated(fit)
  return fit
}
