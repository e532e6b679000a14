import { createHash } from 'node:crypto'
import { allRights, rights } from './rights.ts'
import type { Goods, Member, Shop, User } from './types.ts'

/** The company's number, the same in every browser profile. */
export const COMPANY = 1001
const DAY = 86_400_000
const PICTURES = '/sandbox/pictures'

/** What the app sends instead of a password. */
export const digest = (password: string) => createHash('sha256').update(password).digest('hex').toUpperCase()
const PASSWORD = digest('Shop1234')

const named = (names: string, first = 1) =>
  names.split(' ').map((name, index) => ({ id: first + index, name, isShow: 1, showOrder: (index + 1) * 10 }))

const COLORS: Record<string, string> = {
  白色: 'ffffff',
  黑色: '2b2b2e',
  灰色: '9aa0a6',
  藏青: '2a3a5e',
  雾蓝: '8fb0cf',
  卡其: 'c3a878',
  军绿: '66704a',
  酒红: '8a2f3c',
  粉色: 'eeb4bd',
  杏色: 'ecdcc0'
}
const SIZES = ['S M L XL XXL', '28 29 30 31 32 33', '35 36 37 38 39 40 41 42 43 44', '110 120 130 140 150']

/** Name, category, season, brand, colours, first and last size, cost, price, picture. */
const GOODS = `
纯棉圆领短袖 T恤 夏季 木棉 白色/黑色/雾蓝 S-XXL 26 79 tee
落肩印花短袖 T恤 夏季 南风 白色/杏色 S-XL 32 99 tee
冰丝条纹短袖 T恤 夏季 木棉 藏青/灰色 M-XXL 35 109 tee
亚麻翻领衬衫 衬衫 春季 南风 白色/卡其 S-XL 68 189 shirt
免烫商务衬衫 衬衫 四季 木棉 白色/雾蓝 M-XXL 72 199 shirt
牛津纺长袖衬衫 衬衫 秋季 木棉 雾蓝/粉色 S-XL 65 179 shirt
羊毛混纺开衫 外套 秋季 南风 杏色/酒红 S-L 118 329 coat
短款牛仔外套 外套 春季 北巷 藏青 S-XL 105 299 coat
双面呢大衣 外套 冬季 南风 卡其/黑色 S-L 320 899 coat
轻薄羽绒服 外套 冬季 北巷 黑色/军绿/酒红 M-XXL 198 599 coat
直筒牛仔裤 裤子 四季 北巷 藏青/黑色 28-33 78 229 trousers
九分西装裤 裤子 四季 木棉 黑色/灰色 28-32 69 199 trousers
束脚运动裤 裤子 春季 北巷 灰色/黑色 S-XL 52 149 trousers
高腰百褶裙 裙装 春季 南风 灰色/酒红 S-L 62 189 skirt
碎花雪纺连衣裙 裙装 夏季 南风 粉色/雾蓝 S-L 88 269 dress
针织修身连衣裙 裙装 秋季 南风 黑色/杏色 S-L 96 289 dress
复古小白鞋 女鞋 四季 轻步 白色 35-39 85 239 shoe
软底乐福鞋 女鞋 春季 轻步 黑色/杏色 35-39 92 259 shoe
英伦马丁靴 女鞋 冬季 轻步 黑色 35-40 138 399 boot
网面跑步鞋 男鞋 四季 轻步 黑色/灰色 39-44 110 319 shoe
头层牛皮皮鞋 男鞋 四季 轻步 黑色 39-43 156 459 shoe
儿童印花卫衣 童装 秋季 木棉 粉色/雾蓝 110-150 42 129 shirt
帆布托特包 配饰 四季 北巷 杏色/黑色 均码 28 89 bag
棉麻渔夫帽 配饰 夏季 北巷 卡其 均码 16 49 hat
中筒棉袜三双装 配饰 四季 木棉 均色 均码 9 29 sock`

const CATEGORIES = { 服装: 'T恤 衬衫 外套 裤子 裙装 童装', 鞋靴: '女鞋 男鞋', 配饰: '' }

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

/** With its check digit. */
function barcode(number: number) {
  const digits = `690${String(number).padStart(9, '0')}`
  const sum = [...digits].reduce((total, digit, place) => total + Number(digit) * (place % 2 ? 3 : 1), 0)
  return digits + ((10 - (sum % 10)) % 10)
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
    settings: {},
    ...more
  }
}

/** A clothing and shoe shop on the day it opens: all its records, and nothing bought or sold yet. */
export function newShop(): Shop {
  const today = Date.now()
  const brands = named('木棉 南风 北巷 轻步')
  const seasons = named('四季 春季 夏季 秋季 冬季')
  const idOf = (list: { id: number; name: string }[], name?: string) => list.find((row) => row.name === name)?.id

  const colors = [
    { id: 0, name: '均色', status: 1, colorGroupId: 1 },
    ...named(Object.keys(COLORS).join(' ')).map((row) => ({ ...row, status: 1, colorGroupId: row.id < 4 ? 1 : 2 })),
    { id: 20, name: '荧光绿', status: 0, colorGroupId: 2 }
  ]
  const sizes = [
    { id: 0, name: '均码', status: 1, sizeGroupId: 1 },
    ...SIZES.flatMap((names, group) =>
      named(names, 1 + group * 20).map((row) => ({ ...row, status: 1, sizeGroupId: group + 1 }))
    )
  ]

  const categories = [{ id: -1, pid: 0, name: '未分类', level: 1, isLeaf: 1, ifShow: 1, showOrder: 0 }]
  const addCategory = (name: string, pid: number, isLeaf: number) => {
    const id = categories.length
    categories.push({ id, pid, name, level: pid ? 2 : 1, isLeaf, ifShow: 1, showOrder: id * 10 })
    return id
  }
  for (const [name, below] of Object.entries(CATEGORIES)) {
    const pid = addCategory(name, 0, below ? 0 : 1)
    for (const child of below.split(' ').filter(Boolean)) addCategory(child, pid, 1)
  }

  const goods = GOODS.trim()
    .split('\n')
    .map((line, index): Goods => {
      const [name = '', category, season, brand, colorNames = '', sizeRange = '', cost, price, shape] = line.split(' ')
      const id = index + 1
      const itsColors = colors.filter((color) => colorNames.split('/').includes(color.name))
      const [from, to = from] = sizeRange.split('-').map((size) => sizes.findIndex((row) => row.name === size))
      const itsSizes = sizes.slice(from, to! + 1)
      const skus = itsColors.flatMap((color) =>
        itsSizes.map((size) => ({ colorId: color.id, colorName: color.name, sizeId: size.id, sizeName: size.name }))
      )
      const pictures = itsColors.map((color, place) => ({
        id: id * 10 + place,
        imgUrl: `${PICTURES}/${shape}-${COLORS[color.name] ?? 'c9ced4'}.svg`,
        type: place ? 2 : 1
      }))
      return {
        id,
        name,
        goodsSn: `${shape?.[0]?.toUpperCase()}${1000 + id}`,
        barCode: barcode(id * 1000),
        factoryPrice: Number(cost),
        retailPriceArea: Number(price),
        tradePrice: Math.round(Number(price) * 0.6),
        categoryId: idOf(categories, category) ?? -1,
        colorIds: itsColors.map((color) => color.id).join(),
        sizeIds: itsSizes.map((size) => size.id).join(),
        unit: shape === 'shoe' || shape === 'boot' ? '双' : '件',
        supplierId: (idOf(brands, brand) ?? 1) % 3 || 3,
        blandId: idOf(brands, brand),
        seasonId: idOf(seasons, season),
        materialId: 1 + (index % 4),
        styleId: 1 + (index % 3),
        warnNumberLow: 2,
        warnNumberTop: 200,
        imgUrl: pictures[0]?.imgUrl,
        isOnSale: 1,
        showOrder: 100,
        packetNumber: 1,
        skus: skus.map((sku, place) => ({
          ...sku,
          id: id * 100 + place,
          goodId: id,
          skuBarCode: barcode(id * 1000 + place + 1)
        })),
        pictures,
        hiddenColors: [],
        hiddenSizes: [],
        createTime: today - (90 - id) * DAY
      }
    })

  const memberLevels = [
    { id: 1, name: '普通会员', discount: 100, pointTimes: 1, isDefault: 1, showOrder: 0 },
    { id: 2, name: '银卡会员', discount: 95, pointTimes: 1, isDefault: 0, showOrder: 10 },
    { id: 3, name: '金卡会员', discount: 90, pointTimes: 1.5, isDefault: 0, showOrder: 20 },
    { id: 4, name: '钻石会员', discount: 85, pointTimes: 2, isDefault: 0, showOrder: 30 }
  ]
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
        points: Number(points),
        principal: 0,
        gift: 0
      }
    })

  const soon = today + 60 * DAY
  const running = { startTime: today - 20 * DAY, endTime: soon }
  const coupon = (
    couponId: number,
    memberId: number,
    couponName: string,
    benifitAmount: number,
    minConsume: number
  ) => ({
    couponCode: `YH${memberId}${couponId}`,
    couponId,
    memberId,
    couponName,
    promotionType: 'reduce',
    benifitAmount,
    minConsume,
    validBegin: today - 10 * DAY,
    validEnd: soon,
    isUseOfflineStore: 1,
    isUseWechatShop: 1,
    superimposed: 1,
    statues: 1
  })

  return {
    company: {
      id: COMPANY,
      comName: '青禾服饰',
      phone: '028-85550101',
      address: '成都市锦江区春熙路88号',
      createTime: today - 800 * DAY
    },
    settings: {
      orderIndividualTraveler: '1',
      orderDefaultClient: 'anonymous',
      orderDefaultSaler: '2',
      fastPayment: '1',
      saleNegativeStore: '1',
      overReturnTipAvailable: '1',
      returnGoodValidDay: '7',
      warnNumberTop: '200',
      warnNumberLow: '2',
      goodsSngennerator: '{"enable":1,"prefix":"Q","length":5}',
      clientItemPriceStatus: '1',
      saleMultiSelectSaler: '1',
      newRegisterMemberTipsShow: '1',
      discountAndGiftAmountState: '1'
    },
    receiptCodes: [
      {
        type: 1,
        qrcodeText: '/tms/static/view#/offlineOrderDetail',
        description: '扫码查看电子小票',
        slogan: '谢谢惠顾，欢迎再来',
        enable: 1,
        orderEnable: 1,
        shopPostEnable: 1,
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
      { id: 4, storeId: 1, name: '旧仓库', status: 0, showOrder: 40, remark: '已停用' }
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
      person(2, '周婷', [2]),
      person(3, '王磊', [3], { smsLogin: true, allStores: true })
    ],
    accounts: [
      { id: 1, name: '现金', settlementMethod: 'cash', storeId: 0 },
      { id: 2, name: '扫码支付', settlementMethod: 'onlinePay', storeId: 0 },
      { id: 3, name: '微信记账', settlementMethod: 'keepAccount', storeId: 0 },
      { id: 4, name: '银行卡', settlementMethod: 'keepAccount', storeId: 1 },
      { id: 5, name: '余额支付', settlementMethod: 'balance', storeId: 0 }
    ],

    colorGroups: named('基础色 流行色'),
    colors,
    sizeGroups: named('服装 裤装 鞋码 童装'),
    sizes,
    brands,
    materials: named('纯棉 羊毛 牛仔布 真皮'),
    units: named('件 双 条 套'),
    styles: named('休闲 通勤 运动'),
    seasons,
    categories,
    priceTypes: named('VIP价 内购价').map((row) => ({ ...row, type: 0, status: 1 })),
    suppliers: [
      {
        id: 1,
        supplierName: '杭州木棉服饰厂',
        handler: '钱经理',
        cellphone: '13757110001',
        discount: 100,
        showOrder: 10,
        status: 1
      },
      {
        id: 2,
        supplierName: '广州南风制衣',
        handler: '何小姐',
        cellphone: '13822220002',
        discount: 95,
        showOrder: 20,
        status: 1
      },
      {
        id: 3,
        supplierName: '温州轻步鞋业',
        handler: '叶先生',
        cellphone: '13958770003',
        discount: 100,
        showOrder: 30,
        status: 1
      },
      {
        id: 4,
        supplierName: '义乌小商品批发',
        handler: '方老板',
        cellphone: '13967990004',
        discount: 100,
        showOrder: 40,
        status: 0
      }
    ],
    goods,
    prices: goods.flatMap(({ goodsSn, retailPriceArea, factoryPrice }) => [
      { goodsSn, priceTypeId: 1, price: Math.round(Number(retailPriceArea) * 0.88) },
      { goodsSn, priceTypeId: 2, price: Math.round(Number(factoryPrice) * 1.3) },
      { goodsSn, memberCategoryId: 2, price: Math.round(Number(retailPriceArea) * 0.8) }
    ]),

    memberLevels,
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
    couponOffers: [
      { id: 1, shareTitle: '新人满100减10' },
      { id: 2, shareTitle: '生日满300减50' }
    ],
    coupons: [101, 102, 103, 106].flatMap((memberId) => [
      coupon(1, memberId, '新人满100减10', 10, 100),
      coupon(2, memberId, '生日满300减50', 50, 300)
    ]),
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
        categories: [9, 10]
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
        goods: ['B1023']
      }
    ],

    documents: [],
    trades: [],
    stock: new Map(),
    movements: [],
    pointRecords: [],
    balanceRecords: [],
    lastId: 5000
  }
}
