import { isEqual, omit } from 'es-toolkit'
import type { LabelPrintRequest, PrintCommand } from '@/api/printing'
import type { Id } from '@/api/replies'
import { Constants } from '@/core/base/constants'

export type LabelEntry = LabelPrintRequest['goodsInfos'][number]

/** What a screen hands to gotoPrint: the ticket of a document, or labels of goods. */
export interface PrintJob {
  orderSn?: string
  printType?: number | string
  printLabelOrderType?: number | string
  /** JSON text of the label entries. */
  goodsInfos?: string
  /** The shop whose prices the labels carry; 0 is one. */
  storeId?: Id
  /** The sale form and the recharge say so; the drawer opens with every sales ticket all the same. */
  isOpenCashDrawer?: boolean
  /** "true": a printer is chosen and remembered, nothing is printed. */
  setDevice?: 'true'
  /** What of it is still to come where a part is on paper already: laid out, and not laid out again. */
  pieces?: PrintCommand[]
}

const { printTicket, printRecharge, printLabel, printLabelForSku, printLabelForCustom, printQRCode } =
  Constants.PrintType
const LABELS: number[] = [printLabel, printLabelForSku, printLabelForCustom, printQRCode]

export const isDocument = ({ orderSn }: PrintJob) => Boolean(orderSn)
/** The job's kind as a code of PrintType. */
export const printTypeOf = (job: PrintJob) =>
  Number((isDocument(job) ? job.printType : job.printLabelOrderType) || printQRCode)
export const isTicket = (job: PrintJob) => isDocument(job) && printTypeOf(job) === printTicket
export const isPrintable = (job: PrintJob) =>
  isDocument(job) ? [printTicket, printRecharge].includes(printTypeOf(job) as never) : LABELS.includes(printTypeOf(job))
/** Which of a PC's two printers the job is for. */
export const pcPrinterOf = (job: PrintJob) => (isDocument(job) ? 'ticketPrinterName' : 'labelPrinterName')
/** Both would bring the same paper. */
export const isSameJob = (one: PrintJob, other: PrintJob) =>
  isEqual(omit(one, ['isOpenCashDrawer']), omit(other, ['isOpenCashDrawer']))
const paperOf = (job: PrintJob) => (isDocument(job) ? `单据${job.orderSn}的小票` : '标签')
/** What the user may miss when it fails. */
export const missingIn = (job: PrintJob) => `${paperOf(job)}可能没有打印`
/** Another job has taken its place. */
export const leftOut = (job: PrintJob) => `${paperOf(job)}没有打印，请稍后补打`
export const labelEntries = ({ goodsInfos }: PrintJob): LabelEntry[] => JSON.parse(goodsInfos || '[]')

const ORDER_CODES: [string, number][] = [
  ['PF', Constants.OrderType.saleOrder],
  ['TH', Constants.OrderType.saleReturnOrder],
  ['JH', Constants.OrderType.purchaseOrder],
  ['JT', Constants.OrderType.purchaseReturnOrder],
  ['LS', Constants.OrderType.retailOrder],
  ['DB', Constants.OrderType.transferOrder],
  ['JZ', Constants.OrderType.fastReceiptOrder],
  ['RK', Constants.OrderType.storeInOrder],
  ['CK', Constants.OrderType.storeOutOrder],
  ['SK', Constants.OrderType.rechargeOrder],
  ['CZ', Constants.OrderType.rechargeOrder]
]
/** The kind of a document, told by the code in its number. */
export const orderTypeOf = (orderSn: string) =>
  ORDER_CODES.find(([code]) => orderSn.includes(code))?.[1] ?? Constants.OrderType.saleOrder
