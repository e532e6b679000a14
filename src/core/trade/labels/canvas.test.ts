import { expect, test } from 'vitest'
import { isBlank, parseLayout, readLayout, shownText, withPresentNames, writeElement } from './canvas'
import type { LabelElement, LabelLayout } from './template'

const box = { x: 2, y: 3, width: 20, height: 5, rotation: 'ROTATION_0' }
const text: LabelElement = {
  ...box,
  labelName: 'text',
  id: 1,
  content: '',
  minWidth: 12,
  font: 'SIMPLIFIED_CHINESE',
  xMultiplication: 'MUL_1',
  yMultiplication: 'MUL_1',
  textFontSize: 1,
  type: 'block',
  paperAlign: 'LEFT',
  fieldName: '',
  paramList: [
    { text: '商品名称', param: 'goodsName', param_pre: '', param_suffix: '' },
    { text: '里料', param: 'attr1', param_pre: '里料:', param_suffix: '。', isCustomAttr: true }
  ]
}
const code: LabelElement = {
  ...box,
  labelName: 'barcode',
  id: 2,
  width: 31,
  rotation: 'ROTATION_90',
  content: '条码',
  param: 'barCode',
  codeType: 'CODE128',
  readabel: 'EANBEL'
}
const others: LabelElement[] = [
  { ...code, id: 3, readabel: 'DISABLE' },
  {
    ...box,
    labelName: 'qrcode',
    id: 4,
    width: 25,
    height: 25,
    content: '厂家建议零售价',
    param: ' retailPriceFactory',
    cellWidth: 'CELL_WIDTH_5',
    level: 'LEVEL_Q'
  },
  {
    ...box,
    labelName: 'image',
    id: 5,
    content: '',
    mode: 'OVERWRITE',
    src: 'https://pictures.example/1.png',
    imageType: 'TRANSPARENT'
  }
]
const layoutOf = (...content: LabelElement[]) => ({ document: { width: 40, height: 30 }, content }) as LabelLayout
const attributes = [{ name: '里料', columnName: 'attr1' }]
const rewritten = (stored: LabelElement, known?: typeof attributes) =>
  writeElement(readLayout(layoutOf(stored))[0]!, known)

test.each([text, code, ...others])(
  'what the designer wrote is read and written back unchanged: $labelName',
  (stored) => {
    expect(rewritten(stored, attributes)).toStrictEqual(stored)
    expect(rewritten(stored)).toStrictEqual(stored)
  }
)

test.each<[string, Partial<LabelElement>, Partial<LabelElement>]>([
  ['parts of a millimetre', { x: 2.5 }, { x: 3 }],
  ['an element that was never turned', { rotation: undefined }, { rotation: 'ROTATION_0' }],
  [
    'a font that was never offered',
    { font: 'SIMPLIFIED_CHINESE_16', xMultiplication: 'MUL_3' },
    { font: 'SIMPLIFIED_CHINESE', xMultiplication: 'MUL_2', yMultiplication: 'MUL_2', textFontSize: 2 }
  ],
  [
    'an old text with one value',
    { paramList: undefined, content: '零售价', param: 'retailPriceArea', param_pre: '￥' },
    {
      param: undefined,
      param_pre: undefined,
      fieldName: '零售价',
      paramList: [{ text: '零售价', param: 'retailPriceArea', param_pre: '￥' }]
    }
  ]
])('%s come back in the form of today', (_, stored, written) => {
  expect(rewritten({ ...text, ...stored })).toEqual({ ...text, ...stored, ...written })
})

test('a width between two levels is kept', () => {
  expect(rewritten({ ...code, width: 30 }).width).toBe(30)
})

test('attributes of the company are shown by their present names, and are marked as long as they are in use', () => {
  const renamed = withPresentNames(layoutOf(text), [{ name: '内衬', columnName: 'attr1' }])
  expect(shownText(readLayout(renamed)[0]!)).toBe('<商品名称>里料:<内衬>。')
  expect(rewritten(text, []).paramList![1]).not.toHaveProperty('isCustomAttr')
})

test('a template that can’t be read has no layout', () => {
  for (const broken of ['', '{', '[]', '{"content":[]}', undefined]) expect(parseLayout(broken)).toBeUndefined()
  expect(parseLayout('{"document":{}}')!.content).toEqual([])
})

test('texts without words or data aren’t worth saving', () => {
  expect([{ ...text, paramList: [] }, text, { ...others[2]!, content: '' }].map(isBlank)).toEqual([true, false, false])
})
