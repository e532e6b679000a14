import { outStoreByOneTime } from '@/api/register'
import { setLog } from '@/core/base/log'
import { money } from '@/core/base/money'
import { phoneLine } from '@/core/trade/payments'
import { companySetting } from '@/core/store/companySettings'
import { reportRfidUnicodes } from '@/devices/rfid/reports'
import { announceAmount } from '@/payments/voice'
import type { SentPayment } from './sentPayment'

/** Nobody wants to hear of yesterday's money. */
const NEWS = 5 * 60_000

/** The remote log numbers what becomes of the voice: spoken, then failed, then silent. */
const firstNote = ({ isQuick, tradeSn }: SentPayment) => (isQuick ? (tradeSn ? 1 : 4) : tradeSn ? 10 : 7)

function announce(payment: SentPayment, amount: string) {
  const { ordersSn } = payment
  const note = (place: number, more?: object) =>
    setLog(`audioStart-${firstNote(payment) + place}`, '', { ordersSn, ...more })
  note(0)
  announceAmount(amount, {
    failed: (errorMsg) => note(1, { errorMsg }),
    silent: (why) => note(2, why)
  })
}

/** Members' goods that left the shop with them don't wait for the warehouse. */
function ship(ordersSn: string) {
  const woutOrWinStore = companySetting('woutOrWinStore')
  if (ordersSn.startsWith('PF') && woutOrWinStore) void outStoreByOneTime({ ordersSn })
  else setLog('checkWoutOrWinStoreStatus-1', '', { ordersSn, woutOrWinStore })
}

/** What a paid document brings with it, whatever is at the till by now. */
export function followDocument(payment: SentPayment) {
  const { ordersSn = '', time, soldTags = [], payAmountList } = payment
  void reportRfidUnicodes('sale', ordersSn, soldTags)
  const online = phoneLine(payAmountList)
  if (!online || money(online.amount).isZero()) return
  if (Date.now() - time < NEWS) announce(payment, online.amount)
  ship(ordersSn)
}
