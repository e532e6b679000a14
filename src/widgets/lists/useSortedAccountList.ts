import { getAccountListSelect, type SettlementAccount } from '@/api/company'
import type { Id } from '@/api/replies'
import { isSameId } from '@/core/base/ids'
import { methodTraits, type SettlementMethod } from '@/core/trade/paymentKinds'
import { appStore } from '@/core/store'
import { useSearchedList } from './useSearchedList'

interface Order {
  storeId?: Id
  clientId?: Id
  /** Settlement methods to leave out. */
  filterOptions?: SettlementMethod[]
  /** Given: the accounts of this shop first, then all others, whatever the document. */
  comStore?: Id | null
}

/** Accounts in the order in which a cashier looks for them: balance, this shop's, shared ones, other shops'. */
export function sortAccountList({
  storeId = 0,
  clientId = 0,
  filterOptions = [],
  comStore
}: Order = {}): SettlementAccount[] {
  const accounts = appStore.state.user.accountList
  const balance = accounts.filter(({ settlementMethod }) => methodTraits(settlementMethod).isBalance).slice(-1)
  const others = accounts.filter(({ settlementMethod }) => !methodTraits(settlementMethod).isBalance)
  const isShared = (account: SettlementAccount) => !account.storeId
  const ofShop = (shop?: Id | null) => (shop ? others.filter((account) => isSameId(account.storeId, shop)) : [])
  const shared = others.filter(isShared)
  if (comStore !== undefined) {
    const elsewhere = others.filter(
      (account) => !isShared(account) && !(comStore && isSameId(account.storeId, comStore))
    )
    return [...balance, ...ofShop(comStore), ...shared, ...elsewhere]
  }
  const sorted = storeId
    ? [...ofShop(storeId), ...shared]
    : [...shared, ...others.filter((account) => !isShared(account))]
  // A balance can only be spent by a member.
  return [...(clientId ? balance : []), ...sorted].filter(
    ({ settlementMethod }) => !filterOptions.includes(settlementMethod)
  )
}

/** The sorted accounts of the register, and the paged search over all accounts for filters. */
export function useSortedAccountList() {
  const accounts = useSearchedList(getAccountListSelect)
  return {
    select: accounts.select,
    pagination: accounts.pagination,
    list: accounts.list,
    gettingAccountList: accounts.loading,
    getAccountListFail: accounts.fail,
    nomore: accounts.finished,
    searchValue: accounts.searchKey,
    getAccountListSelectJSON(key = accounts.searchKey.value) {
      accounts.searchKey.value = key
      return accounts.more()
    },
    searchAccountList: accounts.search,
    sortAccountList
  }
}
