import { expect, test } from 'vitest'
import { decodeScan } from './decode'

const bytes = (...values: number[]) => String.fromCharCode(...values)

test.each([
  ['plain text', 'ABC-123', 'ABC-123'],
  ['a 13-digit barcode', '6901234567892', '6901234567892'],
  ['UTF-8 as bytes', bytes(0xc3, 0xa9), 'é'],
  ['UTF-8 with a byte-order mark', bytes(0xef, 0xbb, 0xbf, 0xe4, 0xb8, 0xad), '中'],
  ['GBK as bytes', `A${bytes(0xd6, 0xd0)}`, 'A中'],
  ['bytes of neither', bytes(0x41, 0xd6), bytes(0x41, 0xd6)],
  ['text beyond bytes', 'é中', 'é中'],
  ['code points', '2001320320', '中你'],
  ['code points, four of them', '20013203202001320320', '中你中你'],
  ['code points in one part', 'ABC-2001320320', 'ABC-中你'],
  ['one code point alone', '20013', '20013'],
  ['digits that fill no group', '200132032', '200132032'],
  ['a phone number and a half', '1380020013', '1380020013'],
  ['blanks at the ends', ' A1 ', ' A1 ']
])('%s', (_, typed, code) => expect(decodeScan([...typed])).toBe(code))

test('keys that type nothing are left out', () =>
  expect(decodeScan(['Shift', 'A', 'CapsLock', '中', '\n', 'Tab', '1'])).toBe('A中1'))
