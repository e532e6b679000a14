import { getAllAccount } from '@/api/company'
import { listModule } from './listModule'

/** The settlement accounts that this shop may use in the till, in its order. */
export const retailAccounts = (cache: boolean) =>
  getAllAccount({ retailDisplayState: 1, retailSort: true, filterComStore: 1, queryImages: true }, cache)

/** Settlement accounts for all screens but the register, which has its own list in the module user. */
export const account = listModule(
  'accountList',
  'getAllAccount',
  'setAccountList',
  (cache = false) => retailAccounts(cache),
  (reply) => reply?.rows
)
