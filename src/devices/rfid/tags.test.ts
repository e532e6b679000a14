import { beforeEach, expect, test } from 'vitest'
import { type Tags, useTags } from './tags'

const SKU = { goodsSn: 'A', colorId: 1, sizeId: 2 }
const row = (epc: string, unicode = '', skuCode = '') => ({ epc, unicode, skuCode })
const isKnown = (unicode: string) => tags.dumpUnicodes().unicodeMap.some(([code]) => code === unicode)
let tags: Tags
/** The goods of all queued tags were found and stand in the document. */
const commit = () => {
  for (const asked of tags.takeQueued().values())
    tags.answer(asked, { status: 'added', stage: 'committed', name: '衬衫', sku: SKU })
  tags.publish()
}

beforeEach(() => void (tags = useTags()))

test('a tag read twice is one tag; what the stream has told is no news in the final list', () => {
  expect(tags.ingestTagRows([row('E1', 'U1', 'S'), row('E1', 'U1', 'S'), row('E2', 'U2', 'S')])).toEqual({
    enqueued: 2
  })
  expect(tags.ingestTagRows([row('E1', 'U1', 'S')])).toEqual({ enqueued: 0 })
  expect(tags.state).toMatchObject({ liveCount: 2, duplicated: 1, matched: 0 })
  commit()
  expect(tags.ingestTagRows([row('E1', 'U1', 'S'), row('E3', 'U3', 'S')], 'final')).toEqual({ enqueued: 1 })
  expect(tags.state).toMatchObject({ liveCount: 3, duplicated: 1, matched: 2, usedRfid: true })
  tags.ingestTagRows([row('E1', 'U1', 'S')])
  expect(tags.state.duplicated).toBe(2)
  expect(tags.readAgain()).toBe(1)
})

test('a unique code that comes late takes the placeholder’s place: queued, being looked up, or in the document', () => {
  tags.ingestTagRows([row('E1', '', 'S')])
  tags.ingestTagRows([row('E1', 'U1', 'S'), row('E2', '', 'S')])
  const asked = tags.takeQueued().get('S')!
  expect(tags.ingestTagRows([row('E2', 'U2'), row('E3', '', 'S')])).toEqual({ enqueued: 1 })
  tags.answer(asked, { status: 'added', stage: 'committed', sku: SKU })
  commit()
  expect(tags.ingestTagRows([row('E3', 'U3', 'S'), row('E1', '', 'S')], 'final')).toEqual({ enqueued: 0 })
  expect(tags.dumpUnicodes().unicodeMap.map(([unicode, barcode]) => [unicode, barcode])).toEqual([
    ['U1', 'S'],
    ['U2', 'S'],
    ['U3', 'S']
  ])
  expect(tags.state).toMatchObject({ matched: 3, duplicated: 0 })
})

test('a tag without codes is named once, until its code is known', () => {
  tags.ingestTagRows([row('E1'), row('E1')])
  tags.ingestTagRows([row('E1')])
  expect(tags.state).toMatchObject({ noUnicode: 1, records: [{ epc: 'E1', unicode: '', status: 'noUnicode' }] })
  expect(tags.ingestTagRows([row('E1', 'U1')])).toEqual({ enqueued: 1 })
  expect(tags.state).toMatchObject({ noUnicode: 0, records: [{ unicode: 'U1', barcode: 'U1', status: 'pending' }] })
})

test('what leaves the document frees its last tags, which stay out until the next round', () => {
  tags.ingestTagRows(['1', '2', '3'].map((no) => row(`E${no}`, `U${no}`, 'S')))
  commit()
  tags.keepWithin([{ ...SKU, quantity: 2 }])
  expect(['U1', 'U2', 'U3'].map(isKnown)).toEqual([true, true, false])
  expect([tags.state.coveredMap.A, tags.state.matched]).toEqual([2, 2])
  expect(tags.ingestTagRows([row('E3', 'U3', 'S')])).toEqual({ enqueued: 0 })
  tags.beginRound()
  expect(tags.ingestTagRows([row('E3', 'U3', 'S')])).toEqual({ enqueued: 1 })
})

test('an unsold sale takes its tags along: read again, they are the same', () => {
  tags.ingestTagRows([row('E1', 'U1', 'S'), row('E2', '', 'S')])
  commit()
  const dump = JSON.parse(JSON.stringify(tags.dumpUnicodes()))
  expect(dump).toMatchObject({ coveredMap: { A: 2 }, usedRfid: true })
  tags = useTags()
  tags.restoreUnicodes(dump)
  expect(tags.ingestTagRows([row('E1', 'U1', 'S'), row('E2', 'U2', 'S')], 'final')).toEqual({ enqueued: 0 })
  expect([isKnown('U1'), isKnown('U2'), tags.state.usedRfid]).toEqual([true, true, true])
  tags.clear()
  expect(tags.state).toMatchObject({ usedRfid: false, records: [] })
})

test('tags that were kept without their goods find them in the document, or are read anew', () => {
  const unicodeMap: [string, string][] = [
    ['U1', 'S'],
    ['U2', 'T']
  ]
  tags.restoreUnicodes({ unicodeMap }, [{ ...SKU, skuBarCode: 'S', quantity: 1 }])
  expect(tags.state).toMatchObject({ usedRfid: true, coveredMap: { A: 1 } })
  expect(tags.ingestTagRows([row('E1', 'U1', 'S'), row('E2', 'U2', 'T')])).toEqual({ enqueued: 1 })
})

test('bar codes that failed are counted once each, and can be asked again', () => {
  tags.ingestTagRows([row('E1', 'U1', 'S'), row('E2', 'U2', 'S'), row('E3', 'U3', 'T')])
  const asked = tags.takeQueued()
  tags.answer(asked.get('S')!, { status: 'unmatched', stage: undefined })
  tags.answer(asked.get('T')!, { status: 'queryFailed', stage: undefined })
  tags.publish()
  expect(tags.state).toMatchObject({ unmatched: 1, queryFailed: 1, retryableCount: 2 })
  tags.requeueFailed()
  expect([...tags.takeQueued().keys()]).toEqual(['S', 'T'])
})
