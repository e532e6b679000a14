import type { LabelTemplate, ReceiptTemplate } from '../../src/api/printing.ts'
import { refuse } from '../refusal.ts'
import { nextId } from '../shop/papers.ts'
import type { Row, Shop, User } from '../shop/types.ts'

/** Which label template counts, and that of the company's own, is kept like a ticket template. */
export const CUSTOM_LABEL = 203
/** The kind of ticket that is set for sales. */
const SALE = 1

type Label = Row<Omit<LabelTemplate, 'defaultTemplate'>> & { templateType: string }
interface Templates {
  tickets: Map<number, ReceiptTemplate>
  labels: Label[]
}

const unturned = { rotation: 'ROTATION_0' }
const text = (name: string, param: string, x: number, y: number, width: number, prefix = '') => ({
  ...unturned,
  labelName: 'text',
  id: x + y * 100,
  x,
  y,
  width,
  height: 4,
  minWidth: 12,
  font: 'SIMPLIFIED_CHINESE',
  xMultiplication: 'MUL_1',
  yMultiplication: 'MUL_1',
  textFontSize: 1,
  type: 'block',
  paperAlign: 'LEFT',
  fieldName: '',
  content: '',
  paramList: [{ text: name, param, param_pre: prefix, param_suffix: '' }]
})
const barcode = {
  ...unturned,
  labelName: 'barcode',
  codeType: 'EAN13',
  readabel: 'EANBEL',
  param: 'barCode',
  content: '条码',
  minWidth: 48,
  maxWidth: 288,
  minHeight: 20,
  maxHeight: 412
}
const qrcode = {
  ...unturned,
  labelName: 'qrcode',
  cellWidth: 'CELL_WIDTH_3',
  level: 'LEVEL_Q',
  param: 'goodsSn',
  content: '货号',
  minWidth: 20,
  maxWidth: 440,
  minHeight: 20,
  maxHeight: 440
}
const paper = { command: 'tsc', copiesType: 1, paperType: 'gap', gap: 3, bLine: 3, tear: 1, direction: '1:0' }

const SHOE_BOX = {
  document: { ...paper, width: 60, height: 40 },
  printObj: { times: 1, printAsCurrentNum: false },
  content: [
    text('商品名称', 'goodsName', 3, 3, 54),
    text('货号', 'goodsSn', 3, 8, 30, '货号 '),
    text('颜色', 'color', 3, 13, 20),
    text('尺码', 'size', 26, 13, 14, '码 '),
    text('零售价', 'retailPriceArea', 3, 18, 24, '￥'),
    { ...barcode, id: 1, x: 3, y: 24, width: 36, height: 9 },
    { ...qrcode, id: 2, x: 42, y: 17, width: 14, height: 14 }
  ]
}

const all = new WeakMap<Shop, Templates>()
function templatesOf(shop: Shop): Templates {
  const known = all.get(shop)
  if (known) return known
  const label = {
    id: nextId(shop),
    name: '鞋盒标签',
    orderType: CUSTOM_LABEL,
    templateType: 'shoeBox',
    jsonContent: JSON.stringify(SHOE_BOX)
  }
  const fresh = { tickets: new Map<number, ReceiptTemplate>(), labels: [label] }
  all.set(shop, fresh)
  return fresh
}

/** Kinds of documents without a template of their own take that of sales. */
export function ticketTemplate(shop: Shop, orderType: number) {
  const { tickets } = templatesOf(shop)
  return tickets.get(orderType) ?? (orderType === CUSTOM_LABEL ? undefined : tickets.get(SALE))
}

export function saveReceiptTemplate(shop: Shop, given: ReceiptTemplate) {
  const { tickets } = templatesOf(shop)
  const version = tickets.get(Number(given.orderType))?.optimisticLockVersion
  if (version !== undefined && Number(given.optimisticLockVersion) !== version) refuse('数据已被修改，请刷新后重试')
  tickets.set(Number(given.orderType), {
    ...given,
    id: given.id || nextId(shop),
    optimisticLockVersion: Number(version ?? 0) + 1
  })
}

export const labelTemplates = (shop: Shop): LabelTemplate[] =>
  templatesOf(shop).labels.map((label) => ({
    ...label,
    cid: shop.company.id,
    defaultTemplate: ticketTemplate(shop, CUSTOM_LABEL)?.templateType === label.templateType
  }))

export function saveLabelTemplate(shop: Shop, { id, name, jsonContent }: LabelTemplate) {
  const { labels } = templatesOf(shop)
  const known = id && labels.find((label) => label.id === Number(id))
  if (known) Object.assign(known, { name, jsonContent })
  else {
    const fresh = nextId(shop)
    labels.push({ id: fresh, name, orderType: CUSTOM_LABEL, templateType: `label${fresh}`, jsonContent })
  }
}

export function deleteLabelTemplate(shop: Shop, id: number) {
  if (labelTemplates(shop).some((label) => label.id === id && label.defaultTemplate))
    refuse('已设为默认模板,不允许删除')
  const templates = templatesOf(shop)
  templates.labels = templates.labels.filter((label) => label.id !== id)
}

const BASIC = {
  printObj: {
    barCodePrice: 'retailPrice',
    barCodeType: '128',
    gap: 3,
    labelType: 'normal',
    paperType: 'GAP',
    textAlign: 'left',
    times: ''
  },
  checkColumns: ['goodsName', 'goodsSn', 'color', 'size', 'price', 'barCode']
}
/** The user's choice: a template of the company's own, or the basic one as the user has set it. */
export function labelTemplateInUse(shop: Shop, { settings }: User) {
  const own = labelTemplates(shop).find(({ defaultTemplate }) => defaultTemplate)
  if (own && settings.barcodePrintType?.configValue === '2')
    return { orderType: CUSTOM_LABEL, jsonContent: own.jsonContent }
  return { orderType: 201, jsonContent: String(settings.labelPrintSetting?.configValue || JSON.stringify(BASIC)) }
}
