import type { GoodsSku } from '../../src/api/goods.ts'
import type { PurchaseOrderRequest, PurchaseQuery } from '../../src/api/stock.ts'
import { needs, ok, rows, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { refuse } from '../refusal.ts'
import { purchase, undo } from '../shop/books.ts'
import { cents, findDocument, nameIn, sum, yuan } from '../shop/papers.ts'
import { worksIn } from '../shop/people.ts'
import { findGoods } from '../shop/ranges.ts'
import type { Document, Purchase, Shop, Sku, Stocktake, Transfer } from '../shop/types.ts'
import { warehouseKey } from '../shop/warehouses.ts'
import { searchGoods } from './goodsRows.ts'

/* Purchases and what goes back to suppliers. */

const PURCHASE = '/admin/inner/orders/purchase/'
const PURCHASE_REPORT = '/admin/inner/report/purchase/'

/** A warehouse's number, which stands behind that of its shop. */
const idOf = (warehouse: string) => Number(warehouse.split('-')[1])
const storehouseName = (shop: Shop, warehouse: string) => nameIn(shop.warehouses, idOf(warehouse))
const isFor = (asked: unknown, id: number) => !asked || Number(asked) === id

interface Asked {
  state?: unknown
  sn?: string
  from?: unknown
  to?: unknown
  userId?: unknown
}
type Stocked = Purchase | Stocktake | Transfer
/** Documents of a kind, as every list of them asks; those of shops where the user doesn't work stay out. */
const listed = <Kind extends Stocked['kind']>(call: Pick<Call, 'shop' | 'user'>, wanted: Kind, asked: Asked) =>
  call.shop.documents
    .filter((document): document is Stocked & { kind: Kind } => document.kind === wanted)
    .filter(
      ({ state, sn, time, userId, warehouse }) =>
        state === Number(asked.state) &&
        sn.includes(asked.sn ?? '') &&
        time >= new Date(String(asked.from)).getTime() &&
        time <= new Date(String(asked.to)).getTime() &&
        isFor(asked.userId, userId) &&
        worksIn(call.user, warehouse.split('-')[0])
    )

function namesOf(shop: Shop, { goodsSn, colorId, sizeId }: Sku) {
  const goods = findGoods(shop, goodsSn)
  const sku = goods?.skus.find((one) => Number(one.colorId) === colorId && Number(one.sizeId) === sizeId)
  return { goodsSn, goodName: goods?.name ?? '', colorName: sku?.colorName, sizeName: sku?.sizeName }
}

/** As documents get it: with an id of its own, and what it costs the shop. */
function skuSearchRow(shop: Shop, row: ReturnType<typeof searchGoods>['optionList'][number]) {
  const goods = findGoods(shop, row.goodsSn)
  return {
    ...row,
    id: `${row.goodId}-${row.colorId}-${row.sizeId}`,
    factoryPrice: goods?.factoryPrice,
    supplierName: shop.suppliers.find(({ id }) => id === Number(goods?.supplierId))?.supplierName
  }
}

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

const destroy =
  (kind: Document['kind'], sn: (query: Call['query']) => string | undefined) =>
  ({ shop, query }: Call) => {
    if (findDocument(shop, sn(query) ?? '').kind !== kind) refuse('找不到单据信息')
    undo(shop, sn(query)!)
    return ok()
  }

export const stock: Endpoints = {
  '/admin/inner/goods/v2/searchGoodsForSku.ac': answers('searchGoodsForSku', (call: Call) => {
    const { shop, query, body } = call
    const code = query.searchKey?.trim()
    const isCode = (sku: GoodsSku) => Boolean(code) && sku.skuBarCode === code
    const owner = shop.goods.find(({ skus }) => skus.some(isCode))
    // A SKU's own code finds it alone; what else is searched for, all colours and sizes of the goods.
    const found = searchGoods(
      { shop, query: { ...query, isSku: '1', ...(owner && { pageSize: '1000' }) }, body },
      (goods) => !owner || goods === owner
    )
    const optionList = found.optionList.filter((row) => !owner || row.skuBarCode === code)
    return ok({ ...found, optionList: optionList.map((row) => skuSearchRow(shop, row)) })
  }),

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
