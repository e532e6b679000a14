import type { Member } from '@/api/members'
import type { Id } from '@/api/replies'
import type { ClientPointRule } from '@/api/register'
import { unfinished } from '@/core/base/kept/unfinished'
import { withoutSold } from '@/core/trade/cart'
import type { CartLine } from '@/core/trade/types'
import type { DouYinCouponRecord } from '@/core/trade/vouchers'
import type { TagDump } from '@/devices/rfid/tags'
import { newRecordId } from '@/core/base/recordId'
import type { PricesDue } from './cartPrices'
import { type DocumentIds, NOTHING_OF_MEMBER, type OrderDetail } from './header'
import type { SentPayment } from './payment/sentPayment'

/** A sale that isn't sold yet, as this device keeps it. */
export interface UnsoldSale {
  cartList: CartLine[]
  orderDetail: OrderDetail
  /** Where the till sells from, if the sale has a warehouse of its own. */
  depotOfTill?: OrderDetail['depot']
  clientDetail: Partial<Member>
  clientText: string
  clientPointRule: ClientPointRule | null
  /** Leave the device with the sale. */
  douYinCouponMap?: [string, DouYinCouponRecord][]
  rfidUnicodes?: TagDump
  /** Some goods stand there at prices that have yet to be asked for. */
  pricesDue?: PricesDue
  saleId?: string
  /** In whose hands it is, as long as that window is open. */
  window?: string
}

/** A copy that can't be a cart is none: it would stop the register at each start. */
const isCart = ({ cartList }: UnsoldSale) =>
  Array.isArray(cartList) && cartList.length > 0 && cartList.every((line) => line?.skuList?.length)

const sales = unfinished<'saleId', UnsoldSale>({ key: 'backupSaleOrder', idField: 'saleId', isWhole: isCart })

/** Copies of older versions may hold quantities as texts, which would be strung together. */
const withNumbers = <Sale extends UnsoldSale>(sale: Sale): Sale => ({
  ...sale,
  cartList: sale.cartList.map((line) => ({
    ...line,
    skuList: line.skuList.map((sku) => ({ ...sku, quantity: Number(sku.quantity) }))
  }))
})

export const unsoldSales = {
  ...sales,
  of: (userId: Id) => sales.of(userId).map(withNumbers),
  /** Its document, as it stands on the backend. */
  found({ userId, recordId }: SentPayment, { id, ordersSn, optimisticLockVersion }: DocumentIds) {
    const sale = sales.of(userId).find(({ saleId }) => saleId === recordId)
    if (!sale) return
    const orderDetail = { ...sale.orderDetail, id, ordersSn, optimisticLockVersion }
    sales.keep(userId, { ...sale, orderDetail })
  },
  /** Goods that are paid for leave the sale, whoever rang them up; what was added since is another one. */
  takeOutSold({ userId, recordId, cartList: sold, soldTags = [] }: SentPayment) {
    const before = this.of(userId).find(({ saleId }) => saleId === recordId)
    if (!before) return
    sales.remove(userId, recordId)
    const cartList = withoutSold(before.cartList, sold)
    if (!cartList.length) return
    const { id: _id, ordersSn: _sn, optimisticLockVersion: _version, ...orderDetail } = before.orderDetail
    const { rfidUnicodes: tags, douYinCouponMap: _used, ...kept } = before
    const gone = new Set(soldTags.map(({ unicode }) => unicode))
    const saleId = newRecordId()
    sales.keep(userId, {
      ...kept,
      cartList,
      orderDetail: { ...orderDetail, ...NOTHING_OF_MEMBER, wipeZero: '' },
      rfidUnicodes: tags && {
        ...tags,
        makesUp: false,
        unicodeMap: tags.unicodeMap.filter(([unicode]) => !gone.has(unicode))
      },
      saleId
    })
  }
}
