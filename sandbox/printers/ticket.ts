import { CharacterSet, PrinterTypes, ThermalPrinter } from 'node-thermal-printer'
import type { OrderPrintRequest, ReceiptColumn } from '../../src/api/printing.ts'
import { findDocument, nameIn, sum, yuan } from '../shop/papers.ts'
import type { Cents, Document, Shop } from '../shop/types.ts'
import { columnsOf } from './drawing.ts'
import { ticketTemplate } from './templates.ts'
import { arranged } from './ticketGoods.ts'

/** Columns of text. */
const WIDTHS: Record<string, number> = { '58mm': 32, '110mm': 64, 'ep-basic': 80 }
/** Lines of a sheet of dot-matrix paper, by how it is divided. */
const SHEETS: Record<string, number> = { halving: 35, trisection: 23, all: 70 }
const BORDERS: Record<string, string> = { normal: '-', bold: '=' }

/** What a ticket can say: above the goods, of each of them, and below. Those marked are left out unless chosen. */
const HEAD = {
  orderSn: '单号',
  orderTime: '时间',
  createUserName: '制单人',
  salerName: '导购',
  clientName: '会员',
  supplierName: '供应商',
  storehouseName: '仓库',
  remark: '备注'
}
const WORDS = {
  sequenceNumber: '*序号',
  goodsName: '品名',
  goodsSn: '货号',
  color: '颜色',
  size: '尺码',
  goodsBarCode: '*商品条码',
  skuBarCode: '*SKU条码'
}
const FIGURES = { number: '数量', unit: '*单位', orig: '*原价', discount: '*折扣', price: '单价' }
const FOOT = {
  totalNumber: '合计数量',
  totalOriginAmount: '*原价合计',
  reducedAmount: '优惠',
  wipeZeroAmount: '抹零',
  totalAmount: '应收',
  rechargeAmount: '充值金额',
  giftAmount: '赠送金额',
  payments: '付款明细',
  clientBalance: '会员余额',
  clientScore: '*会员积分'
}
const COLUMNS = { ...HEAD, ...WORDS, ...FIGURES, ...FOOT }
export const ticketColumns: ReceiptColumn[] = Object.entries(COLUMNS).map(([name, label]) => ({
  name,
  cnName: label.replace('*', '')
}))

type Facts = Partial<Record<keyof typeof COLUMNS, string | number | false>>

/** Title and columns of a document. */
function factsOf(shop: Shop, document: Document): [title: string, facts: Facts] {
  const common: Facts = {
    orderSn: document.sn,
    orderTime: new Date(document.time).toLocaleString('zh-CN', { hour12: false }),
    createUserName: nameIn(shop.users, document.userId),
    storehouseName: 'warehouse' in document && nameIn(shop.warehouses, Number(document.warehouse.split('-')[1])),
    remark: document.remark
  }
  const member = 'memberId' in document && shop.members.find(({ id }) => id === document.memberId)
  const client: Facts = member
    ? { clientName: member.clientName, clientBalance: yuan(member.principal + member.gift), clientScore: member.points }
    : {}
  switch (document.kind) {
    case 'sale':
    case 'return': {
      const { salespeople, wipeZero, lines, due } = document
      // What the prices of the goods don't show yet.
      const reduced = sum(lines, ({ back, trueAmount }) => (back ? -trueAmount : trueAmount)) - wipeZero - due
      return [
        document.kind === 'sale' ? '销售单' : '销售退货单',
        {
          ...common,
          ...client,
          salerName: salespeople.map(({ id }) => nameIn(shop.users, id)).join('、'),
          reducedAmount: reduced > 0 && `-${yuan(reduced)}`,
          wipeZeroAmount: wipeZero > 0 && `-${yuan(wipeZero)}`,
          totalAmount: yuan(due)
        }
      ]
    }
    case 'recharge':
      return [
        '充值单',
        { ...common, ...client, rechargeAmount: yuan(document.amount), giftAmount: yuan(document.gift) }
      ]
    case 'purchase':
    case 'purchaseReturn': {
      const supplierName = shop.suppliers.find(({ id }) => id === document.supplierId)?.supplierName
      const totalAmount = yuan(sum(document.lines, ({ trueAmount }) => trueAmount))
      return [document.kind === 'purchase' ? '采购单' : '采购退货单', { ...common, supplierName, totalAmount }]
    }
    default:
      return [document.kind === 'transfer' ? '库存调拨单' : '盘点单', common]
  }
}

/** The goods of a document: what they are, and what they cost. */
function linesOf(shop: Shop, document: Document): (Facts & { pieces: number; origin: Cents; amount?: Cents })[] {
  if (document.kind === 'recharge') return []
  return document.lines.map((line, index) => {
    const goods = shop.goods.find(({ goodsSn }) => goodsSn === line.goodsSn)
    const sku = goods?.skus.find(({ colorId, sizeId }) => colorId === line.colorId && sizeId === line.sizeId)
    const isBack = 'back' in line && line.back
    const pieces = ('quantity' in line ? line.quantity : line.counted) * (isBack ? -1 : 1)
    const priced = 'price' in line && {
      orig: yuan(line.price),
      discount: line.discount < 100 && `${line.discount / 10}折`,
      price: `×${yuan(line.truePrice)}`
    }
    return {
      sequenceNumber: index + 1,
      goodsName: `${'gift' in line && line.gift ? '(赠品)' : ''}${goods?.name ?? '无码商品'}`,
      goodsSn: goods?.goodsSn,
      color: sku?.colorName,
      size: sku?.sizeName,
      goodsBarCode: goods?.barCode,
      skuBarCode: sku?.skuBarCode,
      number: pieces,
      unit: goods?.unit,
      ...priced,
      pieces,
      origin: 'price' in line ? line.amount : 0,
      amount: 'price' in line ? line.trueAmount * Math.sign(pieces) : undefined
    }
  })
}

/** A ticket in the language of ticket printers. */
export function renderTicket(shop: Shop, { orderSn, orderType, orderQrcode }: OrderPrintRequest) {
  const document = findDocument(shop, orderSn)
  const template = ticketTemplate(shop, orderType)
  const standard = Object.entries(COLUMNS).flatMap(([name, label]) => (label.startsWith('*') ? [] : name))
  const chosen = template?.selectColumnNames?.split(',') ?? standard
  const [paper = '', division = ''] = template?.templateType.split(' ') ?? []
  const width = WIDTHS[paper] ?? 48
  const [title, facts] = factsOf(shop, document)
  const lines = linesOf(shop, document)

  const printer = new ThermalPrinter({
    type: PrinterTypes.EPSON,
    interface: '',
    width,
    characterSet: CharacterSet.CHINA
  })
  const apart = (left: string, right: string) =>
    printer.println(left + ' '.repeat(Math.max(1, width - columnsOf(left + right))) + right)
  const said = (columns: object, from: Facts) =>
    Object.keys(columns).filter((name) => chosen.includes(name) && from[name as keyof Facts]) as (keyof Facts)[]

  const sheet = SHEETS[division]
  if (sheet) printer.add(Buffer.from([0x1b, 0x43, sheet]))
  printer.alignCenter()
  printer.setTextQuadArea()
  printer.println(template?.templateName || shop.company.comName!)
  printer.setTextNormal()
  if (template?.headerText) printer.println(template.headerText)
  printer.println(title)
  printer.alignLeft()
  for (const name of said(HEAD, facts)) printer.println(`${COLUMNS[name]}：${facts[name]}`)

  // Tickets that list whole articles, and those on narrow rolls, have no border.
  const printType = template ? template.printType || 'goodsGroupPrint' : 'goodsDetailPrint'
  const border = width > 48 && printType !== 'goodsGroupPrint' && BORDERS[template?.border ?? '']
  const { head, entries } = arranged(lines, printType)
  printer.drawLine(border || '-')
  if (head) printer.println(head)
  for (const [place, { line, below }] of entries.entries()) {
    if (border && (place || head)) printer.drawLine(border)
    printer.println(
      said(WORDS, line)
        .map((name) => line[name])
        .join(' ')
    )
    apart(
      `  ${said(FIGURES, line)
        .map((name) => line[name])
        .join(' ')}`,
      line.amount === undefined ? '' : yuan(line.amount)
    )
    for (const row of below) printer.println(row)
  }
  if (lines.length) printer.drawLine(border || '-')

  const total: Facts = {
    ...facts,
    totalNumber: sum(lines, ({ pieces }) => pieces),
    totalOriginAmount: yuan(sum(lines, ({ origin }) => origin))
  }
  for (const name of said(FOOT, total)) apart(COLUMNS[name].replace('*', ''), String(total[name]))
  if (chosen.includes('payments') && 'payments' in document)
    for (const { accountId, amount } of document.payments) apart(nameIn(shop.accounts, accountId) ?? '', yuan(amount))

  printer.alignCenter()
  for (const { qrcodeText, description } of orderQrcode.codeList ?? []) {
    printer.newLine()
    printer.printQR(qrcodeText, { cellSize: 6, correction: 'M', model: 2 })
    printer.println(description)
  }
  if (orderQrcode.slogan) printer.println(orderQrcode.slogan)
  if (template?.footerText) printer.println(template.footerText)
  if (sheet) printer.add(Buffer.from([0x0c]))
  else printer.cut({ verticalTabAmount: 1 })
  return { cmdContent: printer.getBuffer().toString('base64'), printCopy: template?.printTimes ?? 1 }
}
