import type { AttributeGroup, AttributeRow, ColorRow, SizeRow } from '../../src/api/attributes.ts'
import type {
  CompanyInfo,
  SettlementAccount,
  Shop as StoreRecord,
  StorehouseOption,
  UserQrcodeShop
} from '../../src/api/company.ts'
import type { Category, CustomPrice, GoodsPicture, GoodsSku, GoodsVO, PriceType } from '../../src/api/goods.ts'
import type {
  MemberCategory,
  ClientLevel,
  ClientLevelBaseConfig,
  Coupon,
  CouponOffer,
  MemberCardChargeConfig,
  Member as MemberRecord,
  MemberTarget,
  PointBaseConfig,
  UpdownRuleInfo
} from '../../src/api/members.ts'
import type { DouYinCertificate, PointsCashOutRule, SalesPromotionDTO } from '../../src/api/register.ts'
import type { ConfigEntry, Id } from '../../src/api/replies.ts'
import type { Supplier } from '../../src/api/suppliers.ts'

/*
 * One small shop: all that the backend of one browser profile knows. Plain records look as they do on the wire.
 * What the books keep (stock, documents, points, balances) has a form of its own, with money in whole cents.
 */

export type Cents = number

/** A plain record as the app knows it, with the number that it has here. */
export type Row<T> = Omit<T, 'id'> & { id: number }

export interface Shop {
  company: Row<CompanyInfo>
  /** What the company sells, and in which way. */
  trade: { industryId?: Id; industryAttributeId?: Id; customizeIndustry?: string }
  /** Settings of the company: text by key. */
  settings: Record<string, string>
  ticketCodes: UserQrcodeShop[]
  /** The company's shops. */
  stores: Row<StoreRecord>[]
  warehouses: Warehouse[]
  roles: Role[]
  users: User[]
  accounts: Row<SettlementAccount>[]

  colorGroups: Row<AttributeGroup>[]
  colors: Row<ColorRow>[]
  sizeGroups: Row<AttributeGroup>[]
  sizes: Row<SizeRow>[]
  brands: Row<AttributeRow>[]
  materials: Row<AttributeRow>[]
  units: Row<AttributeRow>[]
  styles: Row<AttributeRow>[]
  seasons: Row<AttributeRow>[]
  /** The first is the built-in 未分类. */
  categories: Row<Category>[]
  priceTypes: Row<PriceType>[]
  suppliers: Row<Supplier>[]
  goods: Goods[]
  prices: Price[]

  memberLevels: Row<ClientLevel>[]
  memberLevelConfig: ClientLevelBaseConfig
  /** How members rise to a level, and fall from it. */
  memberLevelRules: UpdownRuleInfo[]
  memberCategories: Row<MemberCategory>[]
  members: Member[]
  /** What sales earn, and what points are worth. */
  pointRule: PointBaseConfig
  pointWorth: PointsCashOutRule
  /** Categories whose goods neither earn points nor have members' discounts. */
  categoriesWithoutPoints: number[]
  couponOffers: Row<CouponOffer>[]
  rechargeOffers: RechargeOffer[]
  coupons: MemberCoupon[]
  /** One table behind every question about promotions. */
  promotions: Promotion[]
  /** What customers have bought on the voucher platform. */
  voucherOrders: VoucherOrder[]

  documents: Document[]
  trades: Trade[]
  /** By warehouse and SKU: see stockKey. */
  stock: Map<string, Stock>
  movements: Movement[]
  pointRecords: PointRecord[]
  balanceRecords: BalanceRecord[]
  /** The last number given to a record. */
  lastId: number
}

/** A warehouse is told by its number and its shop together; shop 0 is all of them. */
export type Warehouse = Row<Omit<StorehouseOption, 'val' | 'text' | 'storeName' | 'onlyKey'>> & {
  name: string
  storeId: number
}
export type WarehouseKey = `${number}-${number}`

export interface Role {
  id: number
  name: string
  rights: readonly string[]
}

export interface User {
  id: number
  /** The account. */
  userName: string
  cellphone: string
  realName: string
  /** The password's digest. */
  password: string
  roles: number[]
  storeId: number
  /** Works with the warehouses and accounts of all shops. */
  allStores: boolean
  /** Each login needs a code by SMS. */
  smsLogin: boolean
  /** Given while money was to go back by phone. */
  wrongPasswords?: number
  status: number
  lastLoginTime?: number
  /** By key, whatever device they were saved with. */
  settings: Record<string, ConfigEntry>
}

export interface Goods extends Row<GoodsVO> {
  skus: GoodsSku[]
  /** The first is the main one. */
  pictures: GoodsPicture[]
  hiddenColors: number[]
  hiddenSizes: number[]
  createTime: number
  /** Of the collection, as the company's office has noted it: "2026" spring, "2026.5" autumn. */
  year?: string
}

/** A price besides the goods' own: for one SKU, shop, price type or member category, or several of these together. */
export interface Price extends Pick<CustomPrice, 'price'> {
  goodsSn: string
  colorId?: number
  sizeId?: number
  storeId?: number
  priceTypeId?: number
  memberCategoryId?: number
}

export interface Member extends Omit<Row<MemberRecord>, 'score' | 'banlance' | 'balance' | 'couponCount'> {
  points: number
  /** The balance: what was paid in, and what the shop added. */
  principal: Cents
  gift: Cents
  /** The password's digest, once the member has chosen one. */
  balancePassword?: string
  /** By the member-card code. */
  justJoined?: true
  registerSource?: 1
  /** What marketing has noted. */
  target?: MemberTarget
}

/** What a promotion or a coupon covers: article numbers, or categories. Without either: all goods. */
export interface Range {
  goods?: string[]
  categories?: number[]
}

/** A coupon before somebody has it. */
export type CouponKind = Omit<MemberCoupon, 'couponCode' | 'memberId'>

export interface MemberCoupon extends Coupon, Range {
  memberId: number
  /** The sale that used it. */
  usedBy?: string
}

export interface RechargeOffer extends Omit<Row<MemberCardChargeConfig>, 'couponList'> {
  coupons?: (CouponKind & { left: number })[]
}

export interface Promotion extends Row<SalesPromotionDTO>, Range {
  /** What it gives: article numbers, or categories. */
  gifts?: string[]
  giftCategories?: number[]
  /** Only there, and only for members. */
  storeId?: number
  membersOnly?: boolean
}

/** Vouchers that a customer has bought together; one shop takes them. */
export interface VoucherOrder {
  orderId: string
  code: string
  certificates: (DouYinCertificate & { usedBy?: string })[]
}

export interface Sku {
  goodsSn: string
  colorId: number
  sizeId: number
}

export interface Stock {
  onHand: number
  /** Less what is sold but not shipped yet. */
  available: number
}

interface Entry {
  /** Number of the document behind it. */
  sn: string
  time: number
}
export interface Movement extends Entry, Sku {
  warehouse: WarehouseKey
  onHand: number
  available: number
}
export interface PointRecord extends Entry {
  memberId: number
  points: number
  /** Why, as the ledger of a member's points has it. */
  type: number
}
export interface BalanceRecord extends Entry {
  memberId: number
  principal: Cents
  gift: Cents
  /** The whole balance afterwards. */
  left: Cents
}

/** 1 held, or waiting for the customer's payment; 2 valid; 9 undone. */
export type DocumentState = 1 | 2 | 9

interface Paper {
  id: number
  sn: string
  /** Grows with every change: whoever changes it must have seen the last one. */
  version: number
  state: DocumentState
  time: number
  /** Who wrote it. */
  userId: number
  remark?: string
}

interface Line extends Sku {
  id: number
  quantity: number
  price: Cents
  truePrice: Cents
  /** Percent. */
  discount: number
  amount: Cents
  trueAmount: Cents
}

export interface SaleLine extends Line {
  /** The customer brings these pieces back. */
  back: boolean
  gift: boolean
  promotion?: { type: number; id: number }
  /** What the customer pays for them once everything is taken off. */
  paid: Cents
  /** Pieces that have come back since. */
  returned: number
  /** The line of the sale that they come back from. */
  saleLineId?: number
}

/** Money that the shop receives; what it gives back is negative. */
export interface Payment {
  accountId: number
  amount: Cents
  /** Of a payment with the balance: the part that was a gift. */
  gift?: Cents
}

/** Taken off a document: a promotion, a coupon (100), points (2), a voucher (800). */
export interface Reduction {
  type: number
  id?: number
  name?: string
  amount: Cents
  couponCodes?: string[]
  /** Of vouchers: their JSON text, as it came. */
  vouchers?: string
}

/** A sale; a return, perhaps with goods taken in exchange; or, in state 1, a held order. */
export interface Sale extends Paper {
  kind: 'sale' | 'return'
  warehouse: WarehouseKey
  /** 0: no member. */
  memberId: number
  salespeople: { id: number; rate: number }[]
  lines: SaleLine[]
  reductions: Reduction[]
  wipeZero: Cents
  /** Of the whole order, in percent; the lines have it already. */
  discount?: number
  /** Negative when the shop pays. */
  due: Cents
  payments: Payment[]
  /** The goods have left the warehouse. */
  shipped: boolean
  /** The sale that a return belongs to. */
  saleSn?: string
  /** What the customer is to get back for it. */
  wanted?: { cashback: boolean; coupons: boolean }
  earned?: { receiptSn?: string; cashback: Cents; couponCodes: string[]; isWithdrawn?: boolean }
}

export interface Purchase extends Paper {
  kind: 'purchase' | 'purchaseReturn'
  warehouse: WarehouseKey
  supplierId: number
  lines: Line[]
  payments: Payment[]
}

export interface Stocktake extends Paper {
  kind: 'stocktake'
  warehouse: WarehouseKey
  /** All goods of the warehouse were counted. */
  whole: boolean
  lines: (Sku & { before: number; counted: number })[]
}

export interface Transfer extends Paper {
  kind: 'transfer'
  warehouse: WarehouseKey
  to: WarehouseKey
  lines: (Sku & { quantity: number; before: number; beforeThere: number })[]
}

export interface Recharge extends Paper {
  kind: 'recharge'
  memberId: number
  salerId: number
  amount: Cents
  /** What the shop adds. */
  gift: Cents
  /** The shop calls it a discount. */
  isDiscount?: boolean
  /** What an offer brings besides. */
  points?: number
  coupons?: MemberCoupon[]
  payments: Payment[]
}

export type Document = Sale | Purchase | Stocktake | Transfer | Recharge

/** A scan payment. The customer's code decides how it ends. */
export interface Trade {
  sn: string
  documentSn: string
  amount: Cents
  status: 'wait' | 'success' | 'fail' | 'close'
}
