import type { MemberCategory } from './members'
import type { Id, ServerReply } from './replies'
import { as, get, post, write } from './rows'

export interface PrintCommand {
  /** For the printer, to be sent as it is. */
  cmdContent: string
  printCopy?: number
}

/** A printer as the renderer wants to know it; all but the command language may be unknown. */
export interface PrinterChoice {
  commandType: string
  macAddress?: string
  brand?: string
  modelStr?: string
}

export interface OrderPrintRequest {
  orderType: number
  orderSn: string
  preview: boolean
  orderQrcode: {
    codeList?: { qrcodeText: string; description: string }[]
    isColumn?: boolean | number
    slogan?: string
  }
  printers: PrinterChoice[]
}

export interface LabelPrintRequest {
  orderType: number
  goodsInfos: { goodsSn: string; times: number; colorId?: Id; sizeId?: Id; goodsId?: Id }[]
  /** The shop whose prices the labels carry. */
  storeId?: Id
  /** 2: labels of single colours and sizes. */
  goodsType: 1 | 2
  printers: PrinterChoice[]
  preview: boolean
}

export interface ReceiptTemplate {
  /** Empty for a new one, as is the version. */
  id: Id
  orderType: number
  /** The paper: "58mm", "80mm", "110mm" or one of the dot-matrix kinds. */
  templateType: string
  templateName: string
  /** Keys of columns, separated by commas. */
  selectColumnNames?: string | null
  headerText?: string
  footerText?: string
  optimisticLockVersion: number | string
  printTimes?: number | null
  border?: string
  printType?: string
}

export interface ReceiptColumn {
  name: string
  cnName: string
}

/** A label template of the company's own; its layout is JSON text. */
export interface LabelTemplate {
  id?: Id
  name: string
  orderType: number
  templateType?: string
  /** The one in use. */
  defaultTemplate?: boolean
  /** The company that it belongs to; those that come with the service have none. */
  cid?: Id
  jsonContent: string
}

/** What the company's register of printers knows about one. */
export interface KnownPrinter {
  brand?: string
  macAddress?: string
  modelNumber?: string
  deviceNumber?: string
}

const CLOUD = { base: 'cloudServer' } as const
const TEMPLATE = '/admin/system/printTemplate/'
const LABEL = '/cloudprint/cmd/is/'

export const getOrderPrinterCommand = post<ServerReply<PrintCommand>, OrderPrintRequest>(
  '/cloudprint/order/is/v2/getPrinterCommand.ac',
  as.body,
  CLOUD
)
export const getBarcodePrinterCommand = post<ServerReply<PrintCommand>, LabelPrintRequest>(
  '/cloudprint/barcode/is/getPrinterCommand.ac',
  as.body,
  CLOUD
)

/** Columns that tickets can have, under "mobilePrintTemplate." and the document type. */
export const getPrintConfigs = () =>
  get<Record<string, ReceiptColumn[]>>(`/download/data/printConfigs_v6_16_4.json?random=${Date.now()}`, as.none, {
    base: 'picServer',
    withCredentials: false
  })()
export const getOnePrintTemplateMobile = get<ServerReply<ReceiptTemplate>, number>(
  `${TEMPLATE}getOnePrintTemplateMobile.ac`,
  as.value('orderType')
)
export const savePrintTemplateMobile = write<ServerReply, ReceiptTemplate>(
  `${TEMPLATE}printTemplateMobileSaveOrUpdate.ac`,
  as.body
)

export const getTscTemplates = post<ServerReply<LabelTemplate[]>, { orderType: number }>(
  `${LABEL}getTscTemplates.ac`,
  as.query,
  CLOUD
)
export const getOneTscTemplate = post<
  ServerReply<LabelTemplate>,
  { id?: Id; orderType?: number; templateType?: string }
>(`${LABEL}getOneTscTemplate.ac`, as.body, CLOUD)
export const saveTscTemplate = write<ServerReply, LabelTemplate>(`${LABEL}saveTscTemplate.ac`, as.body, CLOUD)
export const deleteTscTemplate = write<ServerReply, { id: Id }>(`${LABEL}deleteTemplate.ac`, as.query, CLOUD)
/** The label template in use. */
export const getBarcodeDefaultTemplate = post<ServerReply<{ orderType: number; jsonContent: string }>>(
  `${LABEL}getBarcodeDefaultTemplate.ac`,
  as.none,
  CLOUD
)

/** Member categories and goods attributes that labels can show. */
export const getPriceEnabledClientItems = get<MemberCategory[]>(
  '/admin/inner/client/item/getAllClientItems.ac?priceEnable=true'
)
export const queryGoodsAttributeListEnable = get<ServerReply<{ name: string; columnName: string }[]>>(
  '/admin/inner/goodsattribute/queryListEnable.ac'
)

export const getExistPrinterByMacAndSn = (macAddress: string, sn: string, brand?: string, modelNumber?: string) =>
  post<ServerReply<KnownPrinter>>(
    '/ths/is/printer/getExistPrinterByMacAndSn.ac',
    as.query,
    CLOUD
  )({
    macAddress,
    sn,
    brand: brand || undefined,
    modelNumber: modelNumber || undefined
  })
