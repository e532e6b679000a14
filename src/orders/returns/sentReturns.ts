import { perUser } from '@/core/base/storage'
import { appStore } from '@/core/store'

/** A return that was sent. Until it is answered it may have been booked, over reloads too. */
export interface SentReturn {
  /** The sale that goods come back from; "" of a return of its own. */
  saleSn: string
  /** In ms. */
  time: number
  amount: string
  /** Money goes back, or comes in. */
  refundStatus: boolean
  /** Of a customer who confirms on the phone: the trade can be asked about. */
  tradeSn?: string
  ordersSn?: string
}

const store = perUser<SentReturn[]>('sentReturns')
const userId = () => appStore.state.user.userLoginInfo?.userVO?.id ?? ''
const isSame = (one: SentReturn, other: SentReturn) => one.saleSn === other.saleSn && one.time === other.time

const listed = () => {
  const held = store.get(userId())
  return Array.isArray(held) ? held : []
}

export const sentReturns = {
  of: (saleSn: string) => listed().filter((one) => one.saleSn === saleSn),
  /** As it stands now; also what has become known of it since. */
  note: (sent: SentReturn) => store.set(userId(), [...listed().filter((one) => !isSame(one, sent)), sent]),
  forget: (sent: SentReturn) =>
    store.set(
      userId(),
      listed().filter((one) => !isSame(one, sent))
    )
}
