import { expect, test } from 'vitest'
import { signedIn } from './backend.ts'
import { settle } from './shop/books.ts'
import { priced } from './shop/history.ts'
import { newShop } from './shop/seed.ts'

const SALE = '/is/admin/inner/report/retail/sale/'
const [CASH, BALANCE] = [1, 5]

/** Two T-shirts and a hat: 158 + 49, less 7 of small change. One T-shirt comes back. */
function shopWithSales() {
  const shop = newShop()
  const tee = { goodsSn: 'T1001', colorId: 1, sizeId: 2 }
  const line = (sku: typeof tee, quantity: number, price: number) => ({
    ...priced(sku, quantity, price),
    back: false,
    gift: false
  })
  shop.members[0]!.principal = 5000
  const sale = settle(shop, {
    kind: 'sale',
    userId: 1,
    warehouse: '1-1',
    memberId: 101,
    salespeople: [
      { id: 1, rate: 70 },
      { id: 2, rate: 30 }
    ],
    lines: [line(tee, 2, 7900), line({ goodsSn: 'H1024', colorId: 6, sizeId: 0 }, 1, 4900)],
    reductions: [],
    wipeZero: 700,
    payments: [
      { accountId: CASH, amount: 15000 },
      { accountId: BALANCE, amount: 5000 }
    ]
  })
  settle(shop, {
    kind: 'return',
    userId: 1,
    warehouse: '1-1',
    memberId: 0,
    salespeople: [{ id: 1, rate: 100 }],
    lines: [{ ...line(tee, 1, 7633), back: true, saleLineId: sale.lines[0]!.id }],
    saleSn: sale.sn,
    reductions: [],
    wipeZero: 0,
    payments: [{ accountId: CASH, amount: -7633 }]
  })
  return shop
}

test('every report is a sum over the same documents, and a return takes itself off', async () => {
  const { ask } = signedIn(shopWithSales())
  const report = (name: string, data = {}) => ask({ url: `${SALE}${name}.ac`, data })
  const day = { saleOrdersCount: 2, goodsQuantity: 2, saleAmount: '123.67', reFundAmount: '76.33' }
  expect(await report('saleGroupByBusinessDateList')).toMatchObject({ records: 1, rows: [day] })
  expect(await report('saleSum')).toMatchObject({ object: { ...day, wipeZeroTotalAmount: '7.00' } })
  expect(await report('saleOrdersByBusinessDateList', { orderType: 1 })).toMatchObject({
    rows: [{ saleAmount: '200.00', accountNames: '现金', orderAlreadyPaid: '150.00', orderSaleAmount: '200.00' }]
  })
  expect(await report('soldGoodsSum')).toMatchObject({ object: { quantity: 2, trueAmount: '123.67' } })
  expect(await report('soldGoodsSum', { payType: 'balance' })).toMatchObject({ object: { trueAmount: '200.00' } })
  expect(await report('soldGoodsGroupByGoodsListJSON', { searchKey: 't1001' })).toMatchObject({
    rows: [{ goodsSn: 'T1001', quantity: 1, trueAmount: '76.33' }]
  })
  expect(await report('performanceGroupByEmployeeList')).toMatchObject({
    object: {
      performanceList: { rows: [{ trueAmount: '63.67', salePercent: '51.48' }, { trueAmount: '60.00' }] },
      performanceSum: { quantity: 2, totalAmount: '123.67' }
    }
  })
})
