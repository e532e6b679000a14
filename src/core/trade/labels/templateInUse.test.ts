/*
 * Feeds stored templates as JSON text through the reader, then asks whether they suit a shop's own
 * prices and how many copies of a label to suggest.
 */
import { describe, expect, test } from 'vitest'
import { defaultCopies, readTemplateInUse, storePriceFault, takesStorePrices } from './templateInUse'

const custom = (...content: object[]) => JSON.stringify({ document: { width: 40 }, printObj: { times: '3' }, content })
/**
 * `JSON.stringify` leaves out an undefined `barCodePrice`, so that template has no such key at
 * all.
 */
const basic = (barCodePrice?: string, ...checkColumns: string[]) =>
  JSON.stringify({ printObj: { barCodePrice }, checkColumns })
const text = { labelName: 'text', paramList: [{ param: 'goodsName' }, { param: 'retailPriceArea' }] }

// The two answers are separate: a basic template without a kind of price names no fault, yet
// doesn't take the shop's prices. Fixed words that read like a price don't count as the field
// either.
test.each([
  ['custom with a retail price', 203, custom(text), undefined, true],
  ['custom, as older versions wrote it', 203, custom({ labelName: 'text', param: 'retailPriceArea' }), undefined, true],
  ['custom without', 203, custom({ labelName: 'text', content: '售价' }), '当前打印模板未设置"零售价"字段。', false],
  ['basic', 201, basic('retailPrice', 'price'), undefined, true],
  ['basic without a kind of price', 201, basic(undefined, 'price'), undefined, false],
  ['basic, wholesale', 201, basic('tradePrice', 'price'), '当前模板售价为批发价。', false],
  ['basic without a price', 201, basic('retailPrice', 'goodsSn'), '当前模板未设置售价。', false]
])('the prices of a shop: %s', (_, orderType, jsonContent, fault, isTaken) => {
  const template = readTemplateInUse(orderType, jsonContent)!
  expect([storePriceFault(template), takesStorePrices(template)]).toEqual([fault, isTaken])
})

// The second text is valid JSON but has neither `document` nor `printObj`, and is refused just
// like broken or absent text.
test.each([
  [203, '{'],
  [203, '{"content":[]}'],
  [203, undefined]
])('a template that can’t be read is none: %s %s', (orderType, jsonContent) => {
  expect(readTemplateInUse(orderType, jsonContent)).toBeUndefined()
})

// Printing by stock overrides `times`, and a negative or null stock gives 0 copies. Without it, a
// `times` that is no usable number gives 1.
describe('copies of each label', () => {
  test.each([
    [{ times: 3 }, 7, 3],
    [{ times: '3' }, 7, 3],
    [{ times: '' }, 7, 1],
    [{ times: 0 }, 7, 1],
    [{ times: 'x' }, 7, 1],
    [{ times: 3, printAsCurrentNum: true }, 7, 7],
    [{ printAsCurrentNum: true }, -3, 0],
    [{ printAsCurrentNum: true }, null, 0]
  ])('%j of a stock of %s: %s', (copies, stock, count) => {
    expect(defaultCopies(copies, stock)).toBe(count)
  })
})
