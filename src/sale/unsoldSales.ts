import type { Member } from '@/api/members'
import type { ClientPointRule } from '@/api/register'
import type { Id } from '@/api/replies'
import { perUser, readStored, storedRecords, writeStored } from '@/core/base/storage'
import { isSameId } from '@/core/base/ids'
import { withoutSold } from '@/core/trade/cart'
import type { CartLine } from '@/core/trade/types'
import type { DouYinCouponRecord } from '@/core/trade/vouchers'
import type { TagDump } from '@/devices/rfid/tags'
import { newRecordId } from '@/core/base/recordId'
import { NOTHING_OF_MEMBER, type OrderDetail } from './orderDetail'
import type { SentPayment } from './payment/sentPayment'

/** A sale that isn't sold yet, as this device keeps it. */
export interface UnsoldSale {
  cartList: CartLine[]
  orderDetail: OrderDetail
  clientDetail: Partial<Member>
  clientText: string
  clientPointRule: ClientPointRule | null
  /** Leave the device with the sale. */
  douYinCouponMap?: [string, DouYinCouponRecord][]
  rfidUnicodes?: TagDump
  /** Some goods stand there at prices that have yet to be asked for. */
  pricesDue?: boolean
  saleId?: string
  /** In whose hands it is, as long as that window is open. */
  window?: string
}

/** The one that every version knows. */
const main = perUser<UnsoldSale>('backupSaleOrder')

/** Of a second window; each has a key of its own. */
interface Beside {
  userId: Id
  sale: UnsoldSale
}
const besideKey = (saleId: string) => `unsoldSale:${saleId}` as const

/** A copy that can't be a cart is none: it would stop the register at each start. */
const isCart = ({ cartList }: UnsoldSale) =>
  Array.isArray(cartList) && cartList.length > 0 && cartList.every((line) => line?.skuList?.length)

export const unsoldSales = {
  /** The user's, the one that every version knows first. */
  of(userId: Id): (UnsoldSale & { saleId: string })[] {
    const first = main.get(userId)
    // Older versions gave it no id.
    if (first && !first.saleId) main.set(userId, { ...first, saleId: newRecordId() })
    const others = storedRecords<Beside>('unsoldSale:').filter((one) => isSameId(one.userId, userId))
    return [main.get(userId), ...others.map(({ sale }) => sale)].filter(
      (sale): sale is UnsoldSale & { saleId: string } => Boolean(sale?.saleId && isCart(sale))
    )
  },
  /** Throws when the storage is full; the copy before stays. */
  keep(userId: Id, saleId: string, sale: UnsoldSale) {
    const first = main.get(userId)
    const isBeside = localStorage.getItem(besideKey(saleId)) !== null
    if (isBeside || (first && isCart(first) && first.saleId !== saleId))
      writeStored(besideKey(saleId), { userId, sale })
    else main.set(userId, sale)
  },
  remove(userId: Id, saleId: string) {
    try {
      if (main.get(userId)?.saleId === saleId) main.remove(userId)
    } catch {
      // What is sold must not be offered again.
      localStorage.removeItem('backupSaleOrder')
    }
    writeStored(besideKey(saleId), undefined)
  },
  /** These goods are paid for, whoever rang them up; what was added since is another sale. */
  takeOutSold({ userId, record, cartList: sold, soldTags = [] }: SentPayment) {
    const held = main.get(userId)?.saleId === record ? main.get(userId) : readStored<Beside>(besideKey(record))?.sale
    if (!held) return
    this.remove(userId, record)
    const cartList = withoutSold(held.cartList, sold)
    if (!cartList.length) return
    const { id: _id, ordersSn: _sn, optimisticLockVersion: _version, ...orderDetail } = held.orderDetail
    const { rfidUnicodes: tags, douYinCouponMap: _used, ...kept } = held
    const gone = new Set(soldTags.map(({ unicode }) => unicode))
    const saleId = newRecordId()
    this.keep(userId, saleId, {
      ...kept,
      cartList,
      orderDetail: { ...orderDetail, ...NOTHING_OF_MEMBER, wipeZero: '' },
      rfidUnicodes: tags && { ...tags, unicodeMap: tags.unicodeMap.filter(([unicode]) => !gone.has(unicode)) },
      saleId
    })
  }
}
