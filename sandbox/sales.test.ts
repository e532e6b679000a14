import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getAllStorehouse, saveStorehouse, type StorehouseOption } from '@/api/company'
import { getGoodsStoreAndReturnCountForReject, getWholesaleOrder } from '@/api/documents'
import { getGoodsStoredRecordListNew } from '@/api/goods'
import { getGoodsApplyCoupon, saveClientLevelBaseConfig } from '@/api/members'
import * as api from '@/api/register'
import type { RequestDescription } from '@/core/base/backend/request'
import { skuCandidates } from '@/core/trade/candidates'
import { getSkuPrice } from '@/core/trade/prices'
import { cartTotals, evaluateGroup, groupCart } from '@/core/trade/promotionGroup'
import { buildSaleParts, type SaleToSend } from '@/core/trade/saleRequest'
import { balanceUse, heldOrderFields, saleFields } from '@/core/trade/saleRequestForm'
import type { CartLine, SalesPromotionDTO } from '@/core/trade/types'
import { signedIn } from './backend.ts'
import { undo } from './shop/books.ts'
import { stockOf } from './shop/ledgers.ts'

let backend: ReturnType<typeof signedIn>
vi.mock('@/core/base/backend/request', () => ({ httpRequest: (request: RequestDescription) => backend.ask(request) }))
beforeEach(() => {
  backend = signedIn()
})

afterEach(() => void vi.useRealTimers())

const CASH = 1
const tee = { goodsSn: 'T1001', colorId: 1, sizeId: 2 }

/** A cart line as the register would build it from the replies, with the promotion of this name. */
async function cartLine(sku: typeof tee, quantity: number, wanted?: string, clientId = 0, storeId = 1) {
  const { goodsSn } = sku
  const [goods] = (await api.getGoodsScanSelectForOrder({ searchKey: goodsSn, pointRuleId: null }, {})).optionList!
  const prices = await api.getClientWithPrices({ storeId, id: clientId, goodsSnArr: [goodsSn] })
  const query = { clientId, comStoreId: storeId, dataVersion: 'v2' as const }
  const { object } = await api.queryPromotionRecordBySku({ ...query, lstPromotionGoods: [sku] })
  const candidates = skuCandidates(object![0]!)
  const promotionActivity = candidates.find(({ name, salesPromotionName }) => wanted === (salesPromotionName ?? name))
  const { objClient, clientPointRule } = clientId ? await api.getClient({ id: clientId }) : {}
  const { retailPriceArea } = goods!
  const clientPointState = prices.goodsPricesList![0]!.state === 1 ? 1 : 2
  const price = getSkuPrice(
    { ...sku, quantity, retailPriceArea, clientPointState, promotionActivity },
    {
      goodsPriceList: prices.goodsPricesList!,
      goodsSkuPriceList: prices.goodsSkuPriceList!,
      isClientItemPriceEnabled: true,
      isClientApplyPriceEnabled: false,
      member: objClient,
      memberPointDiscountOn: clientPointRule?.discountState === 1,
      skuPrice: true,
      storehouse: { val: 1 }
    }
  )
  const activity: SalesPromotionDTO = promotionActivity ?? {}
  return { goodsSn, clientPointState, skuList: [{ ...sku, ...price, quantity, promotionActivity: activity }] }
}

/** The request for this cart, paid in cash less what the balance pays. */
function request(cartList: CartLine[], more: Partial<SaleToSend> & { off?: number; fromBalance?: number } = {}) {
  const { off = 0, fromBalance = 0, ...sale } = more
  const { totalTrueAmount } = cartTotals(groupCart(cartList).map(evaluateGroup))
  const due = Number(totalTrueAmount) - off
  const line = (payType: 'cash' | 'balance', accountId: number, amount: number) => ({
    payType,
    accountId,
    name: '',
    amount: String(amount)
  })
  const payAmountList = [
    line('cash', CASH, due - fromBalance),
    ...(fromBalance ? [{ ...line('balance', 5, fromBalance), deductGiftBalance: 0 }] : [])
  ]
  const { parts } = buildSaleParts('sale', {
    cartList,
    payAmountList,
    selectedCoupon: [],
    salesPromotionPointCashOffsetEnabled: true,
    businessTime: Date.now(),
    userId: 1,
    ...sale,
    orderDetail: {
      discount: 100,
      wipeZero: '',
      finalTotalAmount: due,
      depot: { val: 1, storeId: 1 },
      ...sale.orderDetail
    }
  })
  return { due, parts: parts!, fields: saleFields(parts!, { ordersUesBalance: balanceUse(payAmountList) }) }
}

test.each([
  ['满300减50', [[tee, 4]], 316 - 50],
  ['鞋靴两双8.8折', [[{ goodsSn: 'S1017', colorId: 1, sizeId: 41 }, 1]], 239],
  ['T恤任选3件199元', [[tee, 3]], 199],
  ['限时特价', [[{ goodsSn: 'B1023', colorId: 2, sizeId: 0 }, 2]], 138],
  ['配饰满80减8、满150减25', [[{ goodsSn: 'H1024', colorId: 6, sizeId: 0 }, 4]], 196 - 25],
  ['裤子2件360元、3件510元', [[{ goodsSn: 'T1011', colorId: 2, sizeId: 21 }, 2]], 360]
] as const)('the till and the books agree on what %s leaves to pay', async (name, goods, due) => {
  const cart = await Promise.all(goods.map(([sku, quantity]) => cartLine(sku, quantity, name)))
  const sale = request(cart)
  expect(sale.due).toBe(due)
  expect(await api.confirmWholesaleOrders(sale.fields)).toMatchObject({ statusCode: 1 })
})

test('prices differ by member, shop and size', async () => {
  const priceOf = async (...args: Parameters<typeof cartLine>) => (await cartLine(...args)).skuList[0]!.truePrice
  const [xxl, shirt] = [
    { ...tee, sizeId: 5 },
    { goodsSn: 'S1006', colorId: 5, sizeId: 1 }
  ]
  expect(await priceOf(tee, 1)).toBe('79.00')
  expect(await priceOf(xxl, 1)).toBe('89.00')
  // A group customer's own price; a gold card's 10 %; a paid card's 12 %.
  expect(await priceOf(tee, 1, undefined, 110)).toBe('63.00')
  expect(await priceOf(xxl, 1, undefined, 110)).toBe('72.00')
  expect(await priceOf(tee, 1, undefined, 102)).toBe('71.10')
  expect(await priceOf(tee, 1, undefined, 106)).toBe('69.52')
  expect(await priceOf(shirt, 1, undefined, 0, 1)).toBe('179.00')
  expect(await priceOf(shirt, 1, undefined, 0, 2)).toBe('159.00')
})

test('a member pays with coupon, points and balance', async () => {
  const { shop } = backend
  const member = shop.members.find(({ id }) => id === 101)!
  const before = { points: member.points, principal: member.principal, stock: stockOf(shop, '1-1', tee).onHand }
  const cart = [await cartLine(tee, 3, undefined, member.id)]
  const goodsList = [{ ...tee, showOrder: 0, tradePrice: cart[0]!.skuList[0]!.truePrice, quantity: 3 }]
  const { object: coupons } = await getGoodsApplyCoupon({ clientId: member.id, goodsList })
  expect(coupons!.map(({ couponName, isCanUse, shortage }) => [couponName, isCanUse, shortage])).toEqual([
    ['新人满100减10', true, 0],
    ['生日满300减50', false, 98.55],
    ['鞋靴九折', false, 200],
    ['棉袜兑换', false, 0]
  ])

  // 201.45 less 10 and 3 for 300 points; 100 from the balance.
  const orderDetail = { scoreAmount: 3 } as SaleToSend['orderDetail']
  const sale = request(cart, {
    clientId: member.id,
    selectedCoupon: coupons!.slice(0, 1),
    orderDetail,
    off: 13,
    fromBalance: 100
  })
  const { object } = await api.confirmWholesaleOrders(sale.fields)
  expect(shop.documents.at(-1)).toMatchObject({ sn: object!.ordersSn, due: 18845, state: 2 })
  expect(member.principal).toBe(before.principal - 10000)
  expect(member.points).toBe(before.points - 300 + 2 * 188)
  expect(stockOf(shop, '1-1', tee).onHand).toBe(before.stock - 3)
  expect(shop.coupons[0]!.usedBy).toBe(object!.ordersSn)

  const again = request(cart, { clientId: member.id, selectedCoupon: coupons!.slice(0, 1), off: 10 })
  expect(await api.confirmWholesaleOrders(again.fields)).toMatchObject({ statusCode: 0, content: '优惠券不可用' })
})

test('an undone sale earns nothing, and all stock changes of a style lead to what is left of it', async () => {
  const { shop } = backend
  const earned = async () => (await api.getClient({ id: 101 })).objClient!.currentTotalIncomeScore
  const before = await earned()
  const cart = [await cartLine(tee, 2, undefined, 101), await cartLine({ ...tee, sizeId: 3 }, 1, undefined, 101)]
  const orderDetail = { scoreAmount: 3 } as SaleToSend['orderDetail']
  const { object } = await api.confirmWholesaleOrders(request(cart, { clientId: 101, orderDetail, off: 3 }).fields)
  expect(await earned()).toBeGreaterThan(before!)
  undo(shop, object!.ordersSn)
  expect(await earned()).toBe(before)

  const { rows } = await getGoodsStoredRecordListNew({ page: 1, goodsSn: 'T1001', storehouseIds: [1] })
  const { skus } = shop.goods.find(({ goodsSn }) => goodsSn === 'T1001')!
  let left = skus.reduce((sum, sku) => sum + stockOf(shop, '1-1', { ...tee, ...sku } as typeof tee).onHand, 0)
  for (const { number, numberStored } of rows!) {
    expect(numberStored).toBe(left)
    left -= number
  }
})

test('what is lost on the way was booked, or was not', async () => {
  const { shop, makeTrouble } = backend
  const { fields, parts } = request([await cartLine(tee, 1)])
  const count = () => shop.documents.length
  const before = count()
  makeTrouble({ path: 'approvalConfirm', lost: 'before' })
  await expect(api.confirmWholesaleOrders(fields)).rejects.toThrow()
  expect(count()).toBe(before)
  makeTrouble({ path: 'approvalConfirm', lost: 'after' })
  await expect(api.confirmWholesaleOrders(fields)).rejects.toThrow()
  expect(count()).toBe(before + 1)
  makeTrouble({ path: 'approvalConfirm', refusal: 'goods' })
  expect(await api.confirmWholesaleOrders(fields)).toMatchObject({ statusCode: 12001, object: ['T1001'] })
  expect(await api.confirmWholesaleOrders(fields)).toMatchObject({ statusCode: 1 })

  await api.saveWholesaleOrdersDraft(heldOrderFields(parts))
  expect(shop.documents.at(-1)).toMatchObject({ state: 1, due: 7900 })
})

test('a held order is found, taken back and sold, once', async () => {
  const { parts } = request([await cartLine(tee, 3, 'T恤任选3件199元')])
  await api.saveWholesaleOrdersDraft(heldOrderFields(parts))
  const query = { createTimeBegin: '2000-01-01', createTimeEnd: '', state: 1, itemType: 1, sourceTerminal: 2 } as const
  const { rows } = await api.getWholesaleOrdersList({ ...query, clientId: '' })
  expect(rows?.[0]).toMatchObject({ clientName: '散客', finalAmount: 199, imgs: { T1001: expect.any(String) } })

  const { ordersSn } = rows![0]!
  const held = await getWholesaleOrder({ ordersSn })
  expect(held.orderGoods).toMatchObject([{ ...tee, quantity: 3, promotionType: 700, promotionId: 4 }])
  const { id, optimisticLockVersion } = held.order!
  const own = { id, ordersSn, optimisticLockVersion } as SaleToSend['orderDetail']
  const sale = request([await cartLine(tee, 2)], { orderDetail: own })
  expect(await api.confirmWholesaleOrders(sale.fields)).toMatchObject({ statusCode: 1, object: { ordersSn } })
  expect(await api.confirmWholesaleOrders(sale.fields)).toMatchObject({ statusCode: 0, content: /已经提交/ })
  const deleted = request([await cartLine(tee, 2)], { orderDetail: { ...own, ordersSn: 'LS0' } })
  expect(await api.confirmWholesaleOrders(deleted.fields)).toMatchObject({ content: '找不到单据信息' })
})

test('a voucher is redeemed before the customer pays the rest by scan', async () => {
  vi.useFakeTimers()
  const { object: found } = await api.getCertificateInfo({ comStoreId: 1, code: '100200300401' })
  const vouchers = {
    promotionAmount: 10.1,
    promotionParam: [{ ...found, certificateList: found!.certificateList.slice(0, 1) }]
  }
  const cart = [await cartLine(tee, 1)]
  const { parts, due } = request(cart, { vouchers, off: 10.1 })
  // The platform pays the shop 39.90 of the voucher's 50.
  parts.saleCombinedPays = [
    { accountId: 2, type: 'barpay', amount: due - 39.9 },
    { accountId: 6, type: 'cash', amount: 39.9 }
  ]
  const fields = saleFields(parts, { ordersUesBalance: balanceUse([]), authCode: '130000000000000002' })
  expect(await api.barpayWholesaleOrders(fields)).toMatchObject({ statusCode: 11001, object: { length: 3 } })

  const { orderId: order_id, verifyToken: verify_token } = found!
  const redeem = (encrypted_codes: string[]) =>
    api.verifyCertificate({ poi_id: '', certificate_batch_verify_list: [{ encrypted_codes, order_id, verify_token }] })
  expect((await redeem(['C-70011'])).object!.data!.error_code).toBe(0)
  const { statusCode, object } = await api.barpayWholesaleOrders(fields)
  expect(statusCode).toBe(10003)
  const { tradeSn } = (object as api.ScanPayResult).trade!
  const status = async () => (await api.queryTrade({ tradeSn })).object!.tradeStatus
  expect(await status()).toBe('wait')
  vi.advanceTimersByTime(10_000)
  expect(await status()).toBe('success')
  expect((await redeem(['C-70011'])).object!.data).toMatchObject({ error_code: 1, description: '券已被使用' })
})

test('without levels, members have one discount together, or each their own', async () => {
  const gold = async () => (await cartLine(tee, 1, undefined, 102)).skuList[0]!.truePrice
  await saveClientLevelBaseConfig({ discountType: 2, discountTypeValue: '80' })
  expect(await gold()).toBe('63.20')
  backend.shop.members.find(({ id }) => id === 102)!.discount = 50
  await saveClientLevelBaseConfig({ discountType: 3 })
  expect(await gold()).toBe('39.50')
  await saveClientLevelBaseConfig({ discountType: 1 })
  expect(await gold()).toBe('71.10')
})

test('goods can come back for as many days as the company says', async () => {
  const { shop } = backend
  const sku = { goodsSn: 'T1001', colorId: 1, sizeId: 2 }
  const left = async () => {
    const lists = { goodsReturnList: JSON.stringify([sku]), goodsList: '[]' }
    const { goodsSaleReturnList } = await getGoodsStoreAndReturnCountForReject({ clientId: 102, ...lists } as never)
    return goodsSaleReturnList![0]!.returnNum
  }
  const before = await left()
  await api.confirmWholesaleOrders(request([await cartLine(tee, 2, undefined, 102)], { clientId: 102 }).fields)
  expect(await left()).toBe(Number(before) + 2)
  shop.documents.at(-1)!.time -= 8 * 86_400_000
  shop.settings.returnGoodValidDay = '7'
  expect(await left()).toBeLessThan(2)
  shop.settings.returnGoodValidDay = '9'
  expect(await left()).toBeGreaterThanOrEqual(2)
})

test('a warehouse is saved for its own shop, and sells nothing once it is closed', async () => {
  const { shop } = backend
  const shared = (await getAllStorehouse({})).filter(({ id }) => id === 5)
  const form = ({ name, ...row }: StorehouseOption) => ({ ...row, storehouseName: name! })
  await saveStorehouse({ ...form(shared[1]!), status: '0' })
  expect(shop.warehouses.filter(({ id }) => id === 5).map(({ status }) => Number(status))).toEqual([1, 0])
  const from = async (storeId: number) => {
    const orderDetail = { depot: { val: 5, storeId } } as SaleToSend['orderDetail']
    return api.confirmWholesaleOrders(request([await cartLine(tee, 1)], { orderDetail }).fields)
  }
  expect(await from(2)).toMatchObject({ statusCode: 0, content: expect.stringContaining('仓库已停用') })
  expect(await from(1)).toMatchObject({ statusCode: 1 })
})
