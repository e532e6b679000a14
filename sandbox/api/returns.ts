import type { ReturnSaveRequest } from '../../src/api/documents.ts'
import type { SkuKey } from '../../src/core/trade/types.ts'
import { needs, ok, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { refuse } from '../refusal.ts'
import { settle, settleByScan, type Order } from '../shop/books.ts'
import { skuKey } from '../shop/ledgers.ts'
import { cents, findDocument, sum } from '../shop/papers.ts'
import { moneyLeft, paidForPiece, phonePayments } from '../shop/returnable.ts'
import type { Payment, Sale, Shop } from '../shop/types.ts'
import { warehouseKey } from '../shop/warehouses.ts'
import { combinedPays, orderHeader, orderLines } from './documentRecords.ts'
import { stockCount } from './register.ts'

const SALE = '/admin/inner/sale/'
const RIGHT = 'approvalConfirmRejectOrders'
/** So many wrong passwords, and nobody sends money back by phone until tomorrow. */
const MOST = 10

type Form = { [Name in keyof ReturnSaveRequest]?: string }

interface Said {
  id?: number
  ordersSn?: string
  optimisticLockVersion?: number
  clientId: unknown
  depotId: unknown
  storeId: unknown
  salerId: unknown
  salerInfo?: string
  trueTotalAmount: unknown
  finalTotalAmount: unknown
  /** Only of a return without its sale: there the final total is what the shop gets, else it has no sign. */
  finalAmount?: unknown
  alreadyPaid: unknown
}
interface SaidLine {
  id?: unknown
  goodsSn: string
  colorId: unknown
  sizeId: unknown
  quantity: number
  price: unknown
  truePrice: unknown
  discount: unknown
  amount: unknown
  trueAmount: unknown
  type: number
}

const read = <T>(text: string | undefined) => (text ? (JSON.parse(text) as T) : refuse('单据信息不完整'))

/** The form says what goes back, the books what comes in. The balance isn't named: it moved what `alreadyPaid` lacks. */
function readPayments(shop: Shop, form: Form, { trueTotalAmount, alreadyPaid }: Said): Payment[] {
  const named = read<{ accountId: unknown; amount: unknown }[]>(form.saleCombinedPays).map(({ accountId, amount }) => ({
    accountId: Number(accountId),
    amount: -cents(amount)
  }))
  const amount = cents(alreadyPaid) - cents(trueTotalAmount)
  const balance = shop.accounts.find(({ settlementMethod }) => settlementMethod === 'balance')!
  const use = form.ordersUesBalance ? read<{ giftBalance: unknown }>(form.ordersUesBalance) : undefined
  const moved = amount ? [{ accountId: balance.id, amount, gift: use && cents(use.giftBalance) }] : []
  return [...named.filter((payment) => payment.amount), ...moved]
}

function readReturn({ shop, user, body: form }: Call<Form>): Order {
  const order = read<Said>(form.order)
  const total = cents(order.trueTotalAmount)
  if (cents(order.finalTotalAmount) !== (order.finalAmount === undefined ? Math.abs(total) : -total))
    refuse('单据金额有误')
  const earlier = order.id ? (findDocument(shop, order.ordersSn ?? '') as Sale) : undefined
  const salespeople = order.salerInfo
    ? read<{ salerId: unknown; rate: unknown }[]>(order.salerInfo)
    : [{ salerId: order.salerId, rate: 100 }]
  return {
    kind: 'return',
    userId: user.id,
    warehouse: warehouseKey(shop, order.depotId, order.storeId),
    memberId: Number(order.clientId),
    salespeople: salespeople.map(({ salerId, rate }) => ({ id: Number(salerId), rate: Number(rate) })),
    lines: read<SaidLine[]>(form.goods).map((line) => ({
      goodsSn: line.goodsSn,
      colorId: Number(line.colorId),
      sizeId: Number(line.sizeId),
      quantity: line.quantity,
      price: cents(line.price),
      truePrice: cents(line.truePrice),
      discount: Number(line.discount),
      amount: cents(line.amount),
      trueAmount: cents(line.trueAmount),
      back: line.type === 2,
      gift: false,
      saleLineId: line.type === 2 && line.id ? Number(line.id) : undefined
    })),
    reductions: [],
    wipeZero: 0,
    payments: readPayments(shop, form, order),
    saleSn: earlier ? earlier.saleSn : order.ordersSn,
    sn: earlier?.sn,
    version: earlier && order.optimisticLockVersion
  }
}

const DAY = 86_400_000
/** Pieces that a customer has bought within the days that goods may come back, and not brought back yet. */
function piecesLeft({ documents, settings }: Shop, clientId: unknown, sku: Parameters<typeof skuKey>[0]) {
  const since = Date.now() - Number(settings.returnGoodValidDay ?? 7) * DAY
  const boughtAt = ({ saleSn, time }: Sale) => documents.find(({ sn }) => sn === saleSn)?.time ?? time
  const own = documents.filter(
    (one): one is Sale =>
      (one.kind === 'sale' || one.kind === 'return') &&
      one.state === 2 &&
      one.memberId === Number(clientId || 0) &&
      boughtAt(one) >= since
  )
  const lines = own.flatMap((one) => one.lines).filter((line) => skuKey(line) === skuKey(sku))
  return sum(lines, ({ back, quantity }) => (back ? -quantity : quantity))
}

/** Goods that customers bring back, and what they take instead. */
export const returns: Endpoints = {
  [`${SALE}retail/rejectWholesaleOrdersGet.ac`]: answers('getRetailRejectWholesaleOrder', ({ shop, query }: Call) => {
    const sale = findDocument(shop, query.ordersSn ?? '')
    if (sale.kind !== 'sale' || sale.state !== 2) return refuse('找不到单据信息')
    const { received, sentBack } = phonePayments(shop, sale)
    return {
      ...ok(),
      order: orderHeader(shop, sale),
      orderGoods: orderLines(shop, sale.lines).map((line, place) => ({
        ...line,
        truePrice: paidForPiece(sale.lines[place]!) / 100,
        refundQuantity: sale.lines[place]!.returned,
        goodsRefundAmount: moneyLeft(shop, sale, sale.lines[place]!) / 100
      })),
      saleCombinedPays: combinedPays(shop, sale.payments),
      extraData: { barpayAmount: received / 100, barpayRefundAmount: sentBack / 100 }
    }
  }),
  [`${SALE}getGoodsStoreAndReturnCountForReject.ac`]: answers(
    'getGoodsStoreAndReturnCountForReject',
    ({ shop, body }: Call) => ({
      ...ok(),
      goodsSaleReturnList: read<SkuKey[]>(body.goodsReturnList).map(({ goodsSn, colorId, sizeId }) => ({
        serialNo: [goodsSn, colorId, sizeId].join('-'),
        returnNum: piecesLeft(shop, body.clientId, { goodsSn, colorId: Number(colorId), sizeId: Number(sizeId) })
      })),
      goodStoredList: read<(SkuKey & { storehouseId: unknown })[]>(body.goodsList)
        .flatMap((sku) => stockCount(shop, sku.storehouseId, sku))
        .map(({ serialNo, number, availableNumber }) => ({ serialNo, number, availableNumber }))
    })
  ),
  [`${SALE}approvalConfirmRejectOrders.ac`]: needs(
    RIGHT,
    answers('confirmRejectOrders', (call: Call<Form>) => ok({ ordersSn: settle(call.shop, readReturn(call)).sn }))
  ),
  [`${SALE}barpayRejectWholesaleOrders.ac`]: needs(
    RIGHT,
    answers('barpayRejectWholesaleOrders', (call: Call<Form>) => {
      const { shop, body } = call
      const { document, trade } = settleByScan(shop, readReturn(call), body.authCode || refuse('请扫描付款码'))
      const object = { ordersSn: document.sn, order: orderHeader(shop, document), trade: { tradeSn: trade.sn } }
      return trade.status === 'wait' ? { statusCode: 10003, content: '等待用户付款', object } : ok(object)
    })
  ),
  '/admin/queryValidPasswordCount.ac': answers('queryValidPasswordCount', ({ user }: Call) =>
    (user.wrongPasswords ?? 0) < MOST ? ok() : refuse('密码错误次数过多')
  ),
  '/admin/validPassword.ac': answers('validatePassword', ({ user, query }: Call) => {
    if (query.password === user.password) {
      user.wrongPasswords = 0
      return { ...ok(), errorCount: 0 }
    }
    user.wrongPasswords = (user.wrongPasswords ?? 0) + 1
    return { statusCode: 0, content: '密码错误，请重新输入', errorCount: user.wrongPasswords }
  })
}
