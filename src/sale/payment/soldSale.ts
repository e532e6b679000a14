import { computed, ref, shallowRef } from 'vue'
import type { Id } from '@/api/replies'
import { clearMemory } from '@/core/base/host/clearing'
import { isSameId } from '@/core/base/ids'
import { showAlert, showSuccess } from '@/core/base/messages'
import { money } from '@/core/base/money'
import { CHOICE_NOT_SAVED, useRetailCashierConfig } from '@/core/store/cashierConfig'
import { mayOrTell } from '@/core/store/rights'
import { withoutSold } from '@/core/trade/cart'
import type { PayAmountLine } from '@/core/trade/payments'
import type { CartLine } from '@/core/trade/types'
import { momentOf } from '@/payments/sentKinds'
import { useTicket } from '@/payments/ticket'
import type { Settled } from '../bundles/settled'
import { flushPriceChangeLog } from '@/terms/priceChangeLog'
import { tellBalancesChanged } from '@/widgets/members/refreshBalance'
import type { SentPayment } from './sentPayment'

/** What the cashier chooses in the popup, never to be asked again. */
type PrintChoice = 'auto' | 'off'

/** To have read that a sale is paid, in ms. */
const LONG_ENOUGH = 2000

const piecesOf = ({ skuList }: CartLine) => skuList.reduce((count, { quantity }) => count + quantity, 0)

/** What a paid sale means for the till: it is ready for the next one, and there may be a ticket. */
export function useSoldSale({ identity, cart, customer, customerChoice, vouchers, settlement, rfid, life }: Settled) {
  const { getRetailCashierConfig, saveBesideSale } = useRetailCashierConfig()
  const ticket = useTicket()
  const successPopupVisible = ref(false)
  /** For the popup that offers its ticket. */
  const paidSale = shallowRef<{ ordersSn: string; payAmountList: PayAmountLine[]; clientId?: Id }>({
    ordersSn: '',
    payAmountList: []
  })

  function offerTicket({ amount, payAmountList, clientDetail, ordersSn = '' }: SentPayment) {
    const done = `收银成功:  ￥${amount}`
    const at = Date.now()
    /** A printer that is quick, or off, leaves no time to read it. */
    const sayDone = () => void (Date.now() - at < LONG_ENOUGH && showSuccess(done, 3500))
    paidSale.value = { ordersSn, payAmountList, clientId: clientDetail.id }
    const { showPrintPopup } = getRetailCashierConfig()
    if (showPrintPopup === 'tip') successPopupVisible.value = true
    else if (showPrintPopup !== 'auto' || !ticket.printTicket(ordersSn, `${done}，正在打印小票...`, sayDone)) sayDone()
  }

  /** The goods that were sent leave the till; what was added since is another sale of the same customer. */
  function clearBooked({ cartList }: SentPayment, remember?: () => Promise<unknown>) {
    const rest = () => withoutSold(cart.cartList.value, cartList)
    if (!rest().length) return void life.finish(remember)
    void remember?.()
    // The discount on the whole order ends with its form.
    settlement.closeSalesForm()
    life.goOnWith(rest())
    // The customer's balance and points are no longer what they were.
    tellBalancesChanged()
  }

  /** What was booked isn't what the customer takes along: the cart was changed, or held, after the payment was sent. */
  function tellDifference(payment: SentPayment, before: CartLine[]) {
    const { amount, heldAmount, cartList, ordersSn = '' } = payment
    const booked = `${momentOf(payment)}已入账，单据${ordersSn}。`
    const pieces = withoutSold(cartList, before).reduce((count, line) => count + piecesOf(line), 0)
    if (heldAmount) {
      const left = money(heldAmount).minus(money(amount))
      const rest = left.lt(0) ? `多收￥${left.neg().toFixed(2)}，请核对后退还` : `还需向顾客收取￥${left.toFixed(2)}`
      return showAlert(`${booked}之后挂单的金额为￥${heldAmount}，${rest}。`)
    }
    const gone = pieces ? `其中${pieces}件商品在付款后已从购物车移除，请核对，需要时办理退货。` : ''
    const due = settlement.amounts.finalTotalAmount.value
    const added = cart.isEmpty.value ? '' : `之后添加的商品尚未收款，还需收取￥${due}。`
    if (gone || added) showAlert(booked + gone + added)
  }

  /** Somebody else is served by now, or the same customer again. */
  function clearElsewhere({ clientDetail, vouchers: used = [] }: SentPayment) {
    vouchers.drop(used)
    const { id } = customer.clientDetail.value
    if (id && isSameId(id, clientDetail.id)) tellBalancesChanged()
  }

  function closePopup(choice?: PrintChoice) {
    successPopupVisible.value = false
    if (choice && mayOrTell('wholesaleOrderPrint', CHOICE_NOT_SAVED))
      void saveBesideSale({ ...getRetailCashierConfig(), showPrintPopup: choice })
  }

  return {
    successPopupVisible,
    paidSale,
    printingOrder: computed(() => ticket.isPrinting(paidSale.value.ordersSn)),
    clearBooked,

    sold(payment: SentPayment) {
      const { ordersSn = '', amount, cartList, clientDetail } = payment
      const remember = () =>
        Promise.allSettled([
          customerChoice.saveLastMember(clientDetail),
          customerChoice.saveLastSaler(payment.orderDetail)
        ])
      if (identity.isAtTill(payment.recordId)) {
        const orderDetail = { ...payment.orderDetail, finalTotalAmount: amount }
        flushPriceChangeLog({ ordersSn, orderDetail, clientDetail, cartList })
        rfid.sold(payment)
        const before = cart.cartList.value
        clearBooked(payment, remember)
        tellDifference(payment, before)
      } else {
        void remember()
        clearElsewhere(payment)
        if (payment.heldAmount) tellDifference(payment, payment.cartList)
      }
      clearMemory()
      offerTicket(payment)
    },

    /** 打印小票 */
    printTicket: (choice?: PrintChoice) => void (ticket.printTicket(paidSale.value.ordersSn) && closePopup(choice)),
    /** 返回收银 */
    saleFinishHandler: closePopup
  }
}
