import { getGoodsListStoredCount } from '@/api/goods'
import { confirmRejectPurchase, type PurchaseDetail, type PurchasedGoods } from '@/api/stock'
import { isSameId } from '@/core/base/ids'
import { confirmed, showAlert, whileBusy } from '@/core/base/messages'
import { isGiven, sum } from '@/core/base/money'
import { BALANCES } from '@/core/trade/paymentKinds'
import { shortOf } from '@/core/trade/shortage'
import { stockName } from '@/core/trade/stock'
import { appStore } from '@/core/store'
import { companySetting, stockBasis } from '@/core/store/companySettings'
import { sortAccountList } from '@/widgets/lists/useSortedAccountList'
import { knownStock } from '@/widgets/sku/knownStock'
import { bookOnce } from './bookOnce'
import { paidAtOnce } from './paidAtOnce'

type Order = PurchaseDetail['order']
type Line = PurchasedGoods

/** Lines that the warehouse no longer has all of; nothing when nobody knows, which is told. */
async function findShort({ depotId = '' }: Order, lines: Line[]) {
  const goodsList = lines.map(({ goodName, goodsSn, colorId, colorName, sizeId, sizeName, quantity }) => ({
    storehouseId: depotId,
    goodsName: goodName,
    goodsSn,
    colorId,
    colorName,
    sizeId,
    sizeName,
    quantity
  }))
  const rows = await whileBusy('正在提交...', () =>
    knownStock(getGoodsListStoredCount({ goodsList: JSON.stringify(goodsList) }), '库存校验失败，请重试', showAlert)
  )
  return rows && shortOf(lines, rows, depotId, stockBasis())
}

async function mayGoBack(order: Order, lines: Line[]) {
  const missing = await findShort(order, lines)
  if (!missing) return false
  const [short] = missing
  if (!short) return true
  const { goodName, goodsSn, colorName, sizeName } = short
  const what = `进行此次采购退货后，${goodName}/${goodsSn}(${colorName}，${sizeName})等商品的${stockName(stockBasis())}将为负，`
  if (companySetting('saleNegativeStore'))
    return confirmed({ title: '产生负库存提醒', message: `${what}是否确认操作？` })
  showAlert(`${what}不可采购退货`, undefined, '不允许负库存操作')
  return false
}

function returnForm(order: Order, lines: Line[]) {
  const { depotId = '', supplierId } = order
  const depot = appStore.state.storehouse.allStorehouseList.find(
    ({ id, val }) => isSameId(id, depotId) || isSameId(val, depotId)
  )
  const storeId = isGiven(order.storeId) ? order.storeId : (depot?.storeId ?? '')
  const [account] = sortAccountList({ storeId, filterOptions: BALANCES })
  const total = sum(lines.map(({ trueAmount }) => trueAmount)).toString()
  return {
    order: JSON.stringify({
      alreadyPaid: paidAtOnce(total),
      discount: 100,
      totalAmount: sum(lines.map(({ amount }) => amount)).toString(),
      handlerName: appStore.state.user.userLoginInfo?.userVO?.realName ?? '',
      state: 1,
      itemType: 2,
      businessTime: Date.now(),
      accountId: account?.id ?? '',
      supplierId,
      depotId,
      storeId,
      ordersSn: '',
      trueTotalAmount: total
    }),
    goods: JSON.stringify(
      lines.map((line) => ({
        amount: line.amount,
        color: line.colorId,
        discount: line.discount,
        goodsSn: line.goodsSn,
        packetNumber: line.packetNumber,
        price: line.price,
        quantity: line.quantity,
        remark: line.remark,
        showOrder: line.showOrder,
        size: line.sizeId,
        trueAmount: line.trueAmount,
        truePrice: line.truePrice
      }))
    )
  }
}

/** The whole purchase goes back to its supplier. Gives the backend's answer; nothing when it wasn't asked. */
export async function returnPurchase(order: Order, lines: Line[]) {
  if (!(await mayGoBack(order, lines))) return undefined
  return bookOnce(
    { booking: 'purchaseReturn', about: [order.purchaseSn] },
    () => confirmRejectPurchase(returnForm(order, lines)),
    () => appStore.commit('dirty/ADD_REFRESH_ROUTE', 'purchaseReturnList')
  )
}
