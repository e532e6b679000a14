import type { Endpoints, OpenEndpoints } from '../http.ts'
import { account } from './account.ts'
import { attributes } from './attributes.ts'
import { balancePasswords } from './balancePasswords.ts'
import { categories } from './categories.ts'
import { company } from './company.ts'
import { coupons } from './coupons.ts'
import { documents } from './documents.ts'
import { goods } from './goods.ts'
import { goodsEditing } from './goodsEditing.ts'
import { goodsList } from './goodsList.ts'
import { goodsPrices } from './goodsPrices.ts'
import { images } from './images.ts'
import { labelGoods } from './labelGoods.ts'
import { memberEditing } from './memberEditing.ts'
import { memberLevels } from './memberLevels.ts'
import { memberMoney } from './memberMoney.ts'
import { memberRecords } from './memberRecords.ts'
import { members } from './members.ts'
import { purchases } from './purchases.ts'
import { reports } from './reports.ts'
import { printing } from './printing.ts'
import { reportExport } from './reportExport.ts'
import { register } from './register.ts'
import { returns } from './returns.ts'
import { sales } from './sales.ts'
import { openSession, session } from './session.ts'
import { soldOrders } from './soldOrders.ts'
import { stock } from './stock.ts'
import { suppliers } from './suppliers.ts'
import { tagSystem } from './tagSystem.ts'
import { undoing } from './undoing.ts'
import { vouchers } from './vouchers.ts'

/** What anybody may ask. */
export const openEndpoints: OpenEndpoints = openSession

/** What only those who are signed in may ask. */
export const endpoints: Endpoints = {
  ...session,
  ...printing,
  ...company,
  ...attributes,
  ...categories,
  ...goods,
  ...goodsList,
  ...goodsEditing,
  ...goodsPrices,
  ...members,
  ...memberEditing,
  ...memberLevels,
  ...memberMoney,
  ...memberRecords,
  ...register,
  ...coupons,
  ...sales,
  ...returns,
  ...documents,
  ...soldOrders,
  ...undoing,
  ...tagSystem,
  ...vouchers,
  ...balancePasswords,
  ...account,
  ...images,
  ...labelGoods,
  ...reports,
  ...purchases,
  ...reportExport,
  ...stock,
  ...suppliers
}
