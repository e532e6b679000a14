import axios from 'axios'
import { expect, test } from 'vitest'
import { openShop } from '../shop/history.ts'
import type { Sale } from '../shop/types.ts'
import { readLabels } from './labelPaper.ts'
import { renderLabels } from './labels.ts'
import { startPrintService } from './service.ts'
import { labelTemplates, saveLabelTemplate, saveReceiptTemplate } from './templates.ts'
import { renderTicket } from './ticket.ts'
import { readTicket } from './ticketPaper.ts'

const shop = openShop()
const sale = shop.documents.filter((document): document is Sale => document.kind === 'sale').at(-2)!

test('a ticket says what was bought, as its template wants it', () => {
  const ask = { orderType: 1, orderSn: sale.sn, preview: false, printers: [], orderQrcode: {} }
  const print = () => {
    const { cmdContent, printCopy } = renderTicket(shop, ask)
    return { text: readTicket(Buffer.from(cmdContent, 'base64')).text, printCopy }
  }
  const [line] = sale.lines
  const name = shop.goods.find(({ goodsSn }) => goodsSn === line!.goodsSn)!.name
  expect(print().text).toContain(`${name} ${line!.goodsSn}`)
  expect(print().text).toMatch(new RegExp(`应收 +${(sale.due / 100).toFixed(2)}`))

  saveReceiptTemplate(shop, {
    id: '',
    optimisticLockVersion: '',
    orderType: 1,
    templateType: '58mm',
    templateName: '春熙店',
    selectColumnNames: 'goodsName,totalAmount',
    footerText: '谢谢惠顾',
    printTimes: 2
  })
  const { text, printCopy } = print()
  expect(text).toMatch(/^春熙店\n/)
  expect(text).toMatch(/谢谢惠顾$/)
  expect(text).not.toContain(line!.goodsSn)
  expect(Math.max(...text.split('\n').map((row) => row.length))).toBe(32)
  expect(printCopy).toBe(2)
  // Sales without a member are of another kind, which has no template of its own.
  ask.orderType = 5
  expect(print()).toEqual({ text, printCopy })
})

test('a ticket names what was given and taken off', () => {
  const company = openShop()
  const gift = { ...sale.lines[0]!, gift: true, truePrice: 0, trueAmount: 0 }
  company.documents.push({ ...sale, sn: 'PF1', due: sale.due - 5000, lines: [...sale.lines, gift] })
  const ask = { orderType: 1, orderSn: 'PF1', preview: false, printers: [], orderQrcode: {} }
  const { text } = readTicket(Buffer.from(renderTicket(company, ask).cmdContent, 'base64'))
  expect(text).toContain('(赠品)')
  expect(text).toMatch(/优惠 +-50.00/)
})

test('labels of one colour and size carry its own bar code, as often as wanted', () => {
  const { goodsSn, name, skus } = shop.goods[0]!
  const { colorId, sizeId, colorName, sizeName, skuBarCode } = skus[3]!
  const goodsInfos = [{ goodsSn, colorId, sizeId, times: 3 }]
  const commands = renderLabels(shop, shop.users[0]!, {
    orderType: 202,
    goodsInfos,
    goodsType: 2,
    printers: [],
    preview: false
  })
  const { text } = readLabels(commands)
  for (const part of [name, `${colorName} / ${sizeName}`, skuBarCode, '× 3']) expect(text).toContain(part)
})

test('labels of the company’s own begin where they were drawn, turned or not, and bars are as wide as chosen', () => {
  const box = { id: 1, x: 10, y: 20, width: 20, height: 4, content: '国' }
  const text = { ...box, labelName: 'text', font: 'SIMPLIFIED_CHINESE', xMultiplication: 'MUL_2', paperAlign: 'LEFT' }
  const code = { ...box, labelName: 'barcode', codeType: 'CODE128', readabel: 'DISABLE', content: 'T1001-22' }
  const content = [text, { ...text, rotation: 'ROTATION_90' }, { ...code, width: 46 }, { ...code, width: 30 }]
  const jsonContent = JSON.stringify({ document: { width: 40, height: 30 }, content })
  saveLabelTemplate(shop, { name: '吊牌', orderType: 203, jsonContent })
  const { templateType } = labelTemplates(shop).at(-1)!
  saveReceiptTemplate(shop, {
    id: '',
    optimisticLockVersion: '',
    orderType: 203,
    templateType: templateType!,
    templateName: ''
  })
  const [owner] = shop.users
  owner!.settings.barcodePrintType = { configKey: 'barcodePrintType', configValue: '2' }
  const goodsInfos = [{ goodsSn: shop.goods[0]!.goodsSn, times: 1 }]
  const commands = renderLabels(shop, owner!, {
    orderType: 203,
    goodsInfos,
    goodsType: 1,
    printers: [],
    preview: false
  })
  // 8 dots to the millimetre; letters of 48 dots stand 12 below the upper edge of their line.
  expect(commands.split('\r\n').slice(4, -1)).toEqual([
    'BLOCK 80,172,160,32,"TSS24.BF2",0,2,2,24,1,"国"',
    'BLOCK 164,96,160,32,"TSS24.BF2",90,2,2,24,1,"国"',
    'BARCODE 80,160,"128",32,0,0,3,3,"T1001-22"',
    'BARCODE 80,160,"128",32,0,0,1,1,"T1001-22"'
  ])
})

test('two print services on one PC share its ports, and each prints its own jobs', async () => {
  const first = await startPrintService([0], ({ content }) => content === 'first')
  const taken = first.port()!
  const second = await startPrintService([taken, 0], ({ content }) => content === 'second')
  expect(second.port()).not.toBe(taken)
  const print = (content: string) =>
    axios.post(`http://127.0.0.1:${taken}/print`, { printerName: 'LH-T80S 票据打印机', content }, { adapter: 'http' })
  await expect(print('second')).rejects.toThrow('404')
  await expect(print('first')).resolves.toMatchObject({ status: 200 })
  await Promise.all([first.stop(), second.stop()])
})
