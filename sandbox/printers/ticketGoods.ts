import { groupBy } from 'es-toolkit'
import { sum } from '../shop/papers.ts'
import type { Cents } from '../shop/types.ts'
import { columnsOf } from './drawing.ts'

interface Line {
  goodsSn?: string | number | false
  color?: string | number | false
  size?: string | number | false
  number?: string | number | false
  pieces: number
  amount?: Cents
}

const cell = (text: unknown, width: number) => `${text}${' '.repeat(Math.max(1, width - columnsOf(String(text))))}`
const distinct = (lines: Line[], field: 'color' | 'size') => [...new Set(lines.map((line) => line[field] || ''))]
const piecesOf = (lines: Line[], color: unknown, size: unknown) =>
  sum(
    lines.filter((line) => (line.color || '') === color && (line.size || '') === size),
    ({ pieces }) => pieces
  )

const header = (sizes: unknown[]) => cell('', 10) + sizes.map((size) => cell(size, 6)).join('')
const table = (lines: Line[], sizes: unknown[]) =>
  distinct(lines, 'color').map(
    (color) => cell(color, 10) + sizes.map((size) => cell(piecesOf(lines, color, size) || '', 6)).join('')
  )
const inOneLine = (lines: Line[]) =>
  lines.map(({ color, size, pieces }) => `${[color, size].filter(Boolean).join('/')}×${pieces}`).join('  ')

/** What stands above all goods, and below each of them. */
const LAYOUTS: Record<string, { head?: (all: Line[]) => string; below?: (lines: Line[], all: Line[]) => string[] }> = {
  goodsGroupPrint: {},
  totalSizeHorizon: {
    head: (all) => header(distinct(all, 'size')),
    below: (lines, all) => table(lines, distinct(all, 'size'))
  },
  sizeHorizonPrint: {
    below: (lines) => [header(distinct(lines, 'size')), ...table(lines, distinct(lines, 'size'))]
  },
  sizeAndColorHorizon: { below: (lines) => [inOneLine(lines)] }
}

/** The goods of a ticket: each colour and size by itself, or one entry for an article. */
export function arranged<L extends Line>(lines: L[], printType: string) {
  const layout = LAYOUTS[printType]
  if (!layout) return { entries: lines.map((line) => ({ line, below: [] as string[] })) }
  const articles = Object.values(groupBy(lines, ({ goodsSn }) => String(goodsSn)))
  return {
    head: lines.length ? layout.head?.(lines) : undefined,
    entries: articles.map((article) => {
      const number = sum(article, ({ pieces }) => pieces)
      const amount = article[0]!.amount === undefined ? undefined : sum(article, (line) => line.amount ?? 0)
      const line: L = { ...article[0]!, color: undefined, size: undefined, skuBarCode: undefined, number, amount }
      return { line, below: layout.below?.(article, lines) ?? [] }
    })
  }
}
