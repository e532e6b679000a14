import { isNil, omitBy } from 'es-toolkit'
import { fromJson } from '@/core/base/text'
import { recordsIn } from '@/core/base/backend/records'
import { ANGLES, DIGITS_HEIGHT, GRID, mmToPx, pxTomm, textSizeOf, textStepOf, type Angle, type Box } from './geometry'
import type { BarcodeFormat, DataItem, GoodsAttribute, LabelAlign, LabelElement, LabelLayout, Limits } from './template'

/** An element as it is drawn. Lengths are pixels of the canvas; its box is the one before it is turned. */
export interface CanvasElement extends Box, Limits {
  type: LabelElement['labelName']
  id: number
  angle: Angle
  selected?: boolean
  /** Fixed words or code; of a code with goods data, what the data is called. */
  text?: string

  /** 1 to 9 */
  textSize: number
  align?: LabelAlign
  paramList?: DataItem[]
  /** What it has shown before, the latest first. It isn't stored. */
  formerParams?: DataItem[]

  param?: string
  isCustomAttr?: boolean
  codeType?: BarcodeFormat
  readabel?: LabelElement['readabel']

  imgUrl?: string
  imageType?: LabelElement['imageType']
}

export const hasDigits = ({ type, readabel }: CanvasElement) => type === 'barcode' && readabel === 'EANBEL'
const digitsHeight = (element: CanvasElement) => (hasDigits(element) ? DIGITS_HEIGHT : 0)

/** The layout in a template's text; none where it can't be read. What can't be read within it is left out. */
export function parseLayout(text: unknown): LabelLayout | undefined {
  const layout = fromJson<LabelLayout>(text)
  if (!layout?.document) return undefined
  const content = recordsIn(layout.content).map((element) =>
    element.paramList ? { ...element, paramList: recordsIn(element.paramList) } : element
  )
  return { ...layout, content }
}

/** Goods data is stored with what it was called then. */
export function withPresentNames(layout: LabelLayout, attributes: readonly GoodsAttribute[] = []): LabelLayout {
  const nameOf = ({ isCustomAttr, param }: { isCustomAttr?: boolean; param?: string }) =>
    isCustomAttr ? attributes.find(({ columnName }) => columnName === param)?.name : undefined
  const named = (element: LabelElement) => {
    const content = nameOf(element) ?? element.content
    const paramList = element.paramList?.map((item) => ({ ...item, text: nameOf(item) ?? item.text }))
    return { ...element, ...(content !== undefined && { content }), ...(paramList && { paramList }) }
  }
  return { ...layout, content: layout.content.map(named) }
}

/** Old templates have the one value that a text shows beside the text. */
const dataOf = ({ paramList, content, param, param_pre, param_suffix, isCustomAttr }: LabelElement) =>
  paramList?.length || !param ? paramList : [{ text: content, param, param_pre, param_suffix, isCustomAttr }]

function readElement(stored: LabelElement, toPx: (mm: number) => number): CanvasElement {
  const { labelName: type, rotation, codeType, readabel, src: imgUrl, imageType } = stored
  const { minWidth, maxWidth, minHeight, maxHeight } = stored
  const element: CanvasElement = {
    type,
    id: stored.id,
    left: toPx(stored.x),
    top: toPx(stored.y),
    width: toPx(stored.width),
    height: toPx(stored.height),
    angle: ANGLES.find((angle) => rotation === `ROTATION_${angle}`) ?? 0,
    text: stored.content,
    textSize: textStepOf(stored.font, stored.xMultiplication),
    align: stored.paperAlign,
    minWidth,
    maxWidth,
    minHeight,
    maxHeight,
    codeType,
    readabel,
    imgUrl,
    imageType
  }
  if (type === 'text') element.paramList = dataOf(stored)
  else Object.assign(element, { param: stored.param, isCustomAttr: stored.isCustomAttr })
  element.height += digitsHeight(element)
  return element
}

/** For the designer, where everything lies on whole millimetres. */
export const readLayout = ({ content }: LabelLayout) => content.map((stored) => readElement(stored, mmToPx))
/** For a picture of the label as it is. */
export const readExactly = ({ content }: LabelLayout) => content.map((stored) => readElement(stored, (mm) => mm * GRID))

export function writeElement(element: CanvasElement, attributes?: readonly GoodsAttribute[]): LabelElement {
  const { type, id, left, top, width, height, angle, text, param, paramList } = element
  const { minWidth, maxWidth, minHeight, maxHeight } = element
  /** Until it is known which attributes there are, what was an attribute stays one. */
  const attributeMark = (data: { param?: string; isCustomAttr?: boolean }) => {
    const isOne = attributes ? attributes.some(({ columnName }) => columnName === data.param) : data.isCustomAttr
    return isOne ? { isCustomAttr: true } : {}
  }
  const stored: LabelElement = {
    labelName: type,
    id,
    x: pxTomm(left),
    y: pxTomm(top),
    width: pxTomm(width),
    height: pxTomm(height),
    rotation: `ROTATION_${angle}`,
    content: text,
    minWidth,
    maxWidth,
    minHeight,
    maxHeight
  }
  const data = param ? { param, ...attributeMark(element) } : {}

  if (type === 'text') {
    const { font, times } = textSizeOf(element.textSize)
    Object.assign(stored, {
      font,
      xMultiplication: `MUL_${times}`,
      yMultiplication: `MUL_${times}`,
      textFontSize: times,
      type: 'block',
      paperAlign: element.align
    })
    if (paramList?.length) {
      stored.fieldName = text
      stored.paramList = paramList.map(({ text: name, param: key, param_pre, param_suffix, isCustomAttr }) => {
        const item = { text: name, param: key, param_pre, param_suffix }
        return { ...omitBy(item, isNil), ...attributeMark({ param: key, isCustomAttr }) } as DataItem
      })
    }
  } else if (type === 'barcode') {
    const { codeType, readabel } = element
    Object.assign(stored, data, { codeType, readabel })
    stored.width = Math.ceil(width / GRID)
    stored.height = pxTomm(height - digitsHeight(element))
  } else if (type === 'qrcode') {
    Object.assign(stored, data, { cellWidth: `CELL_WIDTH_${Math.trunc(width / 17)}`, level: 'LEVEL_Q' })
  } else {
    Object.assign(stored, { mode: 'OVERWRITE', src: element.imgUrl, imageType: element.imageType })
  }
  return omitBy(stored, isNil) as LabelElement
}

/** What a text shows where there are no goods yet. */
export const shownText = ({ text = '', paramList }: CanvasElement) =>
  paramList?.length
    ? paramList
        .map(({ text: name, param_pre, param_suffix }) => `${param_pre ?? ''}<${name ?? ''}>${param_suffix ?? ''}`)
        .join('')
    : text

/** A text that would print nothing. */
export const isBlank = ({ labelName, content, paramList }: LabelElement) =>
  labelName === 'text' && !content && !paramList?.length
