import type { PurchaseOrderRequest, PurchaseQuery } from '../../src/api/stock.ts'
import { needs, ok, rows, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { refuse } from '../refusal.ts'
import { purchase } from '../shop/books.ts'
import { cents, findDocument, nameIn, sum, yuan } from '../shop/papers.ts'
import type { Purchase } from '../shop/types.ts'
import { warehouseKey } from '../shop/warehouses.ts'
import { destroy, idOf, isFor, listed, namesOf, storehouseName } from './stockPapers.ts'

/* Purchases, and what goes back to suppliers. */

const PURCHASE = '/admin/inner/orders/purchase/'
const PURCHASE_REPORT = '/admin/inner/report/purchase/'

const purchasesFor = (call: Call<PurchaseQuery>) => {
  const { itemType, orderStatus, ordersSn, beginTime, endTime, supplierId, handlerId, storehouseId } = call.body
  const kind = Number(itemType) === 2 ? 'purchaseReturn' : 'purchase'
  const asked = { state: orderStatus, sn: ordersSn, from: beginTime, to: endTime, userId: handlerId }
  return listed({ shop: call.shop, user: call.user }, kind, asked).filter(
    (document) => isFor(supplierId, document.supplierId) && isFor(storehouseId, idOf(document.warehouse))
  )
}
const quantityOf = ({ lines }: Purchase) => sum(lines, ({ quantity }) => quantity)
const costOf = ({ lines }: Purchase) => sum(lines, ({ trueAmount }) => trueAmount)

const purchaseDetail = ({ shop, query }: Call) => {
  const document = findDocument(shop, query.purchaseSn ?? '')
  if (document.kind !== 'purchase' && document.kind !== 'purchaseReturn') refuse('找不到单据信息')
  const { sn, warehouse, supplierId, userId, time, lines } = document
  return {
    ...ok(),
    order: {
      purchaseSn: sn,
      supplierId,
      supplierName: nameIn(
        shop.suppliers.map(({ id, supplierName: name }) => ({ id, name })),
        supplierId
      ),
      depotId: idOf(warehouse),
      depotName: storehouseName(shop, warehouse),
      storeId: Number(warehouse.split('-')[0]),
      handlerName: nameIn(shop.users, userId),
      businessTime: time
    },
    orderGoods: lines.map((line, showOrder) => ({
      ...namesOf(shop, line),
      colorId: line.colorId,
      sizeId: line.sizeId,
      quantity: line.quantity,
      price: line.price / 100,
      discount: line.discount,
      truePrice: line.truePrice / 100,
      amount: line.amount / 100,
      trueAmount: line.trueAmount / 100,
      packetNumber: 1,
      remark: '',
      showOrder
    }))
  }
}

interface WrittenLine {
  goodsSn: string
  color: number | string
  size: number | string
  quantity: number
  price: string
  truePrice: string
  discount: number | string
  amount: string
  trueAmount: string
}
const write =
  (kind: Purchase['kind']) =>
  ({ shop, user, body }: Call<PurchaseOrderRequest>) => {
    const { supplierId, depotId, storeId, accountId, alreadyPaid } = JSON.parse(body.order) as Record<string, unknown>
    if (!shop.suppliers.some(({ id }) => id === Number(supplierId))) refuse('请选择供应商')
    if (!shop.accounts.some(({ id }) => id === Number(accountId))) refuse('请选择结算账户')
    const lines = (JSON.parse(body.goods) as WrittenLine[]).map((line) => ({
      goodsSn: line.goodsSn,
      colorId: Number(line.color),
      sizeId: Number(line.size),
      quantity: Number(line.quantity),
      price: cents(line.price),
      truePrice: cents(line.truePrice),
      discount: Number(line.discount),
      amount: cents(line.amount),
      trueAmount: cents(line.trueAmount)
    }))
    purchase(shop, {
      kind,
      warehouse: warehouseKey(shop, depotId, storeId),
      supplierId: Number(supplierId),
      userId: user.id,
      lines,
      payments: Number(alreadyPaid) ? [{ accountId: Number(accountId), amount: cents(alreadyPaid) }] : []
    })
    return ok([])
  }

export const purchases: Endpoints = {
  [`${PURCHASE_REPORT}purchaseGroupByOrderListJSON.ac`]: needs(
    'purchaseOrderView',
    answers('getPurchaseGroupByOrderList', (call: Call<PurchaseQuery>) =>
      rows(
        purchasesFor(call).map((document) => ({
          ordersSn: document.sn,
          businessTime: document.time,
          supplierName: call.shop.suppliers.find(({ id }) => id === document.supplierId)?.supplierName,
          storehouseName: storehouseName(call.shop, document.warehouse),
          quantity: quantityOf(document),
          trueTotalAmount: costOf(document) / 100,
          handlerName: nameIn(call.shop.users, document.userId)
        })),
        { query: call.query, body: {} }
      )
    )
  ),
  [`${PURCHASE_REPORT}purchaseDetailListSum.ac`]: needs(
    'purchaseOrderView',
    answers('getPurchaseDetailListSum', (call: Call<PurchaseQuery>) => {
      const found = purchasesFor(call)
      return {
        ...ok(),
        sumOrdersCount: found.length,
        sumQuantity: sum(found, quantityOf),
        sumTrueAmount: yuan(sum(found, costOf))
      }
    })
  ),
  [`${PURCHASE}purchaseGet.ac`]: answers('getPurchase', purchaseDetail),
  [`${PURCHASE}rejectPurchaseGet.ac`]: answers('getRejectPurchase', purchaseDetail),
  [`${PURCHASE}approvalConfirmPurchase.ac`]: needs(
    'approvalConfirmPurchase',
    answers('confirmPurchase', write('purchase'))
  ),
  [`${PURCHASE}approvalConfirmRejectPurchase.ac`]: needs(
    'approvalConfirmRejectPurchase',
    answers('confirmRejectPurchase', write('purchaseReturn'))
  ),
  [`${PURCHASE}purchaseOrderDestroy.ac`]: answers(
    'destroyPurchaseOrder',
    destroy('purchase', ({ purchaseSn }) => purchaseSn)
  ),
  [`${PURCHASE}rejectPurchaseOrderDestroy.ac`]: answers(
    'destroyRejectPurchaseOrder',
    destroy('purchaseReturn', ({ purchaseSn }) => purchaseSn)
  )
}
