/* Codes and option lists that the backend, the printers and more than one screen share. */

const OrderType = {
  saleOrder: 1,
  saleReturnOrder: 2,
  purchaseOrder: 3,
  purchaseReturnOrder: 4,
  retailOrder: 5,
  transferOrder: 6,
  clientDebtBilling: 7,
  storeInOrder: 8,
  storeOutOrder: 9,
  rechargeOrder: 20,
  receiptOrder: 21,
  fastReceiptOrder: 22,
  logisticsOrder: 31,
  ehsopLogisticsOrder: 32,
  eorder: 33,
  packeLabelOrder: 100,
  packeLabelWoutOrWinStoreOrder: 101,
  typeName: {
    1: '销售单',
    2: '销售退货单',
    3: '采购单',
    4: '采购退货单',
    5: '零售单',
    6: '库存调拨单',
    7: '会员对账单',
    8: '入库单',
    9: '出库单',
    20: '充值单',
    21: '收款单',
    22: '快速收款单',
    31: '快递单',
    32: '电商平台订单',
    33: '电子面单',
    100: '贴包单',
    101: '贴包单'
  } as Readonly<Record<number, string>>,
  /** Documents whose tickets can carry the shop's QR codes. */
  typeOfQRCode: [1, 2, 3, 4, 21, 9, 22] as readonly number[]
} as const

/** Kinds of print job. */
const PrintType = {
  printTicket: 3,
  printRecharge: 4,
  printLabel: 201,
  printLabelForSku: 202,
  printLabelForCustom: 203,
  printQRCode: 401
} as const

export const BarCodePrintPaperType = [
  { type: 'GAP', text: '普通间隙纸' },
  { type: 'BLINE', text: '黑标纸' }
] as const
export const BarCodeType = [
  { type: 'EAN13', text: 'EAN13' },
  { type: '128', text: 'CODE128' }
] as const
export const LabelType = [
  { type: 'normal', text: '40*30 mm' },
  { type: 'cloth', text: '40*50 mm' },
  { type: 'diy', text: '自定义' }
] as const
export const TextAlign = [
  { type: 'left', text: '左对齐' },
  { type: 'right', text: '右对齐' },
  { type: 'center', text: '居中对齐' }
] as const
export const BarCodePrice = [{ type: 'retailPrice', text: '零售价' }] as const
export const PrintNumType = [
  { type: 'times', text: '固定份数' },
  { type: 'printAsCurrentNum', text: '按库存量打印份数' }
] as const

/** Fields of the basic label. */
export const LabelPrintColumnList = [
  { text: '店名', val: 'comName' },
  { text: '名称', val: 'goodsName' },
  { text: '货号', val: 'goodsSn' },
  { text: '品牌', val: 'blandName' },
  { text: '颜色', val: 'color' },
  { text: '尺码', val: 'size' },
  { text: '售价', val: 'price' },
  { text: '季节', val: 'seasonName' },
  { text: '材质', val: 'materialName' },
  { text: '款式', val: 'styleName' },
  { text: '条码', val: 'barCode' }
] as const

/** Fields that the label designer offers. Stored templates name them by val. */
export const customTemplateSystemData = [
  { text: '店铺名称', val: 'comName' },
  { text: '商品名称', val: 'goodsName' },
  { text: '货号', val: 'goodsSn' },
  { text: '条码', val: 'barCode' },
  { text: '品牌', val: 'blandName' },
  { text: '颜色', val: 'color' },
  { text: '尺码', val: 'size' },
  { text: '零售价', val: 'retailPriceArea' },
  // The blank belongs to the name: templates in use have it.
  { text: '厂家建议零售价', val: ' retailPriceFactory' },
  { text: '批发价', val: 'tradePrice' },
  { text: '采购价', val: 'factoryPrice' },
  { text: '季节', val: 'seasonName' },
  { text: '材质', val: 'materialName' },
  { text: '款式', val: 'styleName' },
  { text: '波段', val: 'rangesName' },
  { text: '分类', val: 'categoryName' },
  { text: '备注', val: 'remark' },
  { text: '其他说明', val: 'otherInfo' },
  { text: '供应商', val: 'supplierName' },
  { text: '单位', val: 'unit' },
  { text: '包装数', val: 'packetNumber' },
  { text: '性别', val: 'sex' },
  { text: '上市日期', val: 'marketTime' },
  { text: '年份', val: 'year' }
] as const

export const printSettingTabs = [
  { component: 'saleList', name: '销售小票' },
  { component: 'codeLabel', name: '标签/条码' }
] as const

const noRight = (right: string) => ({ 1401: `权限不足，请勾选【${right}->查看】权限` })
/** What to say when a list is refused, by endpoint and statusCode. */
export const permissionTips = {
  saleGroupByOrderListJSONWithTimeZone: noRight('报表->销售报表'),
  saleGroupByGoodListJSONWithTimeZone: noRight('报表->销售报表'),
  clientRecordPageList: noRight('财务->客户对账及收款'),
  purchaseGroupByOrderListJSON: noRight('报表->采购报表'),
  storeOrderListJSON: noRight('报表->盘点报表'),
  transfersRecordListJSON: noRight('报表->调拨报表')
} as const

const file = (name: string) => ({ DEV_URL: `/dms/prod/${name}.json`, PROD_URL: `/dms/prod/${name}.json` })

/** JSON files on the content host that configure features from afar; remoteJsonConfig fetches them by key. */
export const REMOTE_JSON = {
  /** Server lines. */
  LINESERVICEJSON: file('1f0c7c1e4ad54b6e9b1a3f6a7d2e5c01'),
  /** Android channels on which runtime permissions are tested. */
  CHANNELJSON: file('1f0c7c1e4ad54b6e9b1a3f6a7d2e5c02'),
  /** Compatible Bluetooth scanners, printers and label printers. */
  BLEDEVICESJSON: file('1f0c7c1e4ad54b6e9b1a3f6a7d2e5c03'),
  BLEPRINTERJSON: file('1f0c7c1e4ad54b6e9b1a3f6a7d2e5c04'),
  LABELPRINTERTYPE: file('1f0c7c1e4ad54b6e9b1a3f6a7d2e5c05'),
  /** Android models with a built-in keyboard scanner. */
  DMS_PC_SCANNER_MODEL_JSON: file('1f0c7c1e4ad54b6e9b1a3f6a7d2e5c06'),
  PRINTTEMPLATEICONJSON: file('1f0c7c1e4ad54b6e9b1a3f6a7d2e5c07'),
  /** Login screen: banners, launch advertisement, industries. */
  BANNERJSON: file('1f0c7c1e4ad54b6e9b1a3f6a7d2e5c08'),
  ADPAGEJSON: file('1f0c7c1e4ad54b6e9b1a3f6a7d2e5c09'),
  INDUSTRYJSON: file('1f0c7c1e4ad54b6e9b1a3f6a7d2e5c0a')
} as const

export const Constants = {
  OrderType,
  PrintType,
  BarCodePrintPaperType,
  BarCodeType,
  LabelType,
  TextAlign,
  BarCodePrice,
  LabelPrintColumnList,
  PrintNumType,
  customTemplateSystemData,
  ...REMOTE_JSON,
  /** Who gets a sale when the company hasn't chosen: "1" the member's salesperson, "2" who is signed in, "3" as last time. */
  ORDER_DEFAULT_SALER: '2',
  permissionTips
} as const

/** promotionType of promotions and of the lines they leave in a document. */
export const PROMOTION_TYPE = {
  CLIENT_POINT_AS_DISCOUNT: 1,
  CLIENT_POINT_AS_AMOUNT: 2,
  COUPON: 100,
  SALES_PROMOTION: 400,
  FIXED_PRICE: 700,
  DOUYIN_VOUCHERS: 800,
  SPECIAL_PRICE: 900
} as const

/** `type` of one line of a combined payment: how the backend collects it. `payType` holds a settlement method. */
export const PAY_TYPE = { BARPAY: 'barpay', CASH: 'cash', POS: 'pos' } as const

/** What a settlement account stands for. */
export const SETTLEMENT_METHOD = {
  CASH: 'cash',
  KEEP_ACCOUNT: 'keepAccount',
  ONLINE_PAY: 'onlinePay',
  BALANCE: 'balance'
} as const

/** Where a document was made: in the management side or in this till. */
export const SOURCE_TERMINAL = { IS: 1, RETAIL: 2 } as const
/** As filters have it: empty for both. */
export type SourceTerminal = (typeof SOURCE_TERMINAL)[keyof typeof SOURCE_TERMINAL] | ''

/** orderStatus of documents: 草稿, 出售, 待出库, 部分出库, 撤销. Only those in SOLD count; goods wait where stock has documents of its own. */
export const ORDER_STATE = { DRAFT: 1, SOLD: 2, TO_SHIP: 4, PARTLY_SHIPPED: 5, UNDONE: 9 } as const

export const BOOLEAN_FILTER = { ALL: '', FALSE: 0, TRUE: 1 } as const

/** The goods behind items without a code. */
export const CODELESS_GOODS = {
  GOODS_SN: '9999999999999',
  GOOD_NAME: '无码商品',
  COLOR_NAME: '均色',
  SIZE_NAME: '均码'
} as const

/** Which way goods go, and whether a document sells or takes back. */
export const ITEM_TYPE = { SALE: 1, REFUND: 2 } as const

/** frontType of documents; the kinds of document are in OrderType. */
export const ORDER_TYPE = {
  DEFAULT_ORDER: 0,
  /** Owed goods were cancelled. */
  WITHDRAW_ORDER: 1,
  SALES_RETURN_ORDER: 2,
  /** A sale linked to such a cancellation: it can't be returned, exchanged or undone. */
  SALE_CONNECT_OWE: 3,
  SALE_CONNECT_RETAIL: 4
} as const

export const refundReasonEnum = [
  { text: '买错/不合适', val: 1 },
  { text: '价格贵', val: 2 },
  { text: '收货地址错', val: 3 },
  { text: '暂时不需要', val: 4 },
  { text: '其他', val: 5 }
] as const
