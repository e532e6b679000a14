import { expect, test } from 'vitest'
import { getArrayByNumber, MANY_PAYMENTS_MARKER } from './clips'

/** The clips in the letters of their files. */
const said = (amount: number) =>
  getArrayByNumber(amount)
    .map(({ src }) => /media\/(\w+)\.mp3/.exec(src)![1])
    .join(' ')

test.each([
  [0, 'g 0 y it'],
  [0.5, 'g 0 o 5 y'],
  [10, 'g a y it'],
  [12, 'g a 2 y it'],
  [100, 'g 1 b y it'],
  [105, 'g 1 b 0 5 y it'],
  [110, 'g 1 b 1 a y it'],
  [128.5, 'g 1 b 2 a 8 o 5 y'],
  [99.05, 'g 9 a 9 o 0 5 y'],
  [1005, 'g 1 c 0 5 y it'],
  [1010, 'g 1 c 0 1 a y it'],
  [10050, 'g 1 d 0 5 a y it'],
  [20000, 'g 2 d y it'],
  [123456, 'g a 2 d 3 c 4 b 5 a 6 y it'],
  [100000050, 'g 1 e 0 5 a y it'],
  [-5, '0'],
  [NaN, '0'],
  [1e21, '0'],
  [MANY_PAYMENTS_MARKER, 'lot']
])('%s is read as %s', (amount, clips) => expect(said(amount)).toBe(clips))
