/*
 * Books and reports stocktakes and transfers between warehouses, and searches the SKUs to put in
 * them. The reports translate the request's field names into those that listed understands, then
 * narrow by warehouse and reshape the documents into rows. New papers go the other way: ids from
 * the request become warehouse keys and numbers before countStock or transfer books them. Single
 * documents are looked up by number and refused if they turn out to be of another kind.
 */
import type { GoodsSku } from '../../src/api/goods.ts'
import type { StoreOrderRequest, TransferOrderRequest } from '../../src/api/stock.ts'
import { needs, ok, rows, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { refuse } from '../refusal.ts'
import { countStock, transfer } from '../shop/books.ts'
import { findDocument, nameIn, sum } from '../shop/papers.ts'
import { findGoods } from '../shop/ranges.ts'
import type { Sku } from '../shop/types.ts'
import { warehouseKey } from '../shop/warehouses.ts'
import { searchGoods } from './goodsRows.ts'
import { destroy, idOf, isFor, listed, namesOf, storehouseName } from './stockPapers.ts'

/* Stocktakes and transfers, and the search for what stands in documents. */

const STOREHOUSE = '/admin/inner/storehouse/'
const TRANSFER = `${STOREHOUSE}storeTransferOrder/`
const TRANSFER_REPORT = '/admin/inner/report/transfers/'

/**
 * Reads its filter from the body; the list, whose filter comes in the query, hands that over as
 * the body. List and totals thus find the same transfers.
 */
const transfersFor = ({ shop, user, body }: Pick<Call, 'shop' | 'user' | 'body'>) => {
  const { status, orderNo, beginTime, endTime, userId, outStorehouseId, inStorehouseId } = body
  const asked = { state: status, sn: orderNo, from: beginTime, to: endTime, userId }
  // A side that isn't asked for lets every warehouse pass; when both are given, both have to fit.
  return listed({ shop, user }, 'transfer', asked).filter(
    ({ warehouse, to }) => isFor(outStorehouseId, idOf(warehouse)) && isFor(inStorehouseId, idOf(to))
  )
}

export const stock: Endpoints = {
  '/admin/inner/goods/v2/searchGoodsForSku.ac': answers('searchGoodsForSku', (call: Call) => {
    const { shop, query, body } = call
    const code = query.searchKey?.trim()
    // Without the check for a code, an empty search would match SKUs that have no bar code,
    // undefined being equal to undefined.
    const isCode = (sku: GoodsSku) => Boolean(code) && sku.skuBarCode === code
    // The first goods with a SKU of exactly this code. If there is none, the text is searched for
    // in the usual way.
    const owner = shop.goods.find(({ skus }) => skus.some(isCode))
    // A SKU's own code finds it alone; what else is searched for, all colours and sizes of the goods.
    const found = searchGoods(
      { shop, query: { ...query, isSku: '1', ...(owner && { pageSize: '1000' }) }, body },
      (goods) => !owner || goods === owner
    )
    // The search returns the owner's other SKUs too, so they are dropped here. The page size was
    // raised to 1000 beforehand because this filter sees just one page, and the wanted SKU could
    // otherwise be on a later one.
    const optionList = found.optionList.filter((row) => !owner || row.skuBarCode === code)
    // Goods, colour and size together tell the options apart: goods 7 in colour 2 and size 5 get
    // the id '7-2-5'.
    return ok({
      ...found,
      optionList: optionList.map((row) => ({ ...row, id: `${row.goodId}-${row.colorId}-${row.sizeId}` }))
    })
  }),

  '/admin/inner/report/store/storeRecordGroupByOrderListJSON.ac': needs(
    'storeOrderView',
    answers('getStoreRecordGroupByOrderList', (call: Call<unknown>) => {
      const { shop, query } = call
      const { orderStatus, orderNo, beginTime, endTime, userId, storehouseId, allStore } = query
      const asked = { state: orderStatus, sn: orderNo, from: beginTime, to: endTime, userId }
      // allStore is 1 for a count of the whole warehouse and 2 for a partial one; left out, it
      // lets both through.
      const found = listed({ shop, user: call.user }, 'stocktake', asked).filter(
        ({ warehouse, whole }) =>
          isFor(storehouseId, idOf(warehouse)) && (!allStore || Number(allStore) === (whole ? 1 : 2))
      )
      // The profit is what was counted beyond the books: 10 expected and 8 counted give -2. Gains
      // and losses of the lines offset each other, so +3 and -2 show as 1.
      return rows(
        found.map(({ sn, time, whole, warehouse, userId: writer, lines }) => ({
          orderNo: sn,
          updateTime: time,
          allStore: whole ? 1 : 2,
          storehouseId: idOf(warehouse),
          storehouseName: storehouseName(shop, warehouse),
          beforeNumber: sum(lines, ({ before }) => before),
          number: sum(lines, ({ counted }) => counted),
          profitNumber: sum(lines, ({ before, counted }) => counted - before),
          userName: nameIn(shop.users, writer)
        })),
        { query, body: {} }
      )
    })
  ),
  [`${STOREHOUSE}storeOrderDetailListJSON.ac`]: answers('getStoreOrderDetailList', ({ shop, query }: Call) => {
    const document = findDocument(shop, query.storeOrderNo ?? '')
    // Numbers of other kinds of documents are refused as not found. The check also tells the
    // compiler that the lines have before and counted.
    if (document.kind !== 'stocktake') refuse('找不到单据信息')
    // The factory price is looked up in the goods as they are now, not in the stocktake, and stays
    // undefined when the goods aren't found.
    return rows(
      document.lines.map((line) => ({
        ...namesOf(shop, line),
        factoryPrice: findGoods(shop, line.goodsSn)?.factoryPrice,
        number: line.before,
        quantity: line.counted,
        profitNumber: line.counted - line.before
      })),
      { query, body: {} }
    )
  }),
  [`${STOREHOUSE}confirmRetailStoreOrder.ac`]: needs(
    'storeOrderConfirm',
    answers('confirmRetailStoreOrder', ({ shop, user, body }: Call<StoreOrderRequest>) => {
      const { allStore, storehouseId, storeId } = body.storeOrder
      // Colour and size have to be stored as numbers, because namesOf later compares them strictly
      // with numbers; text such as '2' would find no names.
      countStock(shop, {
        kind: 'stocktake',
        warehouse: warehouseKey(shop, storehouseId, storeId),
        whole: allStore === 1,
        userId: user.id,
        lines: body.storeOrderDtList.map(({ goodsSn, colorId, sizeId, number }) => ({
          goodsSn,
          colorId: Number(colorId),
          sizeId: Number(sizeId),
          counted: number
        }))
      })
      return ok()
    })
  ),
  [`${STOREHOUSE}destroyStoreOrder.ac`]: answers(
    'destroyStoreOrder',
    destroy('stocktake', ({ orderNo }) => orderNo)
  ),

  [`${TRANSFER_REPORT}transfersRecordListJSON.ac`]: needs(
    'storeTransferOrderView',
    answers('getTransfersRecordList', (call: Call<unknown>) => {
      const { shop, user, query } = call
      // The query goes in as the body, where transfersFor looks for its filter.
      return rows(
        transfersFor({ shop, user, body: query }).map(({ sn, time, warehouse, to, userId, lines }) => ({
          orderNo: sn,
          businessTime: time,
          outStorehouseName: storehouseName(shop, warehouse),
          inStorehouseName: storehouseName(shop, to),
          number: sum(lines, ({ quantity }) => quantity),
          userName: nameIn(shop.users, userId)
        })),
        { query, body: {} }
      )
    })
  ),
  [`${TRANSFER_REPORT}transfersRecordDetailListSum.ac`]: needs(
    'storeTransferOrderView',
    answers('getTransfersRecordDetailListSum', (call: Call<Record<string, string>>) => {
      // Here the filter does come in the body. The pieces are added up over all transfers found,
      // not over one page.
      const found = transfersFor(call)
      return {
        ...ok(),
        transferCount: found.length,
        transferAllNumber: sum(found, ({ lines }) => sum(lines, ({ quantity }) => quantity))
      }
    })
  ),
  [`${TRANSFER}storeTransferOrderGet.ac`]: answers('getStoreTransferOrder', ({ shop, query }: Call) => {
    const document = findDocument(shop, query.orderNo ?? '')
    if (document.kind !== 'transfer') refuse('找不到单据信息')
    const { sn, warehouse, to, userId, time, lines, state } = document
    // Each line has two earlier stocks: before belongs to the warehouse that gives the goods away,
    // beforeThere to the one that receives them.
    return {
      ...ok(),
      order: {
        orderNo: sn,
        outStorehouseName: storehouseName(shop, warehouse),
        inStorehouseName: storehouseName(shop, to),
        submitUserName: nameIn(shop.users, userId),
        updateTime: time,
        transferNumber: sum(lines, ({ quantity }) => quantity),
        status: state
      },
      orderGoods: lines.map((line) => ({
        ...namesOf(shop, line),
        transferNumber: line.quantity,
        outBeforeNumber: line.before,
        inBeforeNumber: line.beforeThere
      }))
    }
  }),
  [`${TRANSFER}storeTransfer.ac`]: needs(
    'storeTransferOrderConfirm',
    answers('saveStoreTransfer', ({ shop, user, body }: Call<TransferOrderRequest>) => {
      // The order and its goods arrive as JSON text inside the body. Both are parsed before
      // anything is booked, so malformed text leaves the stock as it was.
      const { outStorehouseId, outStoreId, inStorehouseId, inStoreId } = JSON.parse(body.storeTransferOrder) as Record<
        string,
        unknown
      >
      // Quantities may come as text or as numbers, and are converted below: '3' is booked as 3.
      const lines = JSON.parse(body.goods) as (Sku & { transferNumber: number | string })[]
      transfer(shop, {
        kind: 'transfer',
        warehouse: warehouseKey(shop, outStorehouseId, outStoreId),
        to: warehouseKey(shop, inStorehouseId, inStoreId),
        userId: user.id,
        lines: lines.map(({ goodsSn, colorId, sizeId, transferNumber }) => ({
          goodsSn,
          colorId: Number(colorId),
          sizeId: Number(sizeId),
          quantity: Number(transferNumber)
        }))
      })
      return ok([])
    })
  ),
  [`${TRANSFER}orderDestroy.ac`]: answers(
    'destroyStoreTransferOrder',
    destroy('transfer', ({ orderNo }) => orderNo)
  )
}
