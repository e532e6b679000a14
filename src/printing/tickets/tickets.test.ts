import { expect, test } from 'vitest'
import type { ReceiptTemplate } from '@/api/printing'
import {
  albumLink,
  onUpdateOrderEnable,
  onUpdateshopPostEnable,
  orderLink,
  qrcodeEntries,
  type QrSettings
} from './ticketCodes'
import { fittingColumns, ticketFormOf, ticketTemplateOf } from './ticketTemplate'

const ROOT = 'https://shop.example'
const [order, album] = [orderLink(ROOT), albumLink(ROOT, 7)]
type Codes = QrSettings['codes']
const code = (qrcodeText: string, qrCodedescrip = '') => ({ qrcodeText, qrCodedescrip })
const switchOrder = (enable: number) => (codes: Codes) => onUpdateOrderEnable(enable, order, codes)
const switchAlbum = (enable: number) => (codes: Codes) => onUpdateshopPostEnable(enable, album, codes)

const both = [code(order, '查看销售单'), code(album, '扫码看商品')]
const own = code('https://a.example', '加我')
test.each<[string, Codes, ((codes: Codes) => Codes)[], Codes]>([
  ['the first code needs no caption', undefined, [switchOrder(1)], [code(order)]],
  ['ticket, then album', undefined, [switchOrder(1), switchAlbum(1)], both],
  ['album, then ticket', undefined, [switchAlbum(1), switchOrder(1)], both],
  ['a ticket code that is left alone loses its caption', both, [switchAlbum(2)], [code(order)]],
  ['an album code keeps it', both, [switchOrder(2)], [both[1]!]],
  ['the place of a missing code', [code('')], [switchOrder(1)], [both[0]!, code('')]],
  ['other codes keep caption and place', [own], [switchOrder(1), switchAlbum(1)], [...both, own]],
  ['no other code goes in place of one that isn’t there', [own], [switchOrder(2), switchAlbum(2)], [own]]
])('%s', (_, codes, switches, result) => {
  expect(switches.reduce((now, change) => change(now), codes)).toEqual(result)
})

test('codes are saved once each, in the places of the stored ones; what is everybody’s stays theirs', () => {
  const switches = { enable: 1, orderEnable: 1, shopPostEnable: 2, slogan: '谢谢', isColumn: 1 }
  const codes = [code('/tms/static/view#/offlineOrderDetail', '小票'), own, code(order)]
  const stored = (id: number, type: number | string) => ({ id, type, qrcodeText: `old${id}`, imgUrl: 'a.png' })
  const sent = { ...switches, type: 1, imgUrl: 'a.png' }
  const entries = (types: (number | string)[]) =>
    qrcodeEntries(
      { ...switches, codes },
      types.map((type, place) => stored(place + 1, type)),
      ROOT
    )
  const first = { qrcodeText: order, qrCodedescrip: '小票' }
  expect(entries(['shop', 1, 1])).toEqual([
    { ...sent, id: null, ...first },
    { ...sent, id: 2, ...own },
    { ...sent, id: 3, qrcodeText: null, qrCodedescrip: null }
  ])
  expect(entries(['shop', 'shop', 'shop'])).toEqual([
    { ...sent, id: null, ...first },
    { ...sent, id: null, ...own }
  ])
  expect(entries([])).toEqual([
    { ...switches, type: 1, ...first },
    { ...switches, type: 1, ...own }
  ])
})

const columns = ['goodsName', 'orig', 'goodsBarCode', 'skuBarCode'].map((name) => ({ name, cnName: name }))
const stored: ReceiptTemplate = {
  id: 5,
  orderType: 1,
  templateType: 'ep-basic trisection',
  templateName: '春熙店',
  selectColumnNames: 'goodsBarCode,unlisted,goodsName',
  headerText: '',
  footerText: '谢谢',
  optimisticLockVersion: 3,
  printTimes: 2,
  border: 'bold',
  printType: 'sizeHorizonPrint'
}

test('a stored template goes back as it came, with the columns in their order', () => {
  const again = (more: Partial<ReceiptTemplate>) =>
    ticketTemplateOf(ticketFormOf(columns, { ...stored, ...more }), columns)
  expect(again({})).toEqual({ ...stored, selectColumnNames: 'goodsName,goodsBarCode,unlisted' })
  expect(again({ templateType: 'ep-basic' }).templateType).toBe('ep-basic halving')
  const empty = { printType: undefined, printTimes: null, border: '', selectColumnNames: null }
  expect(again(empty)).toMatchObject({
    printType: 'goodsGroupPrint',
    printTimes: 1,
    border: 'none',
    selectColumnNames: ''
  })
})

test('without a stored template, the usual columns print; rolls don’t offer every code', () => {
  const form = ticketFormOf(columns)
  expect(ticketTemplateOf(form, columns)).toMatchObject({
    id: '',
    optimisticLockVersion: '',
    templateType: '110mm',
    selectColumnNames: 'goodsName',
    footerText: '沐柜星iOS版'
  })
  const shown = (more: object) => fittingColumns(columns, { ...form, ...more }).map(({ name }) => name)
  expect(shown({})).toEqual(['goodsName', 'orig', 'skuBarCode'])
  expect(shown({ printType: 'goodsGroupPrint' })).toEqual(['goodsName', 'orig'])
  expect(shown({ printSize: 'ep-basic' })).toHaveLength(4)
})
