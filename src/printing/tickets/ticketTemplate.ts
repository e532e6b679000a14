import type { ReceiptColumn, ReceiptTemplate } from '@/api/printing'
import { Constants } from '@/core/base/constants'
import { Platform } from '@/core/base/platform'

export const PAPERS = [
  { type: '58mm', text: '58mm' },
  { type: '80mm', text: '80mm' },
  { type: '110mm', text: '110mm' },
  { type: 'ep-basic', text: '针式基础模板' }
] as const
export const LAYOUTS = [
  { type: 'goodsGroupPrint', text: '按商品汇总明细' },
  { type: 'goodsDetailPrint', text: '按单品明细' },
  { type: 'totalSizeHorizon', text: '尺码横向表头普通' },
  { type: 'sizeHorizonPrint', text: '尺码横向表头分组' },
  { type: 'sizeAndColorHorizon', text: '颜色尺码均横向' }
] as const
export const DIVISIONS = [
  { type: 'halving', text: '二等分' },
  { type: 'trisection', text: '三等分' },
  { type: 'all', text: '全等分' }
] as const
export const COPIES = [1, 2, 3, 4, 5].map((type) => ({ type, text: `${type}份` }))
export const BORDERS = [
  { type: 'none', text: '无' },
  { type: 'normal', text: '普通' },
  { type: 'bold', text: '加粗' }
] as const

/** The dot-matrix template; how its paper is divided stands behind it. */
const DOT_MATRIX = 'ep-basic'

/** Columns that a ticket doesn't have unless they are chosen. */
const UNUSUAL = (
  'sequenceNumber orig discount discountAmount clientScore replenish goodsRemark allocaterName unit goodsBarCode ' +
  'skuBarCode alreadyPaidCN trueTotalAmountCN realAmountCN amountCN totalAmountCN unReceiptFinished originDebt ' +
  'businessUserName saleNumber notSaleNumber totalOriginAmount'
).split(' ')

const NEW = {
  id: '' as ReceiptTemplate['id'],
  optimisticLockVersion: '' as ReceiptTemplate['optimisticLockVersion'],
  printSize: '110mm',
  halvingType: 'halving',
  printType: 'goodsDetailPrint',
  printTimes: 1,
  border: 'none',
  templateName: '',
  headerText: '',
  footerText: '',
  /** Keys of the columns that print, also of those that aren't offered here. */
  chosen: [] as string[]
}
export type TicketForm = typeof NEW

export function ticketFormOf(columns: ReceiptColumn[], stored?: ReceiptTemplate): TicketForm {
  if (!stored) {
    const chosen = columns.map(({ name }) => name).filter((name) => !UNUSUAL.includes(name))
    return { ...NEW, footerText: `沐柜星${Platform.isAndroid() ? 'Android版' : 'iOS版'}`, chosen }
  }
  const { templateType } = stored
  const isDotMatrix = templateType?.includes(DOT_MATRIX)
  return {
    id: stored.id,
    optimisticLockVersion: stored.optimisticLockVersion,
    printSize: isDotMatrix ? DOT_MATRIX : templateType || NEW.printSize,
    halvingType: isDotMatrix ? templateType.slice(DOT_MATRIX.length + 1) : NEW.halvingType,
    printType: stored.printType || 'goodsGroupPrint',
    printTimes: stored.printTimes ?? 1,
    border: stored.border || 'none',
    templateName: stored.templateName,
    headerText: stored.headerText ?? '',
    footerText: stored.footerText ?? '',
    chosen: stored.selectColumnNames?.split(',').filter(Boolean) ?? []
  }
}

export function ticketTemplateOf(form: TicketForm, columns: ReceiptColumn[]): ReceiptTemplate {
  const division = ['trisection', 'all'].includes(form.halvingType) ? form.halvingType : 'halving'
  const listed = columns.map(({ name }) => name)
  const columnNames = [
    ...listed.filter((name) => form.chosen.includes(name)),
    ...form.chosen.filter((name) => !listed.includes(name))
  ]
  return {
    id: form.id,
    orderType: Constants.OrderType.saleOrder,
    templateType: isDotMatrix(form) ? `${DOT_MATRIX} ${division}` : form.printSize,
    templateName: form.templateName,
    selectColumnNames: columnNames.join(','),
    headerText: form.headerText,
    footerText: form.footerText,
    optimisticLockVersion: form.optimisticLockVersion,
    printTimes: form.printTimes,
    border: form.border,
    printType: form.printType
  }
}

export const isDotMatrix = ({ printSize }: TicketForm) => printSize === DOT_MATRIX
export const mayHaveBorder = ({ printSize, printType }: TicketForm) =>
  printType !== 'goodsGroupPrint' && !['58mm', '80mm'].includes(printSize)

/** Rolls have no room for every code; what isn't shown stays chosen. */
export const fittingColumns = (columns: ReceiptColumn[], form: TicketForm) =>
  columns.filter(
    ({ name }) =>
      isDotMatrix(form) || (name !== 'goodsBarCode' && (name !== 'skuBarCode' || form.printType === 'goodsDetailPrint'))
  )
