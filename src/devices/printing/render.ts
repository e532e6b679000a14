import type { ServerReply } from '@/api/replies'
import { SILENT } from '@/api/rows'
import {
  getBarcodePrinterCommand,
  getOnePrintTemplateMobile,
  getOrderPrinterCommand,
  type LabelPrintRequest,
  type OrderPrintRequest,
  type PrintCommand
} from '@/api/printing'
import { Constants } from '@/core/base/constants'
import { Storage } from '@/core/base/kept/storage'
import { showAlert } from '@/core/base/messages'
import { fromJson } from '@/core/base/text'
import { colorNameOf, sizeNameOf } from '@/core/store/shades'
import type { PrintChannel } from './channels/channel'
import { isDocument, labelEntries, orderTypeOf, printTypeOf, type LabelEntry, type PrintJob } from './printJob'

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

/** The shop's QR codes for the ticket: kept as JSON text inside a JSON text. */
const shopQrcodes = () => fromJson<ShopQrcode[]>(Storage.localStorage.get('mulQrcodeData')) ?? []

async function ticketQrcode(orderType: number, orderSn: string): Promise<OrderPrintRequest['orderQrcode']> {
  const records = orderSn.includes('PF') ? shopQrcodes() : []
  const [first] = records
  if (!first) return {}
  const codeList = records
    .filter(({ qrcodeText, enable }) => qrcodeText && Number(enable) === 1)
    .map(({ qrcodeText, qrCodedescrip, description }) => ({
      qrcodeText: qrcodeText!,
      description: String(qrCodedescrip ?? '').trim() || description || ''
    }))
  const isTooNarrow = codeList.length > 0 && !first.isColumn && (await isNarrowPaper(orderType))
  return { codeList, isColumn: isTooNarrow ? 1 : first.isColumn, slogan: first.slogan }
}

const isNarrowPaper = (orderType: number) =>
  getOnePrintTemplateMobile(orderType).then(
    ({ statusCode, object }) => statusCode === 1 && object?.templateType === '58mm',
    () => false
  )

/** The renderer makes nothing of a job; the message is for the user. */
export class RenderRefusal extends Error {}

function commandOf(reply: ServerReply<PrintCommand> | undefined): PrintCommand {
  if (reply?.statusCode === 1) return reply.object ?? { cmdContent: '' }
  throw new RenderRefusal(reply?.content || NO_DATA)
}

async function renderDocument(orderSn: string, channel: PrintChannel): Promise<PrintCommand[]> {
  const orderType = orderTypeOf(orderSn)
  const command = commandOf(
    await getOrderPrinterCommand({
      orderType,
      orderSn,
      preview: false,
      // First, because the next job's probe forgets the command language that this one has found.
      printers: [channel.printerFor('document')],
      orderQrcode: await ticketQrcode(orderType, orderSn)
    })
  )
  return Array.from({ length: Math.max(1, Number(command.printCopy) || 1) }, () => command)
}

/** Laying out prints nothing: a request that was lost is sent once more. */
const layOut = (request: LabelPrintRequest) =>
  getBarcodePrinterCommand(request, SILENT).catch(() => getBarcodePrinterCommand(request))

const nameOf = ({ goodsSn, colorId, sizeId }: LabelEntry) =>
  [goodsSn, colorId !== undefined && colorNameOf(colorId), sizeId !== undefined && sizeNameOf(sizeId)]
    .filter(Boolean)
    .join(' ')
const rangeOf = (entries: LabelEntry[]) =>
  [...new Set([entries[0]!, entries[entries.length - 1]!].map(nameOf))].join(' 至 ')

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
  if (printTypeOf(job) !== Constants.PrintType.printLabelForCustom) return [commandOf(await layOut(request(entries)))]

  const chunks = Array.from({ length: Math.ceil(entries.length / CHUNK) }, (_, index) =>
    entries.slice(index * CHUNK, (index + 1) * CHUNK)
  )
  const commands = await Promise.all(
    chunks.map((chunk) =>
      layOut(request(chunk)).then(
        ({ statusCode, object }) => (statusCode === 1 && object?.cmdContent ? object : undefined),
        () => undefined
      )
    )
  )
  const rendered = commands.filter((command) => command !== undefined)
  if (!rendered.length) throw new RenderRefusal(NO_DATA)
  const missing = chunks.filter((_, index) => !commands[index])
  const labels = missing.flat().reduce((sum, { times }) => sum + Number(times), 0)
  if (missing.length) showAlert(`${labels}张标签获取打印数据失败，请补打：${missing.map(rangeOf).join('；')}`)
  return rendered
}

/** What goes to the printer, piece by piece. */
export const render = (job: PrintJob, channel: PrintChannel) =>
  isDocument(job) ? renderDocument(job.orderSn!, channel) : renderLabels(job, channel)
