import { computed, ref, shallowRef } from 'vue'
import { outStoreByOneTime } from '@/api/register'
import type { Id } from '@/api/replies'
import { clearMemory } from '@/core/base/clearing'
import { SETTLEMENT_METHOD } from '@/core/base/constants'
import { setLog } from '@/core/base/log'
import { showSuccess } from '@/core/base/messages'
import { money } from '@/core/base/money'
import { useRetailCashierConfig } from '@/core/store/cashierConfig'
import { companySetting } from '@/core/store/companySettings'
import { includeAuthority } from '@/core/store/rights'
import { withoutSold } from '@/core/trade/cart'
import type { PayAmountLine } from '@/core/trade/payments'
import type { Cart } from '../cart'
import type { Life } from '../life'
import type { SaleMember } from '../member'
import { flushPriceChangeLog } from '../priceChangeLog'
import type { RfidReading } from '../rfid/reading'
import type { SentPayment } from '../sentPayment'
import type { Settlement } from '../settlement/settlement'
import { useTicket } from './ticket'
import { announceAmount } from './voice'

/** What the cashier chooses in the popup, never to be asked again. */
type PrintChoice = 'auto' | 'off'

export const onlineLine = (lines: PayAmountLine[]) =>
  lines.find(({ payType, amount }) => payType === SETTLEMENT_METHOD.ONLINE_PAY && money(amount).gt(0))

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

/** What follows a paid sale, however it was paid: the till is ready for the next one, and there may be a ticket. */
export function useSoldSale({
  cart,
  member,
  settlement,
  rfid,
  life
}: {
  cart: Cart
  member: SaleMember
  settlement: Settlement
  rfid: RfidReading
  life: Life
}) {
  const { getRetailCashierConfig, onSaveUserConfig } = useRetailCashierConfig()
  const ticket = useTicket()
  const successPopupVisible = ref(false)
  /** For the popup that offers its ticket. */
  const paidSale = shallowRef<{ ordersSn: string; payAmountList: PayAmountLine[]; clientId?: Id }>({
    ordersSn: '',
    payAmountList: []
  })

  function offerTicket({ amount, payAmountList, clientDetail, ordersSn = '' }: SentPayment) {
    const done = `收银成功:  ￥${amount}`
    paidSale.value = { ordersSn, payAmountList, clientId: clientDetail.id }
    const { showPrintPopup } = getRetailCashierConfig()
    if (showPrintPopup === 'tip') successPopupVisible.value = true
    else if (showPrintPopup === 'auto') ticket.printTicket(ordersSn, `${done}，正在打印小票...`)
    else showSuccess(done, 3500)
  }

  /** What the cashier has begun since the payment was sent stays. */
  function clearSold({ cartList, clientDetail, orderDetail }: SentPayment, isOnShow: boolean) {
    const remember = () => Promise.allSettled([member.saveLastClient(clientDetail), member.saveLastSaler(orderDetail)])
    const rest = isOnShow ? withoutSold(cart.cartList.value, cartList) : []
    if (isOnShow && !rest.length) return void life.finish(remember)
    void remember()
    if (!isOnShow) return
    settlement.closeSalesForm(true)
    life.goOnWith(rest)
    // Their balance and points are no longer what they were.
    void settlement.refreshClientInfo(false).catch(() => {})
  }

  async function closePopup(choice?: PrintChoice) {
    successPopupVisible.value = false
    if (choice && includeAuthority('wholesaleOrderPrint'))
      await onSaveUserConfig({ ...getRetailCashierConfig(), showPrintPopup: choice }).catch(() => {})
  }

  return {
    successPopupVisible,
    paidSale,
    printingOrder: computed(() => ticket.isPrinting(paidSale.value.ordersSn)),

    sold(payment: SentPayment, isOnShow: boolean) {
      const { ordersSn = '', amount, cartList, clientDetail } = payment
      const orderDetail = { ...payment.orderDetail, finalTotalAmount: amount }
      // What was changed since belongs to the sale that is at the till now.
      if (isOnShow) flushPriceChangeLog({ ordersSn, orderDetail, clientDetail, cartList })
      rfid.sold(payment, isOnShow)
      clearSold(payment, isOnShow)
      clearMemory()
      const online = onlineLine(payment.payAmountList)
      if (online) {
        announce(payment, online.amount)
        ship(ordersSn)
      }
      offerTicket(payment)
    },

    /** 打印小票 */
    printTicket: (choice?: PrintChoice) => void (ticket.printTicket(paidSale.value.ordersSn) && closePopup(choice)),
    /** 返回收银 */
    saleFinishHandler: closePopup
  }
}
