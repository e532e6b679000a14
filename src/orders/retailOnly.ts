import { SOURCE_TERMINAL } from '@/core/base/constants'
import { perUser } from '@/core/base/kept/storage'
import { appStore } from '@/core/store'
import { currentUserId } from '@/core/store/userSettings'

export type RetailOnly = typeof SOURCE_TERMINAL.RETAIL | ''

const preferences = perUser<RetailOnly>('orderSourceTerminal')
/** Companies that are older have always seen only what was sold at this till. */
const ALL_SINCE = new Date(2022, 5, 18).getTime()

export const keepRetailOnly = (value: RetailOnly) => preferences.set(currentUserId(), value)

/** Whether this user's lists show only what was sold at this till: the same on each of them. */
export function retailOnly(): RetailOnly {
  const kept = preferences.get(currentUserId())
  if (kept !== undefined) return kept || ''
  const isOlder = (appStore.state.user.userLoginInfo?.companyVO?.createTime ?? 0) < ALL_SINCE
  const value = isOlder ? SOURCE_TERMINAL.RETAIL : ''
  keepRetailOnly(value)
  return value
}
