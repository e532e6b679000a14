import { newShop } from './seed.ts'
import type { Shop } from './types.ts'

interface Registration {
  /** The company's number, and its owner's. */
  id: number
  cellphone: string
  comName: string
  realName: string
  /** The password's digest. */
  password: string
  trade: Shop['trade']
}

/** A company on the day it registers: one shop, its owner, and nothing yet to sell or anybody to sell it to. */
export function newCompany({ id, cellphone, comName, realName, password, trade }: Registration): Shop {
  const model = newShop()
  const [store] = model.stores
  const [warehouse] = model.warehouses
  const [owner] = model.users
  return {
    ...model,
    company: { id, comName, phone: cellphone, createTime: Date.now() },
    trade,
    settings: {},
    ticketCodes: [],
    stores: [{ ...store!, storeName: '默认门店', phone: cellphone, address: '' }],
    warehouses: [{ ...warehouse!, name: '默认仓库', administratorId: id }],
    users: [{ ...owner!, id, userName: cellphone, cellphone, realName, password, settings: {} }],
    accounts: model.accounts.filter(({ storeId }) => !storeId),
    brands: [],
    categories: model.categories.slice(0, 1),
    priceTypes: [],
    suppliers: [],
    goods: [],
    prices: [],
    memberLevels: model.memberLevels.slice(0, 1),
    memberLevelRules: [],
    memberCategories: model.memberCategories.slice(0, 1),
    members: [],
    couponOffers: [],
    rechargeOffers: [],
    pointRecords: [],
    coupons: [],
    promotions: [],
    voucherOrders: []
  }
}
