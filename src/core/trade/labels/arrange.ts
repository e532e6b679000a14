import type { CanvasElement } from './canvas'
import type { Elements } from './elements'
import { GRID, upToGrid, visualBox } from './geometry'

/* Elements in line with each other, as they are seen: an element that is turned counts as what it covers. */

interface Seen {
  element: CanvasElement
  from: number
  length: number
}
type Place = (seen: Seen[]) => (seen: Seen) => number

const endOf = ({ from, length }: Seen) => from + length
const start = (seen: Seen[]) => Math.min(...seen.map(({ from }) => from))
const end = (seen: Seen[]) => Math.max(...seen.map(endOf))

const first: Place = (seen) => () => start(seen)
const last: Place =
  (seen) =>
  ({ length }) =>
    end(seen) - length
const middle: Place = (seen) => {
  const line = (start(seen) + end(seen)) / 2
  const rest = line % GRID
  const onLine = rest ? line + GRID - rest : line
  return ({ length }) => onLine - length / 2
}

/** Equal gaps between neighbours. */
const spread =
  (roundGap: (gap: number) => number, keepsLast: boolean): Place =>
  (seen) => {
    const row = [...seen].sort((one, other) => one.from - other.from)
    const inner = row.slice(1, -1)
    const room = row.at(-1)!.from - endOf(row[0]!) - inner.reduce((sum, { length }) => sum + length, 0)
    const gap = roundGap(room / (row.length - 1))
    const places = new Map<Seen, number>()
    let next = row[0]!.from
    for (const one of row) {
      places.set(one, keepsLast && one === row.at(-1) ? one.from : next)
      next += one.length + gap
    }
    return (one) => places.get(one)!
  }

interface Arrangement {
  text: string
  /** Which way the elements move. */
  isAcross: boolean
  place: Place
  /** The elements end on the grid. */
  onGrid?: boolean
  /** How many elements it takes. */
  least?: number
}
export const ARRANGEMENTS: readonly Arrangement[] = [
  { text: '左对齐', isAcross: true, place: first },
  { text: '右对齐', isAcross: true, place: last },
  { text: '顶对齐', isAcross: false, place: first },
  { text: '底对齐', isAcross: false, place: last },
  { text: '水平居中', isAcross: false, place: middle, onGrid: true },
  { text: '垂直居中', isAcross: true, place: middle, onGrid: true },
  { text: '水平等距', isAcross: true, place: spread((gap) => gap, true), least: 3 },
  {
    text: '垂直等距',
    isAcross: false,
    place: spread((gap) => Math.floor(gap / GRID) * GRID, false),
    least: 3
  }
]

/** The same list where there are too few to arrange. */
export function arrange(elements: Elements, { isAcross, place, onGrid, least = 2 }: Arrangement): Elements {
  const seen = elements
    .filter(({ selected }) => selected)
    .map((element): Seen => {
      const { left, top, width, height } = visualBox(element)
      return isAcross ? { element, from: left, length: width } : { element, from: top, length: height }
    })
  if (seen.length < least) return elements
  const placeOf = place(seen)
  return elements.map((element) => {
    const one = seen.find((other) => other.element === element)
    if (!one) return element
    const side = isAcross ? 'left' : 'top'
    const to = element[side] + placeOf(one) - one.from
    return { ...element, [side]: onGrid ? upToGrid(to) : to }
  })
}
