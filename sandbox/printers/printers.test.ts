import axios from 'axios'
import { expect, test } from 'vitest'
import { openShop } from '../shop/history.ts'
import type { Sale } from '../shop/types.ts'
import { readLabels } from './labelPaper.ts'
import { renderLabels } from './labels.ts'
import { startPrintService } from './service.ts'
import { saveReceiptTemplate } from './templates.ts'
import { renderTicket } from './ticket.ts'
import { readTicket } from './ticketPaper.ts'

const shop = openShop()
const sale = shop.documents.filter((document): document is Sale => document.kind === 'sale').at(-2)!

test('a receipt says what was bought, as its template wants it', () => {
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
