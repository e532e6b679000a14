import { getUserQrcodeShops, type UserQrcodeShop } from '@/api/company'
import type { ServerReply } from '@/api/replies'
import { recordsIn } from '@/core/base/backend/records'
import { isSuccess } from '@/core/base/backend/reply'
import { readStored, Storage } from '@/core/base/kept/storage'

/** The QR codes at the foot of a ticket, as the print service reads them. */
export interface ShopQrcodeRecord {
  /** Contents of the codes and a description for each; never empty. */
  text: string[]
  qrCodedescrip: string[]
  qrcodeText?: string[]
  slogan?: string
  /** 1 on, 2 off, as are the next two. */
  enable?: number
  orderEnable?: number
  shopPostEnable?: number
  imgUrl?: string | null
  isColumn?: boolean | number
  androidDelayMillisecond: number
  iosDelayMillisecond: number
}

/** For shops that have set none: the customer's own view of the document. */
const DEFAULT: ShopQrcodeRecord = {
  text: ['/tms/static/view#/offlineOrderDetail'],
  slogan: '',
  enable: 1,
  orderEnable: 1,
  shopPostEnable: 1,
  imgUrl: null,
  qrCodedescrip: ['扫码入库码', '店铺二维码'],
  isColumn: 1,
  androidDelayMillisecond: 0,
  iosDelayMillisecond: 0
}

const OFF: Partial<UserQrcodeShop> = {
  slogan: '',
  enable: 2,
  orderEnable: 2,
  shopPostEnable: 2,
  imgUrl: '',
  isColumn: true
}

/** One record of all entries of a kind; the last one gives the settings. */
function together(entries: UserQrcodeShop[]): ShopQrcodeRecord {
  const codes = entries.filter(({ qrcodeText }) => qrcodeText)
  const text = codes.length ? codes.map(({ qrcodeText }) => qrcodeText!) : ['']
  const { slogan, enable, orderEnable, shopPostEnable, imgUrl, isColumn, ...last } = entries[entries.length - 1] ?? OFF
  return {
    text,
    qrcodeText: text,
    qrCodedescrip: codes.length ? codes.map(({ description }) => description || '') : [''],
    slogan,
    enable,
    orderEnable,
    shopPostEnable,
    imgUrl,
    isColumn,
    androidDelayMillisecond: Math.max(last.androidDelayMillisecond || 0, 0),
    iosDelayMillisecond: Math.max(last.iosDelayMillisecond || 0, 0)
  }
}

function keep(record: ShopQrcodeRecord, entries: object[]) {
  Storage.localStorage.set('orderQRcode', [record])
  Storage.localStorage.set('mulQrcodeData', JSON.stringify(entries))
}

/** Keeps the codes of the first kind that has any. */
export function foldQrcodeEntries(entries: UserQrcodeShop[]) {
  const own = entries.filter(({ type }) => type === 1)
  const chosen = own.some(({ qrcodeText }) => qrcodeText) ? own : entries.filter(({ type }) => type === 'shop')
  keep(together(chosen), chosen)
}

/** A refusal leaves the codes that are held. */
export function saveShopQrCodes(reply: ServerReply<UserQrcodeShop[]>) {
  if (!isSuccess(reply) && readStored('orderQRcode')) return
  const entries = recordsIn(reply.object)
  if (entries.length) foldQrcodeEntries(entries)
  else keep(DEFAULT, [DEFAULT])
}

/** A failure leaves the codes as they are. */
export const loadShopQrCodes = () =>
  getUserQrcodeShops()
    .then(saveShopQrCodes)
    .catch(() => {})
