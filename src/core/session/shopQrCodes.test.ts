import { expect, test } from 'vitest'
import type { UserQrcodeShop } from '@/api/company'
import { Storage } from '@/core/base/kept/storage'
import { saveShopQrCodes, type ShopQrcodeRecord } from './shopQrCodes'

const own = (qrcodeText: string, more = {}) => ({ type: 1, qrcodeText, ...more })
const shop = (qrcodeText: string, more = {}) => ({ type: 'shop', qrcodeText, ...more })

test.each<[string, UserQrcodeShop[], object]>([
  [
    'own codes come first, the last entry gives the settings',
    [own('a', { description: 'A', slogan: 'old' }), shop('s'), own('b', { slogan: 'new', iosDelayMillisecond: -5 })],
    { text: ['a', 'b'], qrCodedescrip: ['A', ''], slogan: 'new', iosDelayMillisecond: 0 }
  ],
  ["without any of their own, the shop's", [own(''), shop('s')], { text: ['s'], qrCodedescrip: [''] }],
  ['entries without a code', [own('')], { text: [''], qrCodedescrip: [''], enable: 2 }],
  ['none', [], { text: ['/tms/static/view#/offlineOrderDetail'], qrCodedescrip: ['扫码入库码', '店铺二维码'] }]
])('%s', (_, object, record) => {
  saveShopQrCodes({ statusCode: 1, object })
  expect(Storage.localStorage.get('orderQRcode')).toMatchObject([record])
})

test('a refused reply leaves the codes and the slogan that are held; without any there is the default', () => {
  const texts = () => Storage.localStorage.get<ShopQrcodeRecord[]>('orderQRcode')![0]!.text
  saveShopQrCodes({ statusCode: 0 })
  expect(texts()).toEqual(['/tms/static/view#/offlineOrderDetail'])
  saveShopQrCodes({ statusCode: 1, object: [shop('s')] })
  saveShopQrCodes({ statusCode: 0 })
  saveShopQrCodes('' as never)
  expect(texts()).toEqual(['s'])
})

test('the entries of the chosen kind are kept as the print service expects them: JSON text within JSON text', () => {
  saveShopQrCodes({ statusCode: 1, object: [shop('s'), own('a')] })
  expect(JSON.parse(JSON.parse(localStorage.mulQrcodeData as string) as string)).toEqual([own('a')])
})
