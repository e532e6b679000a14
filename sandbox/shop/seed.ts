import { createHash } from 'node:crypto'
import { idOf, named, newAssortment } from './assortment.ts'
import { POINTS } from './ledgers.ts'
import { allRights, rights } from './rights.ts'
import type { CouponKind, Member, Shop, User } from './types.ts'

/** The company's number, the same in every browser profile. */
export const COMPANY = 1001
const DAY = 86_400_000
/** Categories. */
const SHOES = [9, 10]
const ACCESSORIES = 11

/** What the app sends instead of it. */
const PASSWORD = createHash('sha256').update('Shop1234').digest('hex').toUpperCase()

/** Name, contact, phone, discount; in the order of their brands. */
const SUPPLIERS = `
杭州木棉服饰厂 钱经理 13757110001 100
广州南风制衣 何小姐 13822220002 95
温州轻步鞋业 叶先生 13958770003 100
石狮北巷牛仔 方老板 13959880004 100`

/** Name, phone, 1 man or 2 woman, level, category, points. */
const MEMBERS = `
王思雨 13911220001 2 钻石会员 零售会员 3860
李建国 13911220002 1 金卡会员 零售会员 1520
张敏 13911220003 2 金卡会员 零售会员 1280
刘洋 13911220004 1 银卡会员 零售会员 640
陈静怡 13911220005 2 银卡会员 零售会员 585
杨帆 13911220006 1 普通会员 零售会员 210
赵雪 13911220007 2 普通会员 零售会员 96
黄海涛 13911220008 1 普通会员 零售会员 0
吴佳 13911220009 2 银卡会员 零售会员 705
向阳幼儿园 13911220010 2 普通会员 团购客户 0
孙倩 13911220011 2 普通会员 零售会员 150
马俊 13911220012 1 普通会员 员工内购 0`

/** Whole-order discounts that a cashier has put together. */
const ownDiscounts = {
  configKey: 'retailApp.discountList',
  configValue: JSON.stringify([98, 95, 88, 80].map((value) => ({ text: `${value}%`, value }))),
  device: 2
}

/** Where everybody has sold from last. */
const lastStorehouse = {
  configKey: 'wholesaleOrdersList.depot',
  configValue: JSON.stringify({ val: 1, text: '春熙店仓', storeId: 1 }),
  device: 2
}

function person(id: number, realName: string, roles: number[], more: Partial<User> = {}): User {
  const cellphone = `1380000000${id}`
  return {
    id,
    userName: cellphone,
    cellphone,
    realName,
    password: PASSWORD,
    roles,
    storeId: 1,
    allStores: false,
    smsLogin: false,
    status: 1,
    ...more,
    settings: { [lastStorehouse.configKey]: lastStorehouse, ...more.settings }
  }
}

/** A clothing and shoe shop on the day it opens: all its records, and nothing bought or sold yet. */
export function newShop(): Shop {
  const today = Date.now()
  const assortment = newAssortment()
  const { goods } = assortment
  const memberLevels = [
    { id: 1, name: '普通会员', discount: 100, pointTimes: 1, isDefault: 1, showOrder: 0 },
    { id: 2, name: '银卡会员', discount: 95, pointTimes: 1, isDefault: 0, showOrder: 10 },
    { id: 3, name: '金卡会员', discount: 90, pointTimes: 1.5, isDefault: 0, showOrder: 20 },
    { id: 4, name: '钻石会员', discount: 85, pointTimes: 2, isDefault: 0, showOrder: 30 }
  ]
  const paidCard = {
    promotionName: '畅享卡',
    discount: 88,
    discountStatus: 1,
    clientExpireTime: today + 200 * DAY
  }
  const memberCategories = named('零售会员 团购客户 员工内购').map((row) => ({
    ...row,
    priceStatus: row.id > 1 ? 1 : 0,
    sysType: 0
  }))
  const members = MEMBERS.trim()
    .split('\n')
    .map((line, index): Member => {
      const [clientName = '', cellphone, gender, level, category, points] = line.split(' ')
      return {
        id: 101 + index,
        clientName,
        cellphone,
        gender: Number(gender),
        birthday: `19${80 + index}-0${1 + (index % 9)}-1${index % 9}`,
        clientLevelId: idOf(memberLevels, level),
        clientItem: idOf(memberCategories, category),
        discount: 100,
        priceTypeId: category === '员工内购' ? 2 : null,
        storeId: index % 5 ? 1 : 0,
        userId: 1 + (index % 3),
        createTime: today - (400 - index * 30) * DAY,
        serialCardNumber: `8800${101 + index}`,
        paidMember: clientName === '杨帆' ? paidCard : null,
        points: Number(points),
        principal: 0,
        gift: 0
      }
    })

  const soon = today + 60 * DAY
  const running = { startTime: today - 20 * DAY, endTime: soon }
  const couponKind = (couponId: number, couponName: string, more: Partial<CouponKind>) => ({
    couponId,
    couponName,
    promotionType: 'reduce',
    validBegin: today - 10 * DAY,
    validEnd: soon,
    isUseOfflineStore: 1,
    isUseWechatShop: 1,
    superimposed: 1,
    statues: 1,
    ...more
  })
  const coupon = (couponId: number, memberId: number, couponName: string, more: Partial<CouponKind>) => ({
    couponCode: `YH${memberId}${couponId}`,
    memberId,
    ...couponKind(couponId, couponName, more)
  })
  const voucher = (certificateId: string, name: string, worth: number, paid: number, expireTime = soon) => ({
    certificateId,
    encryptedCode: `C-${certificateId}`,
    name,
    startTime: today - 30 * DAY,
    expireTime,
    promotionAmount: worth,
    couponDiscountAmount: worth - paid,
    truePayAmount: paid
  })

  return {
    company: {
      id: COMPANY,
      comName: '青禾服饰',
      phone: '028-85550101',
      address: '成都市锦江区春熙路88号',
      createTime: today - 800 * DAY
    },
    trade: { industryId: 1, industryAttributeId: 2 },
    settings: {
      orderIndividualTraveler: '1',
      orderDefaultClient: 'anonymous',
      orderDefaultSaler: '2',
      fastPayment: '1',
      saleNegativeStore: '1',
      overReturnTipAvailable: '1',
      returnGoodValidDay: '90',
      warnNumberTop: '200',
      warnNumberLow: '2',
      goodsSngennerator: '{"enable":1,"prefix":"Q","length":5}',
      clientItemPriceStatus: '1',
      saleMultiSelectSaler: '1',
      newRegisterMemberTipsShow: '1',
      discountAndGiftAmountState: '1',
      differentSkuPrice: '1',
      clientBalanceUseRestrict: '1',
      clientBalancePayVerify: '1',
      notUsePoints: '{"salesPromotion":{"enable":0}}',
      defaultBalancePassword: '8888'
    },
    ticketCodes: [
      {
        id: 1,
        type: 1,
        qrcodeText: '/tms/static/view#/offlineOrderDetail',
        description: '扫码查看电子小票',
        slogan: '谢谢惠顾，欢迎再来',
        enable: 1,
        orderEnable: 1,
        shopPostEnable: 2,
        imgUrl: null,
        isColumn: 1,
        androidDelayMillisecond: 0,
        iosDelayMillisecond: 0
      }
    ],
    stores: [
      { id: 1, storeName: '春熙店', status: 1, phone: '028-85550101', address: '成都市锦江区春熙路88号' },
      { id: 2, storeName: '万象店', status: 1, phone: '028-85550202', address: '成都市成华区双庆路8号2层' }
    ],
    warehouses: [
      { id: 1, storeId: 1, name: '春熙店仓', status: 1, showOrder: 10, administratorId: 3 },
      { id: 2, storeId: 2, name: '万象店仓', status: 1, showOrder: 20, administratorId: 3 },
      { id: 3, storeId: 0, name: '总仓', status: 1, showOrder: 30, administratorId: 3 },
      { id: 4, storeId: 1, name: '旧仓库', status: 0, showOrder: 40, remark: '已停用' },
      // Both shops use it.
      { id: 5, storeId: 1, name: '中转仓', status: 1, showOrder: 50, administratorId: 3 },
      { id: 5, storeId: 2, name: '中转仓', status: 1, showOrder: 50, administratorId: 3 }
    ],
    roles: [
      { id: 1, name: '老板', rights: allRights },
      {
        id: 2,
        name: '收银员',
        rights: rights('register', 'documents', 'cashier')
      },
      {
        id: 3,
        name: '库管员',
        rights: rights('stock', 'stockKeeper')
      }
    ],
    users: [
      person(1, '林晓燕', [1], { allStores: true }),
      person(2, '周婷', [2], { settings: { [ownDiscounts.configKey]: ownDiscounts } }),
      person(3, '王磊', [3], { smsLogin: true, allStores: true })
    ],
    accounts: [
      { id: 1, name: '现金', settlementMethod: 'cash', storeId: 0 },
      { id: 2, name: '扫码支付', settlementMethod: 'onlinePay', storeId: 0 },
      { id: 3, name: '微信记账', settlementMethod: 'keepAccount', storeId: 0 },
      { id: 4, name: '银行卡', settlementMethod: 'keepAccount', storeId: 1 },
      { id: 5, name: '余额支付', settlementMethod: 'balance', storeId: 0 },
      { id: 6, name: '抖音团购', settlementMethod: 'keepAccount', storeId: 0 }
    ],

    ...assortment,
    priceTypes: named('VIP价 内购价').map((row) => ({ ...row, type: 0, status: 1 })),
    suppliers: SUPPLIERS.trim()
      .split('\n')
      .map((line, index) => {
        const [supplierName = '', handler, cellphone, discount] = line.split(' ')
        const id = index + 1
        return { id, supplierName, handler, cellphone, discount: Number(discount), showOrder: id * 10, status: 1 }
      }),
    prices: [
      ...goods.flatMap(({ goodsSn, retailPriceArea, factoryPrice }) => [
        { goodsSn, priceTypeId: 1, price: Math.round(Number(retailPriceArea) * 0.88) },
        { goodsSn, priceTypeId: 2, price: Math.round(Number(factoryPrice) * 1.3) },
        { goodsSn, memberCategoryId: 2, price: Math.round(Number(retailPriceArea) * 0.8) },
        { goodsSn, memberCategoryId: 3, price: Math.round(Number(factoryPrice) * 1.3) }
      ]),
      // The second shop sells these for less.
      { goodsSn: 'S1006', storeId: 2, price: 159 },
      { goodsSn: 'D1016', storeId: 2, price: 259 },
      // The largest sizes of the first T-shirt cost more.
      ...goods[0]!.skus
        .filter(({ sizeName }) => sizeName === 'XXL')
        .flatMap(({ colorId, sizeId }) => {
          const sku = { goodsSn: goods[0]!.goodsSn, colorId: Number(colorId), sizeId: Number(sizeId) }
          return [
            { ...sku, price: 89 },
            { ...sku, memberCategoryId: 2, price: 72 }
          ]
        })
    ],

    memberLevels,
    memberLevelConfig: { discountType: 1, discountTypeValue: 100, clientLevelPointEnable: 1 },
    memberLevelRules: [
      {
        clientLevelId: 3,
        clientLevelUpgradeRuleVO: {
          clientLevelId: 3,
          consumeUpgradeEnable: 1,
          consumeUpgradeTimeType: 1,
          consumeUpgradeTimeTypeValue: 365,
          consumeUpgradeCumulativeType: 1,
          consumeUpgradeCumulativeTypeValue: 3000,
          rechargeUpgradeEnable: 1,
          rechargeUpgradeAmount: 2000,
          upgradeAwardEnable: 1,
          upgradeAwardPoint: 500,
          upgradeAwardCoupons: '3'
        },
        clientLevelDowngradeRuleVO: {
          clientLevelId: 3,
          downgradeEnable: 1,
          downgradeType: 3,
          downgradeTimeType: 3,
          downgradeTimeTypeValue: 1,
          downgradeTimeTypeConditionValue: 1000,
          downgradeClientLevelId: 2
        }
      }
    ],
    memberCategories,
    members,
    pointRule: {
      id: 1,
      consumeEnable: 1,
      consumeAmount: 1,
      consumePointIncome: 1,
      rechargeEnable: 1,
      rechargeAmount: 10,
      rechargePointIncome: 1,
      pointAvailableType: 1
    },
    pointWorth: { point: 100, amount: 1 },
    categoriesWithoutPoints: [ACCESSORIES],
    couponOffers: [
      { id: 1, shareTitle: '新人满100减10' },
      { id: 2, shareTitle: '生日满300减50' },
      { id: 3, shareTitle: '回头客满200减20' }
    ],
    rechargeOffers: [
      { id: 1, rechargeAmount: 100, giftAmountStatus: 1, giftAmount: 10 },
      { id: 2, rechargeAmount: 300, giftAmountStatus: 1, giftAmount: 30, giftScoreStatus: 1, giftScore: 300 },
      {
        id: 3,
        rechargeAmount: 500,
        giftAmountStatus: 1,
        giftAmount: 60,
        giftScoreStatus: 1,
        giftScore: 600,
        giftCouponStatus: 1,
        giftCoupon: 1,
        coupons: [
          { ...couponKind(1, '新人满100减10', { benifitAmount: 10, minConsume: 100 }), left: 50 },
          { ...couponKind(7, '储值满200减40', { benifitAmount: 40, minConsume: 200 }), left: 50 },
          { ...couponKind(8, '限量满100减60', { benifitAmount: 60, minConsume: 100 }), left: 0 },
          { ...couponKind(9, '春季满200减30', { minConsume: 200, validEnd: today - DAY }), left: 50 }
        ]
      },
      { id: 4, rechargeAmount: 1000, giftScoreStatus: 1, giftScore: 3000 }
    ],
    coupons: [
      ...[101, 102, 103, 106].flatMap((memberId) => [
        coupon(1, memberId, '新人满100减10', { benifitAmount: 10, minConsume: 100 }),
        coupon(2, memberId, '生日满300减50', { benifitAmount: 50, minConsume: 300 })
      ]),
      coupon(4, 101, '鞋靴九折', {
        promotionType: 'discount',
        discount: 9,
        minConsume: 200,
        superimposed: 0,
        categories: SHOES
      }),
      coupon(5, 101, '棉袜兑换', { promotionType: 'exchange', goods: ['S1025'] }),
      coupon(6, 101, '去年的满减券', { benifitAmount: 30, minConsume: 0, validEnd: today - DAY })
    ],
    promotions: [
      {
        id: 1,
        promotionType: 400,
        ...running,
        salesPromotionName: '满300减50',
        salesPromotionConditionValue: 'reduce',
        salesPromotionCondition: 1,
        salesPromotionConditionConfig: 300,
        salesPromotionConditionDiscount: 50,
        repeatStatus: 1,
        clientDiscountStatus: 1,
        clientItemPriceStatus: 1,
        categories: [2, 3, 4, 5, 6]
      },
      {
        id: 2,
        promotionType: 400,
        ...running,
        salesPromotionName: '鞋靴两双8.8折',
        salesPromotionConditionValue: 'discount',
        salesPromotionCondition: 0,
        salesPromotionConditionConfig: 2,
        salesPromotionConditionDiscount: 8.8,
        categories: SHOES
      },
      {
        id: 3,
        promotionType: 400,
        ...running,
        salesPromotionName: '连衣裙送棉袜',
        salesPromotionConditionValue: 'present',
        salesPromotionCondition: 0,
        salesPromotionConditionConfig: 1,
        salesPromotionConditionDiscount: 1,
        repeatStatus: 1,
        goods: ['D1015', 'D1016'],
        gifts: ['S1025']
      },
      {
        id: 4,
        promotionType: 700,
        ...running,
        name: 'T恤任选3件199元',
        promotionResult: 'fixed',
        rulesList: [{ piece: 3, amount: 199 }],
        effectiveTimeType: 1,
        goods: ['T1001', 'T1002']
      },
      {
        id: 5,
        promotionType: 900,
        ...running,
        name: '限时特价',
        activityPrice: 69,
        orderFixedJoinStatus: 0,
        goods: ['B1023'],
        storeId: 1
      },
      {
        id: 6,
        promotionType: 400,
        ...running,
        salesPromotionName: '配饰满80减8、满150减25',
        salesPromotionConditionValue: 'reduce',
        salesPromotionCondition: 1,
        mode: 2,
        promotionConfig: JSON.stringify({
          rules: [
            { condition: 80, promotion: 8 },
            { condition: 150, promotion: 25 }
          ]
        }),
        clientItemPriceStatus: 1,
        categories: [ACCESSORIES]
      },
      {
        id: 7,
        promotionType: 400,
        ...running,
        salesPromotionName: '棉袜买二送一',
        salesPromotionConditionValue: 'present',
        salesPromotionCondition: 0,
        salesPromotionConditionConfig: 2,
        salesPromotionConditionDiscount: 1,
        repeatStatus: 1,
        samePresentStatus: 1,
        goods: ['S1025']
      },
      {
        id: 8,
        promotionType: 700,
        ...running,
        name: '裤子2件360元、3件510元',
        promotionResult: 'ladderFixed',
        rulesList: [
          { piece: 2, amount: 360 },
          { piece: 3, amount: 510 }
        ],
        effectiveTimeType: 2,
        goods: ['T1011', 'T1012']
      },
      {
        id: 9,
        promotionType: 900,
        ...running,
        name: '渔夫帽清仓',
        activityPrice: 29,
        orderFixedJoinStatus: 1,
        goods: ['H1024'],
        storeId: 2
      },
      {
        id: 10,
        promotionType: 400,
        ...running,
        salesPromotionName: '会员外套满500送配饰',
        salesPromotionConditionValue: 'present',
        salesPromotionCondition: 1,
        salesPromotionConditionConfig: 500,
        salesPromotionConditionDiscount: 1,
        clientDiscountStatus: 1,
        goods: ['C1009', 'C1010'],
        giftCategories: [ACCESSORIES],
        membersOnly: true
      }
    ],
    voucherOrders: [
      {
        orderId: '7001',
        code: '100200300401',
        certificates: ['70011', '70012', '70013'].map((id) => voucher(id, '50元代金券', 50, 39.9))
      },
      { orderId: '7002', code: '100200300402', certificates: [voucher('70021', '200元代金券', 200, 168)] },
      {
        orderId: '7003',
        code: '100200300403',
        certificates: [voucher('70031', '30元代金券', 30, 19.9, today - DAY)]
      }
    ],

    documents: [],
    trades: [],
    stock: new Map(),
    movements: [],
    pointRecords: members
      .filter(({ points }) => points)
      .map(({ id, points }) => ({ sn: '', time: today - 60 * DAY, memberId: id, points, type: POINTS.OPENING })),
    balanceRecords: [],
    lastId: 5000
  }
}
