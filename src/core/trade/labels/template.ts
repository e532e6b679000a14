/* A label template as it is stored. Lengths are millimetres. */

export type BarcodeFormat = 'CODE128' | 'EAN13'
export type LabelAlign = 'LEFT' | 'CENTER' | 'RIGHT'

/** A value of the goods that a label shows, and the words around it. */
export interface DataItem {
  /** What the value is called. */
  text?: string
  param: string
  param_pre?: string
  param_suffix?: string
  /** An attribute that the company has added to its goods. */
  isCustomAttr?: boolean
}

/** Limits of an element's size while it is drawn, in pixels of the canvas. */
export interface Limits {
  minWidth?: number
  maxWidth?: number
  minHeight?: number
  maxHeight?: number
}

/** Place and size are those of the box before it is turned. */
export interface LabelElement extends Limits {
  labelName: 'text' | 'barcode' | 'qrcode' | 'image'
  id: number
  x: number
  y: number
  width: number
  height: number
  /** "ROTATION_90" */
  rotation?: string
  /** Fixed words or code; of a code with goods data, what the data is called. */
  content?: string
  /** What a code shows of the goods. Old texts have theirs here too. */
  param?: string
  param_pre?: string
  param_suffix?: string
  isCustomAttr?: boolean

  font?: string
  /** "MUL_2" */
  xMultiplication?: string
  yMultiplication?: string
  textFontSize?: number
  type?: 'block'
  paperAlign?: LabelAlign
  fieldName?: string
  paramList?: DataItem[]

  codeType?: BarcodeFormat
  /** Whether the digits stand below the bars. */
  readabel?: 'EANBEL' | 'DISABLE'

  /** "CELL_WIDTH_5" */
  cellWidth?: string
  level?: 'LEVEL_Q'

  mode?: 'OVERWRITE'
  src?: string
  imageType?: 'NORMAL' | 'TRANSPARENT'
}

export interface LabelPaper {
  command: 'tsc'
  width: number
  height: number
  copiesType: 1
  paperType: 'gap' | 'bline'
  gap: number
  bLine: number
  tear: 1
  direction: '1:0'
}

export interface LabelLayout {
  document: LabelPaper
  printObj: { times: number | string; printAsCurrentNum: boolean }
  /** A later element lies over an earlier one. */
  content: LabelElement[]
}

/** An attribute that the company has added to its goods, and the key of its data. */
export interface GoodsAttribute {
  name: string
  columnName: string
}
