import { getAllAccount } from '@/api/company'
import { answered } from './answered'
import { listModule } from './listModule'

/** The settlement accounts that this shop may use in the till, in its order. */
export const retailAccounts = async (cache: boolean) => {
  const query = { retailDisplayState: 1, retailSort: true, filterComStore: 1, queryImages: true } as const
  const reply = await answered(getAllAccount(query, cache))
  return Array.isArray(reply?.rows) ? reply.rows : undefined
}

/** Settlement accounts for all screens but the register, which has its own list in the module user. */
export const account = listModule('accountList', 'getAllAccount', 'setAccountList', (cache = false) =>
  retailAccounts(cache)
)
