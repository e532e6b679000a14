import { pick } from 'es-toolkit'
import { describe, expect, test } from 'vitest'
import type { HeldOrderRequest, SaleRequest, ScanPayRequest } from '@/api/register'
import { money, sum } from '@/core/base/money'
import { cartLine, frozen, randomCart, randomNumbers } from '@/test/carts'
import { dealAmount, type PayAmountLine, type PayingAccount, typeAmount } from './payments'
import { evaluateGroup, groupCart } from './promotionGroup'
import { buildSaleParts, type SaleToSend } from './saleRequest'
import { balanceUse, calculationFields, heldOrderFields, quickPayFields, saleFields } from './saleRequestForm'
import type { SaleRequestKind } from './saleRequestKinds'
import { shouldCalcOrderGoodsPromotion } from './saleRequestPromotions'
import type { CartLine, SalesPromotionDTO } from './types'

const KINDS: SaleRequestKind[] = ['sale', 'held', 'quick', 'calculation']

const pay = (payType: PayAmountLine['payType'], amount: string): PayAmountLine => ({
  payType,
  name: payType,
  accountId: payType,
  amount
})
const voucherPay: PayAmountLine = { ...pay('onlinePay', '30.00'), accountId: 'voucher', isSystemManaged: true }

const order = { discount: 95, finalTotalAmount: '100.00', wipeZero: '' }
const partsOf = (kind: SaleRequestKind, changes: Partial<SaleToSend> = {}) => {
  const { parts, corrections } = buildSaleParts(kind, {
    orderDetail: order,
    cartList: [cartLine()],
    payAmountList: [pay('cash', '100.00')],
    selectedCoupon: [],
    salesPromotionPointCashOffsetEnabled: true,
    businessTime: 1700000000000,
    ...changes
  })
  if (!parts) throw new Error(`prices to correct: ${corrections.length}`)
  return parts
}

describe('payments', () => {
  test.each<[string, string, PayAmountLine[], [number, string, string][], number]>([
    ['change is left out', '80.00', [pay('cash', '100')], [[80, 'cash', 'cash']], 80],
    [
      'scan pay comes first',
      '80.00',
      [pay('cash', '50'), pay('onlinePay', '40')],
      [
        [40, 'barpay', 'onlinePay'],
        [40, 'cash', 'cash']
      ],
      80
    ],
    [
      'cash that only was change',
      '80.00',
      [pay('cash', '10'), pay('onlinePay', '80')],
      [[80, 'barpay', 'onlinePay']],
      80
    ],
    [
      'vouchers count for the amount due',
      '100.00',
      [voucherPay, pay('cash', '70')],
      [
        [30, 'cash', 'voucher'],
        [70, 'cash', 'cash']
      ],
      100
    ],
    [
      'vouchers that pay all, and more',
      '20.00',
      [voucherPay, pay('cash', '0.00')],
      [
        [30, 'cash', 'voucher'],
        [0, 'cash', 'cash']
      ],
      20
    ],
    ['a balance brings no money', '100.00', [pay('balance', '30'), pay('cash', '70')], [[70, 'cash', 'cash']], 70],
    ['a balance beside vouchers', '100.00', [voucherPay, pay('balance', '70')], [[30, 'cash', 'voucher']], 30],
    ['a balance that pays all', '100.00', [pay('balance', '100'), pay('cash', '0')], [[0, 'cash', 'balance']], 0],
    ['nothing to pay', '0.00', [pay('cash', '0.00')], [[0, 'cash', 'cash']], 0]
  ])('%s', (_, finalTotalAmount, payAmountList, pays, alreadyPaid) => {
    const parts = partsOf('sale', { orderDetail: { ...order, finalTotalAmount }, payAmountList })
    expect(parts.saleCombinedPays.map(({ amount, type, accountId }) => [amount, type, accountId])).toEqual(pays)
    expect(parts.order).toMatchObject({ alreadyPaid, accountId: pays[0]?.[2] })
  })

  test('a held order keeps the lines as they stand', () => {
    const payAmountList = [pay('cash', '90'), pay('balance', ''), pay('onlinePay', '30')]
    const { order: header, saleCombinedPays } = partsOf('held', { payAmountList, defaultAccountId: 7 })
    expect(saleCombinedPays.map(({ amount, type }) => [amount, type])).toEqual([
      [30, 'barpay'],
      [90, 'cash'],
      [0, 'cash']
    ])
    expect(header).toMatchObject({ alreadyPaid: 100, accountId: 7 })
  })
})

describe('a cart with all kinds of promotion', () => {
  const sales = (id: number, rest: SalesPromotionDTO) => ({
    id,
    promotionType: 400,
    salesPromotionCondition: 0,
    ...rest
  })
  const every100 = sales(1, {
    salesPromotionCondition: 1,
    salesPromotionConditionValue: 'reduce',
    salesPromotionConditionConfig: 100,
    salesPromotionConditionDiscount: 20,
    repeatStatus: 1
  })
  const gifts = sales(2, {
    salesPromotionConditionValue: 'present',
    salesPromotionConditionConfig: 2,
    salesPromotionConditionDiscount: 1
  })
  const rate = sales(3, {
    salesPromotionConditionValue: 'discount',
    salesPromotionConditionConfig: 2,
    salesPromotionConditionDiscount: 9
  })
  const unmet = { ...rate, id: 4, salesPromotionConditionConfig: 3 }
  const bundle = {
    id: 1,
    promotionType: 700,
    promotionResult: 'fixed' as const,
    rulesList: [{ piece: 3, amount: 100 }]
  }
  const special = { id: 2, promotionType: 900, name: '特价', activityPrice: 199.99 }

  const cartList = [
    cartLine({ price: '125.00', quantity: 2, promotionActivity: every100, salesPromotionAmount: 40 }),
    cartLine({ quantity: 2, promotionActivity: gifts }),
    cartLine({ price: '30.50', isGift: 1, promotionId: 2 }),
    cartLine({ quantity: 2, discount: 90, promotionActivity: rate }),
    cartLine({ promotionActivity: unmet }),
    cartLine({ price: '50.00', quantity: 3, promotionActivity: bundle }),
    cartLine({ price: '200.00', truePrice: '199.99', discount: '100.00', promotionActivity: special }),
    cartLine({ price: '0.10', discount: 95, goodsSn: '99999999999993' }, { isCodeLess: true })
  ]
  const changes: Partial<SaleToSend> = {
    cartList,
    orderDetail: { ...order, scoreAmount: 3 },
    selectedCoupon: [
      { couponCode: 'A', benifitAmount: 10, isCanUse: true, uiCanUse: true },
      { couponCode: 'B', benifitAmount: 5, isCanUse: true, uiCanUse: false },
      { couponCode: 'C', benifitAmount: 2, isCanUse: false }
    ],
    vouchers: { promotionAmount: 8, promotionParam: [{ code: 'V' }] }
  }

  const points = { promotionType: 2, promotionAmount: 3, promotionDiscount: null, promotionId: null }
  const byPicker = {
    promotionType: 100,
    promotionAmount: 10,
    promotionParam: '[{"couponCode":"A"},{"couponCode":"B"},{"couponCode":"C"}]'
  }
  const byBackend = {
    promotionType: 100,
    promotionAmount: 15,
    promotionParam: '[{"couponCode":"A"},{"couponCode":"B"}]'
  }
  const met = [
    { promotionType: 400, promotionId: 1, promotionAmount: 40 },
    { promotionType: 400, promotionId: 2, promotionAmount: 30.5 },
    { promotionType: 400, promotionId: 3, promotionAmount: 20 },
    { promotionType: 700, promotionId: 1, promotionAmount: 50 }
  ]
  const reduced = { promotionType: 900, promotionId: 2, promotionName: '特价', promotionAmount: 0.01 }
  const vouchers = { promotionName: '抖音券', promotionType: 800, promotionAmount: 8, promotionParam: '[{"code":"V"}]' }

  test.each<[SaleRequestKind, object[]]>([
    ['sale', [byPicker, points, ...met, reduced, vouchers]],
    ['held', [points, byBackend, ...met, reduced, vouchers]],
    ['quick', [points, byBackend, ...met, reduced]],
    ['calculation', [byPicker, points, ...met]]
  ])('what promotions take off, for the request "%s"', (kind, promotions) => {
    expect(partsOf(kind, changes).orderPromotions).toEqual(promotions)
  })

  test.each<[SaleRequestKind, number]>([
    ['sale', 1],
    ['held', 1],
    ['quick', 0]
  ])('a voucher that was sold at its face value is named all the same, for the request "%s"', (kind, count) => {
    const { orderPromotions } = partsOf(kind, { vouchers: { promotionAmount: 0, promotionParam: [{ code: 'V' }] } })
    expect(orderPromotions).toEqual(Array(count).fill({ ...vouchers, promotionAmount: 0 }))
  })

  test('only money off a whole group has to be shared out among its pieces', () => {
    const isAsked = (line: CartLine) => shouldCalcOrderGoodsPromotion(groupCart([line]).map(evaluateGroup))
    expect(cartList.map(isAsked)).toEqual([true, false, false, false, false, true, false, false])
    expect(isAsked(cartLine({ price: '99.99', promotionActivity: every100 }))).toBe(false)
  })

  test('the goods, and how requests tell them apart', () => {
    const [first, , gift, , , bundled, , codeless] = partsOf('sale', changes).goods
    expect(first).toMatchObject({
      showOrder: 0,
      promotionType: 400,
      pointCashOffsetApply: true,
      salesPromotionAmount: 40
    })
    expect(JSON.stringify(gift)).toBe(
      `{"goodsSn":"${cartList[2]!.goodsSn}","colorId":1,"sizeId":1,"discount":0,"quantity":1,"price":"30.50",` +
        '"truePrice":0,"amount":"30.50","trueAmount":0,"remark":"赠品","isReplenish":0,"packetNumber":1,"showOrder":2,' +
        '"promotionType":400,"promotionId":2,"isGift":1}'
    )
    expect(bundled).toMatchObject({ promotionType: 700, promotionId: 1, isGift: 0, remark: '' })
    expect(bundled).not.toHaveProperty('pointCashOffsetApply')
    expect(codeless).toMatchObject({
      goodsSn: '9999999999999',
      truePrice: '0.10',
      promotionType: null,
      promotionId: null
    })

    const marks = KINDS.map((kind) => partsOf(kind, changes).goods[2]).map((line) => [line?.remark, line?.showOrder])
    expect(marks).toEqual([
      ['赠品', 2],
      ['', 0],
      ['赠品', 0],
      ['赠品', 2]
    ])
  })
})

test('the header, and what only some requests say', () => {
  const depot = { val: 3, storeId: 0, text: '总仓' }
  const header = {
    ...order,
    otherCost: '5',
    depot,
    saler: { id: 9, name: '小李' },
    remark: '急',
    ordersSn: 'LS1',
    id: 1
  }
  const common = {
    accountId: 'cash',
    alreadyPaid: 100,
    businessTime: 1700000000000,
    clientId: 0,
    deliveryType: 1,
    deliveryDesc: '自提',
    depotId: 3,
    finalTotalAmount: '100.00',
    id: 1,
    itemType: 1,
    ordersSn: 'LS1',
    salerId: 9,
    state: 1,
    trueTotalAmount: '100.00',
    totalAmount: '100.00',
    wipeZero: '',
    sourceTerminal: 2,
    remark: '急'
  }
  const salerInfo = '[{"salerId":9,"rate":100}]'
  const quick = { ...common, discount: 95, otherCost: 0, salerName: '小李' }
  const headers = KINDS.map((kind) => partsOf(kind, { orderDetail: header, defaultAccountId: 7 }).order)
  expect(headers).toEqual([
    { ...quick, storeId: 0, salerInfo },
    { ...common, accountId: 7, depot, storeId: 0, discount: 100, otherCost: '5', salerInfo },
    quick,
    quick
  ])
  const shared = JSON.stringify([9, 8].map((salerId) => ({ salerId, rate: 50 })))
  expect(partsOf('quick', { orderDetail: { ...header, salerInfo: shared } }).order).toHaveProperty('salerInfo', shared)
})

test.each([
  [
    'a discount that the true price ignores',
    { discount: 90, truePrice: '100.00' },
    '90.00',
    '180.00',
    'discount_truePrice_mismatch'
  ],
  ['a true price without discount', { truePrice: '80.00' }, '100.00', '200.00', 'price_truePrice_mismatch'],
  ['a discount that rounding swallows', { price: '0.10', discount: 95, truePrice: '0.10' }],
  ['a discount that rounds to none', { price: '200.00', discount: '100.00', truePrice: '199.99' }],
  ['less than 0.10', { price: '0.05', discount: 10, truePrice: '0.05' }],
  ['a true price that the cashier set', { discount: 90, truePrice: '85.00' }],
  ['a gift', { discount: 90, truePrice: '100.00', isGift: 1 }]
])('prices that fit: %s', (_, special, truePrice?: string, trueAmount?: string, reason?: string) => {
  const line = cartLine({ quantity: 2, ...special })
  const wrong = truePrice ? [{ sku: line.skuList[0], truePrice, trueAmount, reason }] : undefined
  const answers = KINDS.map((kind) => {
    const sale = { orderDetail: order, cartList: [line], payAmountList: [], selectedCoupon: [] }
    return buildSaleParts(kind, { ...sale, salesPromotionPointCashOffsetEnabled: false, businessTime: 0 }).corrections
  })
  expect(answers).toEqual([wrong, undefined, wrong, wrong])
})

test('form fields in their order, with what each request adds', () => {
  const balance = { ...pay('balance', '30'), deductCapitalBalance: 20, deductGiftBalance: 10 }
  const payAmountList = [balance, pay('cash', '70')]
  const parts = partsOf('sale', { clientId: 5, payAmountList, vouchers: { promotionAmount: 8, promotionParam: [] } })
  const options = { ordersUesBalance: balanceUse(payAmountList), authCode: '13', consumeBackCouponStatus: false }
  const fields: SaleRequest = saleFields(parts, options)
  expect(Object.entries(JSON.parse(JSON.stringify(fields)))).toEqual([
    ['ordersUesBalance', '{"balance":30,"capitalBalance":20,"giftBalance":10,"noGiftBalanceStatus":false}'],
    ['order', JSON.stringify(parts.order)],
    ['goods', JSON.stringify(parts.goods)],
    ['delivery', '{"deliveryType":1}'],
    ['saleCombinedPays', '[{"amount":70,"type":"cash","accountId":"cash"}]'],
    ['synClientDelivery', false],
    ['orderPromotions', JSON.stringify(parts.orderPromotions)],
    ['goodsActivityId', ''],
    ['authCode', '13'],
    ['isWout', true],
    ['superimposedCoupon', true],
    ['consumeBackCouponStatus', false],
    ['verifyDouyinCoupon', true]
  ])
  expect(saleFields(parts, {}).verifyDouyinCoupon).toBeUndefined()
  const held: HeldOrderRequest = heldOrderFields(parts)
  expect(held).not.toHaveProperty('isWout')
  const quick: ScanPayRequest = quickPayFields(parts, '13')
  expect(quick).not.toHaveProperty('superimposedCoupon')
  expect(Object.keys(calculationFields(parts))).toEqual(['order', 'goods', 'orderPromotions'])
})

test('whatever is sold and however it is paid: goods add up to the cart, payments to what is due', () => {
  const accounts: PayingAccount[] = [
    { id: 1, name: '现金', settlementMethod: 'cash' },
    { id: 2, name: '扫码', settlementMethod: 'onlinePay' },
    { id: 3, name: '余额', settlementMethod: 'balance' }
  ]
  const balance = { status: 1, trueBalance: 150, capitalBalance: 100, priorityBalanceType: 1 }
  for (let seed = 1; seed <= 500; seed++) {
    const random = randomNumbers(seed)
    const cartList = frozen(randomCart(seed, 1 + (seed % 8)))
    const due = (random() * 500).toFixed(2)
    const toPay = frozen({ totalAmount: due, balance })
    const chosen = [accounts[seed % 3]!, accounts[(seed + 1) % 3]!]
    const held: PayingAccount = { ...accounts[1]!, id: 4, isSystemManaged: true, lockedAmount: Number(due) / 4 }
    const dealt = frozen(dealAmount(frozen(seed % 2 ? chosen : [held, ...chosen]), toPay))
    const typing = { index: dealt.length - 1, text: String(Math.floor(random() * 300)) }
    const payAmountList = frozen(typeAmount(dealt, typing, toPay, '').lines)

    const bought = cartList.flatMap(({ skuList }) => skuList).filter(({ isGift }) => !isGift)
    const orderDetail = frozen({ ...order, finalTotalAmount: due })
    for (const kind of KINDS) {
      const parts = partsOf(kind, { cartList, payAmountList, orderDetail })
      const goods = parts.goods.filter(({ isGift }) => !isGift)
      expect(sum(goods.map(({ amount }) => amount)).toFixed(2)).toBe(parts.order.totalAmount)
      const counted = ['quantity', 'price', 'truePrice', 'amount', 'trueAmount'] as const
      expect(goods.map((line) => pick(line, counted))).toEqual(bought.map((sku) => pick(sku, counted)))

      const covered = sum(payAmountList.map(({ amount }) => amount)).gte(money(due))
      if (kind === 'held' || !covered) continue
      const fromBalance = sum(payAmountList.filter(({ payType }) => payType === 'balance').map(({ amount }) => amount))
      const paid = sum(parts.saleCombinedPays.map(({ amount }) => amount))
      expect([seed, paid.plus(fromBalance).toFixed(2)]).toEqual([seed, due])
      expect(parts.order.alreadyPaid).toBe(paid.toNumber())
    }
  }
})
