import { pick } from 'es-toolkit'
import { effectScope } from 'vue'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { deleteOrder, getWholesaleOrdersList, type HeldOrderRow } from '@/api/register'
import type { RequestDescription } from '@/core/base/backend/request'
import { emit } from '@/core/base/events'
import { renewWindow } from '@/core/base/kept/windows'
import { appStore } from '@/core/store'
import { discountOrder } from '@/core/trade/cart'
import { skusLeftOut } from '@/core/trade/promotionGroup'
import { usePromotionChoice } from '@/register/cart/usePromotionChoice'
import { randomNumbers } from '@/test/carts'
import { signedIn } from '../../../sandbox/backend.ts'
import { allRights } from '../../../sandbox/shop/rights.ts'
import { voucherInfo } from '../../../sandbox/shop/vouchers.ts'
import { registerCodeless } from '../codeless'
import { cartOf } from './heldOrderRecord'
import * as messages from '@/core/base/messages'
import { createSale, type Sale } from '../sale'

let backend: ReturnType<typeof signedIn>
vi.mock('@/core/base/backend/request', async (original) => ({
  ...(await original<object>()),
  httpRequest: (request: RequestDescription) => backend.ask(request)
}))

let sale: Sale
let register = effectScope()
/** A register of its own, as on another terminal, or after a reload. */
function openRegister() {
  register.stop()
  register = effectScope()
  sale = register.run(createSale)!
  sale.header.update({ depot: { val: 1, text: '春熙店仓', storeId: 1 } })
  sale.customer.clientText.value = '散客'
}
beforeEach(() => {
  register.stop()
  localStorage.clear()
  backend = signedIn()
  backend.shop.documents = backend.shop.documents.filter(({ state }) => state !== 1)
  appStore.commit('user/SET_USER_LOGIN_INFO', {
    userVO: { id: 1, realName: '林晓燕', cid: 1 },
    accessResource: allRights
  })
  appStore.commit('user/SET_ACCOUNT_LIST', backend.shop.accounts as never)
  for (const say of ['showText', 'showFail', 'showSuccess'] as const)
    vi.spyOn(messages, say).mockImplementation(() => {})
  vi.spyOn(messages, 'confirmed').mockResolvedValue(true)
  openRegister()
})

const goodsOf = (goodsSn: string, place = 0) => {
  const goods = backend.shop.goods.find((one) => one.goodsSn === goodsSn)!
  const { colorId = 0, sizeId = 0 } = goods.skus[place % goods.skus.length]!
  return { ...pick(goods, ['id', 'goodsSn', 'name', 'retailPriceArea']), goodId: goods.id, colorId, sizeId }
}
const addCodeless = (price: number) =>
  sale.cartPrices.addSingleSkuToCart({ ...registerCodeless(price), colorId: 0, sizeId: 0 })

const held = async () => {
  const day = { createTimeBegin: '2000-01-01 00:00:00', createTimeEnd: '2100-01-01 00:00:00' }
  const query = { page: 1, state: 1, itemType: 1, clientId: '', sourceTerminal: 2 } as const
  return (await getWholesaleOrdersList({ ...query, ...day })).rows as HeldOrderRow[]
}

/** All that the customer would notice. */
const cartAsSeen = () => ({
  goods: sale.cart.cartList.value.flatMap(({ isCodeLess, skuList }) =>
    skuList.map(({ goodsSn, colorId, sizeId, quantity, price, amount, isGift, promotionActivity, ...sku }) => [
      [isCodeLess ? '无码' : goodsSn, colorId, sizeId, quantity, price, amount].join(),
      isGift ? 'gift' : [Number(sku.discount), sku.truePrice, sku.trueAmount],
      promotionActivity?.id && [promotionActivity.promotionType, promotionActivity.id]
    ])
  ),
  totals: sale.cart.cartListAmount.value
})

test.each([1, 2, 3, 4, 5, 6])('held and taken back on another terminal, random cart %i is as it was', async (seed) => {
  const random = randomNumbers(seed)
  const whole = (below: number) => Math.floor(random() * below)
  if (seed % 2) await sale.customerChoice.setClientDetail({ id: 101 + whole(12) })
  const { goods } = backend.shop
  for (let count = 0; count < 14; count++)
    await sale.cartPrices.addSingleSkuToCart(goodsOf(goods[whole(goods.length)]!.goodsSn, whole(20)))
  await sale.cartPrices.addSingleSkuToCart(goodsOf('D1015'))
  await addCodeless(12.5)
  await addCodeless(12.5)
  // The cashier makes a price.
  const edited = sale.cart.cartList.value[0]!
  const own = { price: '88.00', discount: 75, truePrice: '66.00', promotionActivity: {}, promotionOptOut: true }
  sale.cartPrices.setSku(edited, { ...edited.skuList[0]!, ...own })
  const dress = sale.cart.cartList.value.find(({ goodsSn }) => goodsSn === 'D1015')!
  const [sku] = dress.skuList
  const promotion = sku!.lstSalesPromotionDTO!.find(({ id, promotionType }) => id === 3 && promotionType === 400)!
  sale.cartPrices.setSku(dress, { ...sku!, promotionActivity: promotion })
  await sale.cartPrices.updatePromotionListPrice([sku!])
  const { colorId, sizeId, ...socks } = goodsOf('S1025')
  const gift = {
    goodsSn: 'S1025',
    colorId,
    sizeId,
    quantity: 1,
    isGift: 1,
    promotionId: 3,
    promotionActivity: promotion
  }
  await sale.gifts.addGift([{ ...socks, skuList: [gift] }], promotion)
  const left = new Set(sale.cart.newCartList.value.flatMap(skusLeftOut))
  if (left.size) await sale.cartPrices.leavePromotions(left)
  // Something off the whole order, special prices included.
  if (seed > 3) sale.cart.change((list) => discountOrder(list, 95))
  const before = cartAsSeen()
  const { clientDetail } = sale.customer

  const buyer = clientDetail.value.id
  await sale.heldOrders.holdOrShowHeld()
  expect(messages.showSuccess).toHaveBeenCalledWith('挂单成功')
  expect(sale.cart.isEmpty.value).toBe(true)

  openRegister()
  await sale.heldOrders.takeHeldOrder((await held())[0]!)
  expect(cartAsSeen()).toEqual(before)
  expect(sale.customer.clientDetail.value.id).toBe(buyer)

  // Whoever looks at a piece's promotions taps the ticked one to close them.
  const { tempSkuInfo, selectActivityAndClose } = usePromotionChoice(sale)
  for (const sku of sale.cart.cartList.value.flatMap(({ skuList }) => skuList.filter(({ isGift }) => !isGift))) {
    tempSkuInfo.value = sku
    selectActivityAndClose(sku.promotionActivity?.id ? sku.promotionActivity : undefined)
  }
  await sale.lookups.allAnswered()
  expect(cartAsSeen()).toEqual(before)
})

test('accounts, salespeople, remark and vouchers come back; held again, it is the same document', async () => {
  await sale.cartPrices.addSingleSkuToCart(goodsOf('S1022'))
  const [cash, , wechat] = backend.shop.accounts
  const salerInfo = JSON.stringify([
    { salerId: 2, salerName: '周婷', rate: 60 },
    { salerId: 1, salerName: '林晓燕', rate: 40 }
  ])
  const chosen = { payment: [{ ...cash!, amount: '100' }, wechat!] as never, saler: { id: 2, name: '周婷' } }
  sale.header.update({ ...chosen, salerInfo, remark: '换大一码', wipeZero: '1' })
  await sale.vouchers.loadCouponAccountConfig()
  const [order] = backend.shop.voucherOrders
  await sale.vouchers.take([voucherInfo(order!)])
  const due = sale.settlement.amounts.finalTotalAmount.value
  const paid = sale.settlement.payLines.payAmountList.value
  expect(paid).toMatchObject([{ amount: '100.00' }, {}, { accountId: 6, amount: '119.70' }])

  await sale.heldOrders.holdOrShowHeld()
  expect(sale.vouchers.couponMap.value.size).toBe(0)
  openRegister()
  await sale.vouchers.loadCouponAccountConfig()
  const [row] = await held()
  await sale.heldOrders.takeHeldOrder(row!)
  expect(sale.settlement.amounts.finalTotalAmount.value).toBe(due)
  expect(sale.settlement.payLines.payAmountList.value).toEqual(paid)
  expect(sale.header.orderDetail.value).toMatchObject({ salerInfo, remark: '换大一码', saler: { id: 2 } })

  await sale.heldOrders.holdOrShowHeld()
  expect(await held()).toMatchObject([{ ordersSn: row!.ordersSn }])
  // Deleted elsewhere while it is rung up here: refused once, then a new one.
  await sale.heldOrders.takeHeldOrder(row!)
  await deleteOrder({ ordersSn: row!.ordersSn })
  await sale.heldOrders.holdOrShowHeld()
  expect(messages.showFail).toHaveBeenCalledWith('找不到单据信息')
  await sale.heldOrders.holdOrShowHeld()
  expect(await held()).toHaveLength(1)
})

test('while it is being held, nothing is added, settled or cleared', async () => {
  await sale.cartPrices.addSingleSkuToCart(goodsOf('S1022'))
  const holding = sale.heldOrders.holdOrShowHeld()
  void sale.heldOrders.holdOrShowHeld()
  await sale.settlement.toSalesForm()
  await sale.life.clearAllData()
  expect(vi.mocked(messages.showText).mock.calls).toEqual([['正在挂单，请稍候'], ['正在挂单，请稍候']])
  await holding
  expect(await held()).toHaveLength(1)
  expect(sale.panels.mayChange()).toBe(true)
})

describe('while a member is being chosen', () => {
  const latest = () => backend.shop.documents.at(-1)
  test.each<[string, () => Promise<unknown>]>([
    ['挂单', () => sale.heldOrders.holdOrShowHeld()],
    ['a payment code', () => sale.payment.quickPayment('130000000000000001')]
  ])('%s waits for them and their prices', async (_, press) => {
    await sale.cartPrices.addSingleSkuToCart(goodsOf('S1022'))
    backend.makeTrouble({ path: 'clientGet', answersLate: 50 })
    void sale.customerChoice.setClientDetail({ id: 101 })
    await press()
    expect(latest()).toMatchObject({ memberId: 101, due: 10965 })
  })

  test('one who is refused changes nothing, and what was pressed meanwhile ends', async () => {
    await sale.customerChoice.setClientDetail({ id: 101 })
    await sale.cartPrices.addSingleSkuToCart(goodsOf('S1022'))
    const coupons = sale.customerChoice.couponList.value
    vi.mocked(messages.confirmed).mockClear()
    backend.makeTrouble({ path: 'clientGet', answersLate: 50, refusal: 'deleted' })
    void sale.customerChoice.setClientDetail({ id: 102 })
    await sale.heldOrders.holdOrShowHeld()
    expect(messages.showFail).toHaveBeenCalledExactlyOnceWith('找不到单据信息')
    expect(messages.confirmed).not.toHaveBeenCalled()
    expect(await held()).toEqual([])
    expect(sale.customer.clientDetail.value.id).toBe(101)
    expect(sale.customerChoice.couponList.value).toBe(coupons)
  })
})

test('held from the form, an order costs what its customer was told', async () => {
  await sale.cartPrices.addSingleSkuToCart(goodsOf('T1001'))
  expect(sale.cart.cartList.value[0]!.skuList[0]!.promotionActivity?.id).toBeTruthy()
  vi.mocked(messages.confirmed).mockResolvedValueOnce(false)
  await sale.settlement.toSalesForm()
  sale.settlement.orderDiscount.setOrderDiscount(50)
  expect(sale.settlement.amounts.finalTotalAmount.value).toBe('39.50')
  await sale.heldOrders.holdOrShowHeld()
  await sale.heldOrders.takeHeldOrder((await held())[0]!)
  expect(sale.settlement.amounts.finalTotalAmount.value).toBe('39.50')
})

test('an order of another warehouse leaves the till in its own', async () => {
  const [own, other] = [
    { val: 1, text: '春熙店仓', storeId: 1 },
    { val: 2, text: '万象店仓', storeId: 2 }
  ]
  const depot = () => sale.header.orderDetail.value.depot?.val
  sale.header.chooseDepot(own)
  sale.header.update({ depot: other })
  await sale.cartPrices.addSingleSkuToCart(goodsOf('S1022'))
  await sale.heldOrders.holdOrShowHeld()
  expect(depot()).toBe(1)
  const [row] = await held()
  await sale.heldOrders.takeHeldOrder(row!)
  expect(depot()).toBe(2)
  await sale.life.resetSaleData()
  expect(depot()).toBe(1)

  await sale.heldOrders.takeHeldOrder(row!)
  await sale.warehouse.setStorehouse({ ...other, val: 3 } as never)
  await sale.life.resetSaleData()
  expect(depot()).toBe(3)
})

test('an order that can only be read in part leaves the register empty', async () => {
  await sale.customerChoice.setClientDetail({ id: 101 })
  await sale.cartPrices.addSingleSkuToCart(goodsOf('S1022'))
  await sale.heldOrders.holdOrShowHeld()
  const [row] = await held()
  backend.makeTrouble({ path: 'getClientWithPrices', refusal: 'broken' })
  await sale.heldOrders.takeHeldOrder(row!)
  expect(sale.cart.isEmpty.value).toBe(true)
  expect(sale.header.orderDetail.value.ordersSn).toBeUndefined()
  await sale.heldOrders.takeHeldOrder(row!)
  expect(sale.cart.totalCount.value).toBe(1)
  await sale.heldOrders.takeHeldOrder(row!)
  expect(messages.showText).toHaveBeenCalledWith('请先挂单或清空当前商品，再取单')
})

test('an order that was sold meanwhile, or goods that are just being scanned, bar 取单', async () => {
  await sale.cartPrices.addSingleSkuToCart(goodsOf('S1022'))
  await sale.heldOrders.holdOrShowHeld()
  const [row] = await held()
  const arrival = sale.lookups.track(Promise.resolve().then(() => sale.cartPrices.addSingleSkuToCart(goodsOf('S1025'))))
  await sale.heldOrders.takeHeldOrder(row!)
  await arrival
  expect(messages.showText).toHaveBeenCalledWith('请先挂单或清空当前商品，再取单')
  expect(sale.cart.cartList.value).toMatchObject([{ goodsSn: 'S1025' }])

  await sale.life.resetSaleData()
  backend.shop.documents.find(({ sn }) => sn === row!.ordersSn)!.state = 2
  await sale.heldOrders.takeHeldOrder(row!)
  expect(messages.showFail).toHaveBeenCalledWith('该单据已失效，请刷新挂单列表')
  expect(sale.cart.isEmpty.value).toBe(true)
})

test('coupons count from 取单 on; when they are gone, the accounts pay the new sum', async () => {
  await sale.customerChoice.setClientDetail({ id: 101 })
  await sale.cartPrices.addSingleSkuToCart(goodsOf('S1022'))
  const coupon = { couponCode: 'YH1011', couponName: '', promotionType: 'reduce', benifitAmount: 10, isCanUse: true }
  sale.settlement.coupons.selectedCoupon.value = [coupon]
  sale.header.update({ payment: [backend.shop.accounts[0]!] as never })
  await sale.heldOrders.holdOrShowHeld()
  const [row] = await held()
  // Twice: holding it again mustn't use them up.
  for (let time = 0; time < 2; time++) {
    await sale.heldOrders.takeHeldOrder(row!)
    expect(sale.settlement.payLines.payAmountList.value).toMatchObject([{ amount: '99.65' }])
    await sale.heldOrders.holdOrShowHeld()
  }
  backend.shop.coupons.find(({ couponCode }) => couponCode === 'YH1011')!.usedBy = 'LS1'
  await sale.heldOrders.takeHeldOrder(row!)
  expect(sale.settlement.payLines.payAmountList.value).toMatchObject([{ amount: '109.65' }])
})

test.each([
  ['an order', ['S1022']],
  ['one whose goods leave their promotion', ['S1022', 'T1001']]
])('%s that is held while its coupons are on their way has them', async (_, goods) => {
  await sale.customerChoice.setClientDetail({ id: 101 })
  for (const goodsSn of goods) await sale.cartPrices.addSingleSkuToCart(goodsOf(goodsSn))
  // Sold as they are.
  if (goods.length > 1) vi.mocked(messages.confirmed).mockResolvedValueOnce(false)
  backend.makeTrouble({ path: 'getGoodsApplyCoupon', answersLate: 100 })
  await sale.settlement.toSalesForm()
  expect(sale.settlement.coupons.selectedCoupon.value).toEqual([])
  await sale.heldOrders.holdOrShowHeld()
  await sale.heldOrders.takeHeldOrder((await held())[0]!)
  expect(sale.settlement.coupons.selectedCoupon.value).toMatchObject([{ couponCode: 'YH1011' }])
})

test('what is scanned as soon as the order is held is in the next sale', async () => {
  await sale.cartPrices.addSingleSkuToCart(goodsOf('S1022'))
  const holding = sale.heldOrders.holdOrShowHeld()
  expect(sale.scanning.scanTerms.isMeantLater()()).toBe(false)
  await vi.waitFor(() => expect(sale.cart.isEmpty.value).toBe(true))
  expect(sale.panels.busyWith.value).not.toBe('')
  expect(sale.scanning.scanTerms.isMeantLater()()).toBe(true)
  await holding
})

test('a held order keeps its member, whoever the next sale would start with; their points stay with them', async () => {
  await sale.customerChoice.setClientDetail({ id: 101 })
  await sale.cartPrices.addSingleSkuToCart(goodsOf('S1022'))
  sale.header.update({ score: 100, scoreAmount: 1 })
  await sale.heldOrders.holdOrShowHeld()
  let remembered = () => {}
  const ready = sale.life.finish(() => new Promise<void>((resolve) => (remembered = resolve)))
  await sale.heldOrders.takeHeldOrder((await held())[0]!)
  remembered()
  await ready
  expect(sale.customer.clientDetail.value.id).toBe(101)
  expect(sale.settlement.amounts.finalTotalAmount.value).toBe('108.65')
  await sale.customerChoice.setClientDetail({})
  expect(sale.settlement.amounts.finalTotalAmount.value).toBe('129.00')
})

test('a sale that may have been paid is held only once the cashier has made sure', async () => {
  await sale.cartPrices.addSingleSkuToCart(goodsOf('S1022'))
  backend.makeTrouble({ path: 'barpay', lost: 'after' })
  vi.spyOn(messages, 'showAlert').mockImplementation(() => {})
  await sale.payment.quickPayment('130000000000000001')
  vi.mocked(messages.confirmed).mockResolvedValueOnce(false)
  await sale.heldOrders.holdOrShowHeld()
  expect(messages.confirmed).toHaveBeenLastCalledWith(expect.objectContaining({ title: '顾客可能已经付款' }))
  expect(await held()).toEqual([])
  expect(sale.cart.isEmpty.value).toBe(false)
})

test('an order whose answer was lost is held again only when the cashier has looked', async () => {
  vi.spyOn(messages, 'showAlert').mockImplementation(() => {})
  await sale.cartPrices.addSingleSkuToCart(goodsOf('S1022'))
  // Of one that was refused, everybody knows that it isn't held.
  backend.makeTrouble({ path: 'SaveDraft', refusal: 'deleted' })
  await sale.heldOrders.holdOrShowHeld()
  backend.makeTrouble({ path: 'SaveDraft', lost: 'after' })
  await sale.heldOrders.holdOrShowHeld()
  expect(messages.confirmed).not.toHaveBeenCalled()
  expect(messages.showAlert).toHaveBeenCalledWith(expect.stringContaining('可能已经挂起'), undefined)
  expect(sale.cart.isEmpty.value).toBe(false)

  // A reload doesn't forget it.
  renewWindow()
  openRegister()
  await sale.backup.restoreBackupSaleOrder()
  vi.mocked(messages.confirmed).mockResolvedValueOnce(false)
  await sale.heldOrders.holdOrShowHeld()
  expect(messages.confirmed).toHaveBeenLastCalledWith(expect.objectContaining({ title: '上次挂单没有收到结果' }))
  expect(sale.panels.mainContentType.value).toBe('draft')
  const [row, ...others] = await held()
  expect(others).toEqual([])

  // A document that is known is held once, however often it is sent.
  await sale.life.resetSaleData()
  await sale.heldOrders.takeHeldOrder(row!)
  backend.makeTrouble({ path: 'SaveDraft', lost: 'after' })
  await sale.heldOrders.holdOrShowHeld()
  vi.mocked(messages.confirmed).mockClear()
  await sale.heldOrders.holdOrShowHeld()
  expect(messages.confirmed).not.toHaveBeenCalled()
  expect(messages.showSuccess).toHaveBeenLastCalledWith('挂单成功')
  expect(await held()).toHaveLength(1)
})

describe('an order that is taken back has the coupons and points that it was held with', () => {
  const due = () => sale.settlement.amounts.finalTotalAmount.value
  const settle = async () => {
    await sale.settlement.toSalesForm()
    await vi.waitFor(() => expect(sale.settlement.calculation.gettingPromotion.value).toBe(false))
  }
  const holdAndTakeBack = async () => {
    await sale.heldOrders.holdOrShowHeld()
    openRegister()
    await sale.heldOrders.takeHeldOrder((await held())[0]!)
    await sale.customerChoice.isSaleKnown()
  }
  beforeEach(() => {
    // It would be good for any goods.
    backend.shop.coupons.find(({ couponCode }) => couponCode === 'YH1015')!.usedBy = 'LS1'
    return sale.customerChoice.setClientDetail({ id: 101 })
  })

  test('none, where a hand has dropped it', async () => {
    await sale.cartPrices.addSingleSkuToCart(goodsOf('S1022'))
    await settle()
    expect(due()).toBe('99.65')
    sale.settlement.updateCoupon([])
    sale.header.update({ payment: [backend.shop.accounts[0]!] as never })
    await holdAndTakeBack()
    await settle()
    expect(due()).toBe('109.65')
  })

  test.each([
    ['held', holdAndTakeBack],
    [
      'reloaded',
      async () => {
        renewWindow()
        openRegister()
        await sale.backup.restoreBackupSaleOrder()
      }
    ]
  ])('the one that goods were added for, until they are given up: %s', async (_, leaveAndComeBack) => {
    await sale.cartPrices.addSingleSkuToCart(goodsOf('S1022'))
    await settle()
    sale.settlement.updateCoupon([])
    const far = sale.settlement.coupons.couponList.value.find(({ benifitAmount }) => benifitAmount === 50)!
    sale.settlement.updateCoupon([far], true)
    for (let count = 0; count < 2; count++) await sale.cartPrices.addSingleSkuToCart(goodsOf('S1022', 1))
    await settle()
    expect(due()).toBe('278.95')
    await leaveAndComeBack()
    await settle()
    expect(due()).toBe('278.95')
    sale.settlement.closeSalesForm()
    sale.cart.removeCartSku(sale.cart.cartList.value[0]!.skuList[1]!)
    await settle()
    // None: the others had been dropped before.
    expect(due()).toBe('109.65')
  })

  test.each(['nobody had settled it', 'it was short of what the coupon asks for'])(
    'the first, where %s',
    async (why) => {
      await sale.cartPrices.addSingleSkuToCart(goodsOf(why.startsWith('nobody') ? 'S1022' : 'S1025'))
      if (why.startsWith('it')) {
        await settle()
        sale.header.update({ payment: [backend.shop.accounts[0]!] as never })
      }
      await holdAndTakeBack()
      if (why.startsWith('it')) {
        await sale.cartPrices.addSingleSkuToCart(goodsOf('S1022'))
        sale.cart.removeCartSku(sale.cart.cartList.value[0]!.skuList[0]!)
      }
      await settle()
      expect(due()).toBe('99.65')
    }
  )

  test('the first, where nobody could tell which it may have', async () => {
    await sale.cartPrices.addSingleSkuToCart(goodsOf('S1022'))
    backend.makeTrouble({ path: 'clientAllowUseCoupon', lost: 'before' })
    await settle()
    expect(due()).toBe('109.65')
    sale.header.update({ payment: [backend.shop.accounts[0]!] as never })
    await holdAndTakeBack()
    await settle()
    expect(due()).toBe('99.65')
  })

  test('the one that goods were added for, as soon as there are enough again', async () => {
    await sale.cartPrices.addSingleSkuToCart(goodsOf('S1022'))
    await settle()
    const far = sale.settlement.coupons.couponList.value.find(({ benifitAmount }) => benifitAmount === 50)!
    sale.settlement.updateCoupon([far], true)
    for (const place of [1, 2]) await sale.cartPrices.addSingleSkuToCart(goodsOf('S1022', place))
    await sale.customerChoice.isSaleKnown()
    sale.cart.removeCartSku(sale.cart.cartList.value[0]!.skuList[2]!)
    await holdAndTakeBack()
    await sale.cartPrices.addSingleSkuToCart(goodsOf('S1022', 2))
    await settle()
    expect(due()).toBe('278.95')
  })

  test('the first, where the missing piece was scanned while the order was on its way', async () => {
    await sale.cartPrices.addSingleSkuToCart(goodsOf('S1025'))
    await settle()
    sale.header.update({ payment: [backend.shop.accounts[0]!] as never })
    await sale.heldOrders.holdOrShowHeld()
    openRegister()
    backend.makeTrouble({ path: 'clientAllowUseCoupon', answersLate: 20 })
    await sale.heldOrders.takeHeldOrder((await held())[0]!)
    await sale.cartPrices.addSingleSkuToCart(goodsOf('S1022'))
    await settle()
    expect(sale.settlement.coupons.selectedCoupon.value).toHaveLength(1)
  })
})

test('a right that was given since the last start brings the held orders', async () => {
  const userVO = { id: 1, realName: '林晓燕', cid: 1 }
  await addCodeless(12.5)
  await sale.heldOrders.holdOrShowHeld()
  appStore.commit('user/SET_USER_LOGIN_INFO', { userVO, accessResource: [] })
  openRegister()
  await sale.heldOrderList.searchHeldOrders()
  expect(sale.heldOrderList.heldOrderCount.value).toBe(0)
  appStore.commit('user/SET_USER_LOGIN_INFO', { userVO, accessResource: allRights })
  await vi.waitFor(() => expect(sale.heldOrderList.heldOrderCount.value).toBe(1))
})

test('a till that is back before its network counts the held orders once it has signed in', async () => {
  await addCodeless(12.5)
  await sale.heldOrders.holdOrShowHeld()
  openRegister()
  backend.makeTrouble({ path: 'getWholesaleOrdersList', lost: 'before' })
  await sale.heldOrderList.searchHeldOrders()
  expect(sale.heldOrderList.heldOrderCount.value).toBe(0)
  emit('signedIn')
  await vi.waitFor(() => expect(sale.heldOrderList.heldOrderCount.value).toBe(1))
})

test('quantities that come as texts are counted, not strung together', () => {
  const line = { goodsSn: 'A', goodName: '衬衫', colorId: 1, sizeId: 1, price: 100, trueAmount: 100 }
  sale.cart.change(() => cartOf([1, 2].map((sizeId) => ({ ...line, sizeId, quantity: '1' as never }))))
  expect(sale.cart.totalCount.value).toBe(2)
})
