import { debounce } from 'es-toolkit'
import { ref, shallowRef } from 'vue'
import {
  barpayWholesaleOrders,
  confirmWholesaleOrders,
  outStoreByOneTime,
  queryTrade,
  type ScanPayResult
} from '@/api/register'
import type { Id } from '@/api/replies'
import { answerTo } from '@/core/base/answer'
import { SETTLEMENT_METHOD } from '@/core/base/constants'
import { setErrorAliLog, setLog } from '@/core/base/log'
import { confirmed, showAlert, showFail, showMask, showSuccess, showText } from '@/core/base/messages'
import { money } from '@/core/base/money'
import type { ServerReply } from '@/core/base/reply'
import { withoutSold } from '@/core/trade/cart'
import type { PayAmountLine } from '@/core/trade/payments'
import type { SaleParts } from '@/core/trade/saleRequest'
import { quickPayFields, saleFields } from '@/core/trade/saleRequestForm'
import { checkPoints } from '@/core/trade/points'
import { checkPaidNotAboveDue, whyNotSubmit } from '@/core/trade/submitChecks'
import type { CartLine } from '@/core/trade/types'
import { useRetailCashierConfig } from '@/core/store/cashierConfig'
import { companySetting } from '@/core/store/companySettings'
import { sortAccountList } from '@/widgets/lists/useSortedAccountList'
import type { Backup } from '../backup'
import type { Cart } from '../cart'
import type { CartPrices } from '../cartPrices'
import type { Customer } from '../customer'
import type { Life } from '../life'
import type { SaleMember } from '../member'
import type { Header, OrderDetail } from '../orderDetail'
import type { Panels } from '../panels'
import { flushPriceChangeLog } from '../priceChangeLog'
import { logSubmitBlocked } from '../settlement/calculationTrace'
import { PriceAnomaly } from '../settlement/saleRecord'
import type { Settlement } from '../settlement/settlement'
import type { Vouchers } from '../settlement/vouchers'
import { type PhoneReply, usePhonePayment } from './phonePayment'
import { checkStockBeforeSale } from './stockCheck'
import { useTicket } from './ticket'

const { ONLINE_PAY, BALANCE } = SETTLEMENT_METHOD
const CHECK_AMOUNT = '请重新核对实收金额再进行收银'
const IS_GONE = '找不到单据信息'
const PHONE_REFUSED = '顾客付款失败，请重新扫描顾客的付款码。'

/** What is being paid, as it was when the payment began. */
interface SoldSale {
  /** Of all sales of this register. */
  token: object
  cartList: CartLine[]
  orderDetail: OrderDetail
  client: Customer['clientDetail']['value']
  payAmountList: PayAmountLine[]
  amount: string
  goods: SaleParts['goods']
}

/** From 收银, or a payment code at the register, to the ticket. A sale is booked once, and ends once. */
export function usePayment({
  panels,
  header,
  customer,
  cart,
  cartPrices,
  member,
  backup,
  vouchers,
  settlement,
  life
}: {
  panels: Panels
  header: Header
  customer: Customer
  cart: Cart
  cartPrices: CartPrices
  member: SaleMember
  backup: Backup
  vouchers: Vouchers
  settlement: Settlement
  life: Life
}) {
  const { getRetailCashierConfig, onSaveUserConfig } = useRetailCashierConfig()
  const ticket = useTicket()
  const phone = usePhonePayment({ subject: () => life.token.value })
  const confirmPopupVisible = ref(false)
  const submitting = ref(false)
  const successPopupVisible = ref(false)
  /** The last sale that was paid, for the popup that offers its ticket. */
  const paidSale = shallowRef<{ ordersSn: string; payAmountList: PayAmountLine[]; clientId?: Id }>({
    ordersSn: '',
    payAmountList: []
  })
  /** What the popup of a payment by phone shows beside its state. */
  const scanPayLines = shallowRef<PayAmountLine[]>([])
  const ended = new WeakSet<object>()

  const snapshot = (payAmountList: PayAmountLine[], goods: SaleParts['goods']): SoldSale => ({
    token: life.token.value,
    cartList: cart.cartList.value,
    orderDetail: header.orderDetail.value,
    client: customer.clientDetail.value,
    payAmountList,
    amount: settlement.amounts.finalTotalAmount.value,
    goods
  })

  // ---- The end of a paid sale

  function tellAndPrint(sold: SoldSale, ordersSn: string) {
    const done = `收银成功:  ￥${sold.amount}`
    paidSale.value = { ordersSn, payAmountList: sold.payAmountList, clientId: sold.client.id }
    const { showPrintPopup } = getRetailCashierConfig()
    if (showPrintPopup === 'tip') successPopupVisible.value = true
    else if (showPrintPopup === 'auto') ticket.printTicket(ordersSn, `${done}，正在打印小票...`)
    else showSuccess(done)
  }

  function announceAndShip({ payAmountList, amount }: SoldSale, ordersSn: string) {
    const paid = payAmountList.find(({ payType }) => payType === ONLINE_PAY)?.amount ?? amount
    const logFailure = (errorMsg: string) => setLog('audioStart-5', '', { ordersSn, errorMsg })
    if (getRetailCashierConfig().payVoiceBroadcast) window.mediaFactory?.audio.start(paid, undefined, logFailure)
    if (ordersSn.startsWith('PF') && companySetting('woutOrWinStore')) void outStoreByOneTime({ ordersSn })
  }

  /** The one way in which a sale ends, however it was paid. What the cashier has begun since stays. */
  function finishSale(sold: SoldSale, ordersSn: string, { byPhone = false } = {}) {
    if (ended.has(sold.token)) {
      showAlert(`单据${ordersSn}重复收到顾客付款￥${sold.amount}，请核对后退还。`)
      return
    }
    ended.add(sold.token)
    const isOnShow = life.token.value === sold.token
    const { orderDetail, client: clientDetail, goods, cartList } = sold
    flushPriceChangeLog({ ordersSn, orderDetail, clientDetail, skuList: goods, cartList })
    const remember = () =>
      Promise.allSettled([member.saveLastClient(sold.client), member.saveLastSaler(sold.orderDetail)])
    const rest = isOnShow ? withoutSold(cart.cartList.value, sold.cartList) : []
    if (isOnShow && !rest.length) void life.finish(remember)
    else void remember()
    if (rest.length) {
      header.setDocument()
      vouchers.clearDouYinCoupons(true)
      cart.change(() => rest)
    }
    if (byPhone) announceAndShip(sold, ordersSn)
    tellAndPrint(sold, ordersSn)
  }

  // ---- Replies that were lost

  /** A sale whose reply was lost may have been booked: nobody pays for it again without a yes. */
  async function askAboutLostReply() {
    const lost = backup.attempt()
    if (!lost) return true
    const time = new Date(lost.time).toLocaleTimeString('zh-CN', { hour: '2-digit', minute: '2-digit' })
    const goOn = await confirmed({
      title: '上次收银没有收到结果',
      message: `${time} 收银￥${lost.amount}没有收到结果，这一单可能已经入账。请先在销售单中核对，确定没有入账再继续，以免重复收款。`,
      confirmButtonText: '没有入账，继续',
      cancelButtonText: '先去核对'
    })
    if (goOn) backup.noteAttempt(undefined)
    return goOn
  }
  const noteBeforeSending = () =>
    backup.noteAttempt({ time: Date.now(), amount: settlement.amounts.finalTotalAmount.value })
  const replyLost = '没有收到收银结果，这一单可能已经入账。请先在销售单中核对，再决定是否重新收银。'

  /** The document that this sale continues was deleted on another terminal. */
  async function handleDeletedDraftOrder(mode: 'save' | 'scan') {
    header.setDocument()
    const [next, again] =
      mode === 'save'
        ? ['直接提交会以新的单据提交', '直接提交']
        : ['重新扫码会以新的单据收款，请重新扫顾客付款码', '重新扫码']
    const startAnew = await confirmed({
      message: `找不到单据信息，这张单已经被其他端删除了！选择清空重开会清空购物车，选择${next}。建议清空重开，避免商品被重复出售！`,
      confirmButtonText: '清空重开',
      cancelButtonText: again,
      closeOnClickOverlay: false
    })
    if (startAnew) await life.resetSaleData()
    return startAnew
  }

  function tellRefusal(reply: ServerReply & { requestId?: string }, event: string) {
    const { statusCode, content, requestId, object } = reply
    const { ordersSn } = header.orderDetail.value
    setErrorAliLog(event, { content, statusCode, requestId, ordersSn })
    if (Number(statusCode) === 12001) cart.invalidGoodsList.value = Array.isArray(object) ? object.map(String) : []
    if (Number(statusCode) === 11001 && Array.isArray(object)) vouchers.handleDyCouponVerificationError(object)
  }

  /** The parts of the request; nothing when they can't be sent, which is said. */
  function partsFor(build: () => SaleParts): SaleParts | undefined {
    try {
      return build()
    } catch (error) {
      const { message = '', stack } = (error ?? {}) as Error
      setErrorAliLog('getSalesRequestParamsError', { error: message, stack })
      if (!(error instanceof PriceAnomaly)) showFail('收银参数生成失败，请重试')
      else {
        settlement.closeSalesForm(true)
        showText(CHECK_AMOUNT)
      }
      return undefined
    }
  }

  // ---- From the sale form

  const toSubmit = () => ({
    payAmountList: settlement.payLines.payAmountList.value,
    finalTotalAmount: settlement.amounts.finalTotalAmount.value,
    saler: settlement.salers.selectedSalers.value[0]
  })
  const isBusy = () => submitting.value || phone.scanPayPopupVisible.value || confirmPopupVisible.value

  function isCalculationOpen() {
    const { promotionCalcStatus, gettingPromotion, lastPromotionCalcTraceId } = settlement.calculation
    const isLoading = promotionCalcStatus.value === 'loading' || gettingPromotion.value
    if (!isLoading && promotionCalcStatus.value !== 'failed') return false
    logSubmitBlocked(lastPromotionCalcTraceId.value, isLoading ? 'loading' : 'failed')
    if (isLoading) showText('正在计算优惠信息，请稍候')
    else showFail('优惠计算失败，请点击「重新计算优惠」')
    return true
  }

  async function checkStockAndConfirm() {
    submitting.value = true
    try {
      if (await checkStockBeforeSale({ cart, header })) confirmPopupVisible.value = true
    } finally {
      submitting.value = false
    }
  }

  function arePointsRight() {
    const { orderDetail } = header
    const applicable = settlement.points.clientPointCashEnabled.value
      ? settlement.amounts.orderTotals.value.clientPointTotalTrueAmount
      : undefined
    const answer = checkPoints(customer.pointsCashOutRule.value, orderDetail.value, applicable)
    if (!answer) return true
    const { message = '', ...points } = answer
    if (points.score === undefined) showFail(message)
    else {
      header.update(points)
      showAlert(message)
    }
    return false
  }

  /** The balance covers its line, and whoever it belongs to has agreed. */
  async function isBalanceReady() {
    const amount = money(toSubmit().payAmountList.find(({ payType }) => payType === BALANCE)?.amount)
    if (amount.isZero()) return true
    const { balanceSteps } = settlement
    if (amount.gt(money(customer.clientDetail.value.balance))) {
      // The recharge may have changed what is due: all is looked at again.
      if (await balanceSteps.rechargeFor(amount.toString())) void submit()
      return false
    }
    return !companySetting('clientBalancePayVerify') || balanceSteps.verifyBalance(amount.toString())
  }

  async function submit() {
    if (!panels.isFormShown.value || isBusy() || isCalculationOpen()) return
    const reason = whyNotSubmit(toSubmit())
    if (reason) return showFail(reason)
    if (!arePointsRight()) return
    if (await isBalanceReady()) await checkStockAndConfirm()
  }

  const rebateAnswers = () => {
    const { showRebateCashbackRow, consumeRebateEnabled, showRebateCouponGiftRow, consumeCouponGiftEnabled } =
      settlement.rebate
    return {
      consumeBackBalanceStatus: showRebateCashbackRow.value ? consumeRebateEnabled.value : undefined,
      consumeBackCouponStatus: showRebateCouponGiftRow.value ? consumeCouponGiftEnabled.value : undefined
    }
  }

  /** The customer's money is there: the sale is booked. */
  async function book() {
    const parts = partsFor(() => settlement.saleParts('sale'))
    if (!parts) return
    const sold = snapshot(settlement.payLines.payAmountList.value, parts.goods)
    const fields = saleFields(parts, { ordersUesBalance: settlement.ordersUesBalance(), ...rebateAnswers() })
    noteBeforeSending()
    const closeMask = showMask('正在提交...')
    const reply = await answerTo(confirmWholesaleOrders(fields)).finally(closeMask)
    if (!reply) return showAlert(replyLost)
    if (Number(reply.statusCode) === 1) {
      const ordersSn = reply.object?.ordersSn ?? ''
      setLog('submitSalesOrderSuccess', '', { ordersSn })
      return finishSale(sold, ordersSn)
    }
    backup.noteAttempt(undefined)
    tellRefusal(reply, 'submitSalesOrderApi')
    if (!reply.content?.includes(IS_GONE)) return showFail(reply.content || '收银失败')
    if (!(await handleDeletedDraftOrder('save'))) await book()
  }

  /** Nobody changes the sale meanwhile. */
  async function whileLocked(work: () => Promise<unknown>) {
    const unlock = panels.lock('正在收银，请稍候')
    submitting.value = true
    try {
      await work()
    } finally {
      submitting.value = false
      unlock()
    }
  }

  async function confirmSubmit() {
    confirmPopupVisible.value = false
    if (submitting.value || phone.scanPayPopupVisible.value || cart.isEmpty.value) return
    const reason = checkPaidNotAboveDue(toSubmit())
    if (reason) return showFail(reason)
    if (!(await askAboutLostReply()) || !(await phone.settleOpenTrades())) return
    const lines = toSubmit().payAmountList
    const isOnline = ({ payType, amount }: PayAmountLine) => payType === ONLINE_PAY && money(amount).gt(0)
    const online = lines.find(isOnline)
    if (!online) return whileLocked(book)
    scanPayLines.value = [online, ...lines.filter((line) => line !== online).slice(0, 1)]
    phone.open()
  }

  // ---- By phone

  /** Sends the sale with the customer's code. Its document stays the same, however many codes it takes. */
  async function sendWithCode(request: Parameters<typeof barpayWholesaleOrders>[0], paid: (ordersSn: string) => void) {
    try {
      await vouchers.handleVerifyCertificate()
    } catch (error) {
      return { kind: 'refused', message: (error as Error).message } satisfies PhoneReply
    }
    noteBeforeSending()
    const reply = await answerTo(barpayWholesaleOrders(request))
    if (!reply) return { kind: 'unknown', message: replyLost } satisfies PhoneReply
    backup.noteAttempt(undefined)
    const result = (Array.isArray(reply.object) ? {} : (reply.object ?? {})) as ScanPayResult
    const status = Number(reply.statusCode)
    if (status === 1) {
      paid(result.ordersSn ?? result.order?.ordersSn ?? '')
      return { kind: 'paid' } satisfies PhoneReply
    }
    if (result.order) header.setDocument(result.order)
    if (status === 10003 && result.trade) {
      paid(result.order?.ordersSn ?? '')
      return { kind: 'waiting', tradeSn: result.trade.tradeSn } satisfies PhoneReply
    }
    tellRefusal(reply, 'submitScanPayOrderApi')
    if (reply.content?.includes(IS_GONE)) {
      if (await handleDeletedDraftOrder('scan')) phone.close()
      return { kind: 'refused', message: PHONE_REFUSED, isTold: true } satisfies PhoneReply
    }
    return { kind: 'refused', message: reply.content || PHONE_REFUSED } satisfies PhoneReply
  }

  function payByPhone(code: string, sold: SoldSale, request: Parameters<typeof barpayWholesaleOrders>[0]) {
    let ordersSn = ''
    const online = sold.payAmountList.find(({ payType }) => payType === ONLINE_PAY)
    return phone.pay(code, {
      amount: online?.amount ?? sold.amount,
      send: () => sendWithCode(request, (sn) => void (ordersSn = sn)),
      ask: (tradeSn) => answerTo(queryTrade({ tradeSn })),
      paid: () => finishSale(sold, ordersSn, { byPhone: true })
    })
  }

  /** The popup of the form has a code. */
  async function scanPayCodeHandler(code: string) {
    if (submitting.value || phone.paying.value) return
    await whileLocked(async () => {
      if (!(await phone.settleOpenTrades())) return phone.close()
      const parts = partsFor(() => settlement.saleParts('sale'))
      if (!parts) return phone.close()
      const sold = snapshot(settlement.payLines.payAmountList.value, parts.goods)
      const options = { ordersUesBalance: settlement.ordersUesBalance(), authCode: code, ...rebateAnswers() }
      await payByPhone(code, sold, saleFields(parts, options))
    })
  }

  /** One line of scan pay for all that is due; nothing when the shop has no account for it. */
  function quickLine(): PayAmountLine | undefined {
    const { storeId } = header
    const accounts = sortAccountList({ storeId: storeId.value, clientId: customer.clientDetail.value.id })
    const account = accounts.find(({ settlementMethod }) => settlementMethod === ONLINE_PAY)
    if (!account) return undefined
    const amount = settlement.amounts.finalTotalAmount.value
    return { payType: ONLINE_PAY, name: account.name, accountId: account.id, amount }
  }

  let latestCode = ''
  /** A payment code scanned at the register settles the sale without its form. */
  async function quickPayment(code: string) {
    latestCode = code
    if (submitting.value || phone.paying.value || !panels.mayChange()) return
    await whileLocked(async () => {
      await cartPrices.settled()
      if (money(settlement.amounts.finalTotalAmount.value).lt(0)) return showFail('实收金额不能小于0')
      if (!(await checkStockBeforeSale({ cart, header }))) return
      if (!(await askAboutLostReply()) || !(await phone.settleOpenTrades())) return
      const line = quickLine()
      if (!line) return showText('当前所选仓库的门店暂无可用的“扫码支付”结算账户，无法进行快速收银')
      const parts = partsFor(() => settlement.saleParts('quick', { payAmountList: [line] }))
      if (!parts) return
      scanPayLines.value = [line]
      await payByPhone(latestCode, snapshot([line], parts.goods), quickPayFields(parts, latestCode))
    })
  }

  /** What the cashier has chosen never to be asked again. */
  async function keepPrintChoice(showPrintPopup?: 'auto' | 'off') {
    if (showPrintPopup) await onSaveUserConfig({ ...getRetailCashierConfig(), showPrintPopup }).catch(() => {})
  }

  return {
    phone,
    scanPayLines,
    submitting,
    confirmPopupVisible,
    successPopupVisible,
    paidSale,
    printingOrder: ticket.printingOrder,
    submitSalesForm: debounce(submit, 200),
    confirmSubmitSalesForm: debounce(confirmSubmit, 200),
    scanPayCodeHandler,
    quickPayment,
    askAboutLostReply,
    handleDeletedDraftOrder,
    /** 打印小票 */
    printTicket(choice?: 'auto' | 'off') {
      if (!ticket.printTicket(paidSale.value.ordersSn)) return
      successPopupVisible.value = false
      void keepPrintChoice(choice)
    },
    /** 返回收银 */
    saleFinishHandler(choice?: 'auto' | 'off') {
      successPopupVisible.value = false
      void keepPrintChoice(choice)
    }
  }
}
export type Payment = ReturnType<typeof usePayment>
