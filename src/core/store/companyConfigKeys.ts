import type { ConfigEntry } from '@/api/replies'
import { Constants } from '@/core/base/constants'
import { fromJson } from '@/core/base/text'

/*
 * Every setting of a company that the till reads, with the test that belongs to it. The backend keeps them all as text.
 * Read them through companySetting; what a screen has just asked the backend for, through settingIn. Rules in core/trade
 * are given what they need as plain values.
 */

type Value = ConfigEntry['configValue']

const flag = (value: Value) => Number(value) === 1
const flagUnlessAbsent = (value: Value) => (value === null || value === undefined ? true : flag(value))
const anyNumberButZero = (value: Value) => Boolean(Number(value))
const limit = (value: Value) => (value === null || value === undefined || value === '' ? '' : Number(value))

const record = <T extends object>(value: Value): Partial<T> => fromJson<T>(value) ?? {}

interface GoodsNumberRule {
  /** 1 on, 2 off. */
  enable: number
  prefix: string
  /** Digits after the prefix. */
  length: number
}

export const COMPANY_CONFIG_KEYS = {
  /** Article numbers of new goods come from the backend. */
  goodsSngennerator(value: Value): GoodsNumberRule {
    const { enable, prefix = '', length = 1 } = record<GoodsNumberRule>(value)
    return { enable: flag(enable) ? 1 : 2, prefix, length }
  },
  /** A sale may go to the walk-in customer. */
  orderIndividualTraveler: anyNumberButZero,
  /** The member a sale starts with: none (""), the walk-in customer, the first or the last one. */
  orderDefaultClient: (value: Value) => String(value ?? 'anonymous') as '' | 'anonymous' | 'first' | 'last',
  /** The salesperson a document starts with: 1 the member's, 2 who is signed in, 3 the last one. */
  orderDefaultSaler: (value: Value) => String(value || Constants.ORDER_DEFAULT_SALER) as '1' | '2' | '3',
  /** A scanned payment code settles the sale. */
  fastPayment: (value: Value) => value === '1',
  /** Sales may take stock below zero. Transfers have a test of their own: see companySettings. */
  saleNegativeStore: flagUnlessAbsent,
  overReturnTipAvailable: flagUnlessAbsent,
  returnGoodValidDay: (value: Value) => Number(value ?? 7),
  /** Stock warning limits of new goods, "" for none. */
  warnNumberTop: limit,
  warnNumberLow: limit,
  /** Stock moves when it is shipped, not when it is sold. */
  woutOrWinStore: flag,
  /** Which stock figure counts; read it through stockBasis. */
  storedNumberJudgeWay: (value: Value) => String(value ?? '') as '' | 'availableNumber' | 'currentNumber',
  /** SKUs may have prices of their own. */
  differentSkuPrice: flag,
  /** Members pay the price for their category. Wins over the next. */
  clientItemPriceStatus: flag,
  /** Members pay the price of the price type that they were given. */
  clientApplyPriceStatus: flag,
  /** What the company calls the retail price. */
  retailPriceCustomName: (value: Value) => String(value || '零售价'),
  /** The backend works out how much of a balance a sale may use. */
  clientBalanceUseRestrict: anyNumberButZero,
  /** Paying with a balance takes its password. */
  clientBalancePayVerify: anyNumberButZero,
  /** Points and coupons exclude each other. */
  notUsePointsWithCoupons: anyNumberButZero,
  /** Goods of a sales promotion can be paid with points. */
  notUsePoints(value: Value) {
    const enable = record<{ salesPromotion?: { enable?: number | string | null } }>(value).salesPromotion?.enable
    return enable !== undefined && Number(enable) === 0
  },
  /** Recharges bring gift amounts. */
  discountAndGiftAmountState: flag,
  /** A document may have several salespeople. */
  saleMultiSelectSaler: flag,
  /** Of members who haven't chosen one; "" where the company has none. */
  defaultBalancePassword: (value: Value) => String(value ?? ''),
  /** Sending money back to the customer's wallet takes the login password. */
  refundValidPasswordConfig: flag,
  /** The register shows who has just joined by the member code. */
  newRegisterMemberTipsShow: flag,
  /** Members may share a name; their phone number then tells them apart. */
  clientRepeatableName: flag,
  requireClientCellphone: flag,
  /** Transfers offer the warehouses of all shops. */
  noReadStoreTransferViewAcc: flag
}

export type CompanyConfigKey = keyof typeof COMPANY_CONFIG_KEYS
export type CompanySetting<K extends CompanyConfigKey> = ReturnType<(typeof COMPANY_CONFIG_KEYS)[K]>

export const entryIn = (list: readonly ConfigEntry[] | null | undefined, key: CompanyConfigKey): Value =>
  list?.find(({ configKey }) => configKey === key)?.configValue

export const settingIn = <K extends CompanyConfigKey>(list: readonly ConfigEntry[] | null | undefined, key: K) =>
  COMPANY_CONFIG_KEYS[key](entryIn(list, key)) as CompanySetting<K>
