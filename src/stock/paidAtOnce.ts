import { type Amount } from '@/core/base/money'
import { userSetting } from '@/core/store/userSettings'

/** What counts as paid when a purchase is booked: all of it, where the user has switched off that nothing is. */
export function paidAtOnce(total: Amount): Amount {
  const { zeroPaid } = userSetting<{ zeroPaid?: unknown }>('businessConfig') ?? {}
  return zeroPaid !== undefined && Number(zeroPaid) === 0 ? total : 0
}
