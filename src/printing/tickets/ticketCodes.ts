import { range, uniqBy } from 'es-toolkit'
import type { UserQrcodeShop } from '@/api/company'
import type { Id } from '@/api/replies'
import type { ShopQrcodeRecord } from '@/core/session/shopQrCodes'

interface TicketCode {
  qrcodeText: string
  qrCodedescrip: string
}
/** The QR codes of the ticket while they are being edited. Switches are 1 or 2. */
export interface QrSettings extends Pick<UserQrcodeShop, 'slogan' | 'isColumn'> {
  enable?: number
  orderEnable?: number
  shopPostEnable?: number
  /** None where the device holds no settings. */
  codes?: TicketCode[]
}

/** The codes that a switch turns on: what they are known by, and what stands below them. */
const ORDER = { mark: 'offlineOrderDetail', caption: '查看销售单' }
const ALBUM = { mark: 'jump.ac?cid=', caption: '扫码看商品' }

/** Where they lead to, from the server's root. */
export const orderLink = (root: string) => `${root}/tms/static/view#/offlineOrderDetail`
export const albumLink = (root: string, cid: Id = '') => `${root}/bms/is/jump.ac?cid=${cid}&p=1001`

export function qrSettingsOf(records: ShopQrcodeRecord[] = []): QrSettings {
  const [first] = records
  if (!first) return {}
  const codes = records.flatMap(({ text, qrCodedescrip }) =>
    (text ?? []).map((qrcodeText, place) => ({ qrcodeText, qrCodedescrip: qrCodedescrip?.[place] ?? '' }))
  )
  const { enable, orderEnable, shopPostEnable, slogan, isColumn } = first
  return {
    enable: Number(enable),
    orderEnable: Number(orderEnable),
    shopPostEnable: Number(shopPostEnable),
    slogan,
    isColumn,
    codes
  }
}

const is =
  ({ mark }: typeof ORDER) =>
  ({ qrcodeText }: TicketCode) =>
    qrcodeText.includes(mark)

/** A code that stands alone needs no caption. */
function removeQrCode(codes: TicketCode[], kind: typeof ORDER) {
  const left = codes.filter((code) => !is(kind)(code))
  return left.length === 1 ? left.map((code) => (is(ORDER)(code) ? { ...code, qrCodedescrip: '' } : code)) : left
}

function addQrCode(codes: TicketCode[], kind: typeof ORDER, qrcodeText: string) {
  const others = codes.filter((code) => !is(kind)(code))
  const place = kind === ALBUM ? others.findIndex(is(ORDER)) + 1 : 0
  const all = [...others.slice(0, place), { qrcodeText, qrCodedescrip: '' }, ...others.slice(place)]
  if (all.length === 1) return all
  return all.map((code) => {
    if (is(ALBUM)(code)) return { ...code, qrCodedescrip: ALBUM.caption }
    return is(ORDER)(code) ? { ...code, qrCodedescrip: code.qrCodedescrip || ORDER.caption } : code
  })
}

const onUpdate =
  (kind: typeof ORDER) =>
  (enable: number, link: string, codes: TicketCode[] = []) =>
    enable === 1 ? addQrCode(codes, kind, link) : removeQrCode(codes, kind)
export const onUpdateOrderEnable = onUpdate(ORDER)
export const onUpdateshopPostEnable = onUpdate(ALBUM)

/** What the backend is to keep: the codes take the places of the stored ones, and become the user's own. */
export function qrcodeEntries({ codes = [], ...settings }: QrSettings, stored: UserQrcodeShop[], root: string) {
  const { slogan, enable, isColumn, orderEnable, shopPostEnable } = settings
  const entryOf = (before?: UserQrcodeShop, code?: TicketCode): UserQrcodeShop => ({
    ...before,
    ...(before?.id && before.type === 'shop' && { id: null }),
    qrcodeText: code?.qrcodeText || null,
    slogan,
    enable,
    qrCodedescrip: code?.qrCodedescrip || null,
    isColumn,
    type: 1,
    orderEnable,
    shopPostEnable
  })
  // Without its server, no phone can open the link.
  const whole = codes.map((code) =>
    is(ORDER)(code) && code.qrcodeText.startsWith('/') ? { ...code, qrcodeText: root + code.qrcodeText } : code
  )
  const kept = uniqBy(whole, ({ qrcodeText }) => qrcodeText)
  return (
    range(Math.max(kept.length, stored.length))
      // The shop's codes are everybody's: one that nothing takes the place of stays as it is.
      .filter((place) => kept[place]?.qrcodeText || stored[place]?.type !== 'shop')
      .map((place) => entryOf(stored[place], kept[place]))
  )
}
