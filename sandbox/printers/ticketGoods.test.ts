import { expect, test } from 'vitest'
import { arranged } from './ticketGoods.ts'

const line = (goodsSn: string, color: string, size: string, pieces: number) => ({
  goodsSn,
  color,
  size,
  number: pieces,
  pieces,
  amount: pieces * 100
})
const bought = [line('T1', '白', 'S', 1), line('D1', '黑', 'L', 1), line('T1', '黑', 'M', 2)]

test.each([
  ['goodsDetailPrint', undefined, ['T1 白 1', 'D1 黑 1', 'T1 黑 2']],
  ['goodsGroupPrint', undefined, ['T1  3', 'D1  1']],
  ['totalSizeHorizon', 'S L M', ['T1  3 | 白 1 | 黑 2', 'D1  1 | 黑 1']],
  ['sizeHorizonPrint', undefined, ['T1  3 | S M | 白 1 | 黑 2', 'D1  1 | L | 黑 1']],
  ['sizeAndColorHorizon', undefined, ['T1  3 | 白/S×1 黑/M×2', 'D1  1 | 黑/L×1']]
])('%s', (printType, title, entries) => {
  const { head, entries: found } = arranged(bought, printType)
  const short = (text: string) => text.trim().replaceAll(/ +/g, ' ')
  expect(head && short(head)).toBe(title)
  expect(
    found.map(({ line: { goodsSn, color, number }, below }) =>
      [`${goodsSn} ${color ?? ''} ${number}`, ...below.map(short)].join(' | ')
    )
  ).toEqual(entries)
})
