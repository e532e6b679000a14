import type { ServerReply } from '@/api/replies'
import {
  getBarcodePrinterCommand,
  getOnePrintTemplateMobile,
  getOrderPrinterCommand,
  type LabelPrintRequest,
  type OrderPrintRequest,
  type PrintCommand
} from '@/api/printing'
import { Constants } from '@/core/base/constants'
import { showFail } from '@/core/base/messages'
import { Storage } from '@/core/base/storage'
import { BluetoothService } from '../bluetooth/BluetoothService'
import type { PrintChannel } from './channels/channel'
import { isDocument, labelEntries, orderTypeOf, printTypeOf, type PrintJob } from './printJob'

const NO_DATA = '获取打印数据失败,请重试'
const CHUNK = 200

interface ShopQrcode {
  qrcodeText?: string
  enable?: number
  qrCodedescrip?: string
  description?: string
  isColumn?: boolean | number
  slogan?: string
}

/** The shop's QR codes for the receipt: kept as JSON text inside a JSON text. */
function shopQrcodes(): ShopQrcode[] {
  try {
    return JSON.parse(Storage.localStorage.get<string>('mulQrcodeData') || '[]')
  } catch {
    return []
  }
}

async function receiptQrcode(orderType: number, orderSn: string): Promise<OrderPrintRequest['orderQrcode']> {
  const records = orderSn.includes('PF') ? shopQrcodes() : []
  if (!records.length) return {}
  const codeList = records
    .filter(({ qrcodeText, enable }) => qrcodeText && Number(enable) === 1)
    .map(({ qrcodeText, qrCodedescrip, description }) => ({
      qrcodeText: qrcodeText!,
      description: String(qrCodedescrip ?? '').trim() || description || ''
    }))
  const { isColumn, slogan } = records[0]!
  const fitsBeside =
    isColumn || !codeList.length || !(Constants.OrderType.typeOfQRCode as readonly number[]).includes(orderType)
  return { codeList, isColumn: fitsBeside ? isColumn : (await isNarrowPaper(orderType)) ? 1 : isColumn, slogan }
}

const isNarrowPaper = (orderType: number) =>
  getOnePrintTemplateMobile(orderType).then(
    ({ statusCode, object }) => statusCode === 1 && object?.templateType === '58mm',
    () => false
  )

/** The commands of a reply; a refusal is shown, and lets go of the Bluetooth printer that it may be about. */
function commandOf(reply: ServerReply<PrintCommand> | undefined): PrintCommand {
  if (reply?.statusCode === 1 && reply.object) return reply.object
  throw refused(reply?.content)
}
function refused(content = NO_DATA) {
  void new BluetoothService().disconnectDevice('printer')
  showFail(content || NO_DATA)
  return new Error(content || NO_DATA)
}

async function renderDocument(orderSn: string, channel: PrintChannel): Promise<PrintCommand[]> {
  const orderType = orderTypeOf(orderSn)
  const command = commandOf(
    await getOrderPrinterCommand({
      orderType,
      orderSn,
      preview: false,
      orderQrcode: await receiptQrcode(orderType, orderSn),
      printers: [channel.printerFor('document')]
    })
  )
  return Array.from({ length: Math.max(1, Number(command.printCopy) || 1) }, () => command)
}

async function renderLabels(job: PrintJob, channel: PrintChannel): Promise<PrintCommand[]> {
  const entries = labelEntries(job)
  const [first] = entries
  const request = (goodsInfos: LabelPrintRequest['goodsInfos']): LabelPrintRequest => ({
    orderType: printTypeOf(job),
    goodsInfos,
    ...(job.storeId !== undefined && { storeId: job.storeId }),
    goodsType: Number(first?.colorId) && Number(first?.sizeId) ? 2 : 1,
    printers: [channel.printerFor('label')],
    preview: false
  })
  if (printTypeOf(job) !== Constants.PrintType.printLabelForCustom)
    return [commandOf(await getBarcodePrinterCommand(request(entries)))]

  const chunks = Array.from({ length: Math.ceil(entries.length / CHUNK) }, (_, index) =>
    entries.slice(index * CHUNK, (index + 1) * CHUNK)
  )
  const replies = await Promise.allSettled(chunks.map(async (chunk) => getBarcodePrinterCommand(request(chunk))))
  const commands = replies.map((reply) =>
    reply.status === 'fulfilled' && reply.value?.statusCode === 1 ? reply.value.object : undefined
  )
  const rendered = commands.filter((command) => command !== undefined)
  if (!rendered.length) throw refused()
  const missing = chunks.filter((_, index) => !commands[index]).flat()
  if (missing.length)
    showFail(`${missing.reduce((sum, { times }) => sum + Number(times), 0)}张标签获取打印数据失败，请核对后补打`)
  return rendered
}

/** What goes to the printer, piece by piece. */
export const render = (job: PrintJob, channel: PrintChannel) =>
  isDocument(job) ? renderDocument(job.orderSn!, channel) : renderLabels(job, channel)
