import { expect, test } from 'vitest'
import { parseTagPayload, tagBarcode, unicodeToBarcode } from './tagRows'

const tag = { epc: '', unicode: '', skuCode: '' }

test.each<[unknown, object[]]>([
  [null, []],
  ['E1', []],
  [[{ EPC: ' E1 ', UniqueCode: 12 }, null, { note: 'no tag' }], [{ ...tag, epc: 'E1', unicode: '12' }]],
  [{ data: [], list: [{ epc: 'E1' }] }, []],
  [{ data: '', rows: [{ unicode: ' ', prodUnicode: 'U1' }] }, [{ ...tag, unicode: 'U1' }]],
  [{ data: { epc: 'E1' }, sku: 'S1' }, [{ ...tag, skuCode: 'S1' }]],
  [{ epc: 'E1', unicode: '__sku__:E1:S1' }, [{ ...tag, epc: 'E1' }]]
])('tags of %j', (payload, items) => expect(parseTagPayload(payload)).toEqual(items))

test.each([
  [{ unicode: '1234567890123456', skuCode: '' }, '1234567890123456'],
  [{ unicode: '12345678901234567', skuCode: '' }, '123456789012'],
  [{ unicode: '12345678901234567', skuCode: '6901' }, '6901'],
  [{ unicode: '__sku__:E1:S1', skuCode: '' }, '']
])('the bar code of %j', (codes, barcode) => expect(tagBarcode(codes)).toBe(barcode))

test('a code of five characters holds no bar code', () => expect(unicodeToBarcode('12345')).toBe(''))
