import { isEqual } from 'es-toolkit'
import { computed, ref, shallowRef, watch } from 'vue'
import type { Id } from '@/api/replies'
import { showText } from '@/core/base/messages'
import { money } from '@/core/base/money'
import {
  activateLine,
  changeAmount,
  dealAmount,
  dealAround,
  isClosed,
  type PayAmountLine,
  type PayingAccount,
  rebuildLines,
  setDeductAmount,
  type ToPay,
  typeAmount
} from '@/core/trade/payments'
import { methodTraits } from '@/core/trade/paymentKinds'
import { tappedAmount } from './tappedAmount'

const isOwn = ({ isSystemManaged }: Pick<PayAmountLine, 'isSystemManaged'>) => !isSystemManaged
const giftSwitch = ({ balance }: ToPay) => ({ noUseGiftBalance: balance?.noUseGiftBalance })

/**
 * What each chosen account pays, and the line that the keyboard types into. For whatever is collected: a sale, a
 * recharge.
 */
export function usePayLines({
  accounts,
  toPay: terms,
  isShown,
  keepsTyped = false,
  exceedTips = '收款金额不能大于总金额'
}: {
  accounts: () => PayingAccount[]
  toPay: () => ToPay
  /** A line that comes while the cashier looks on takes the keyboard. */
  isShown: () => boolean
  /** What is due changes by itself: what was typed for an account stays. */
  keepsTyped?: boolean
  exceedTips?: string
}) {
  // The same record as long as nothing in it has changed.
  const due = computed<ToPay>((before) => {
    const now = terms()
    return before && isEqual(before, now) ? before : now
  })
  const toPay = () => due.value
  const payAmountList = shallowRef<PayAmountLine[]>(dealAmount(accounts(), toPay()))
  /** Index of the line that is typed into; -1 for none. */
  const currentInputKey = ref(-1)
  /** The line's text counts as selected: the next key replaces it. */
  const selectInputAccount = ref(false)
  const tapped = tappedAmount()
  /** The account that the cashier has typed an amount for last. */
  let typedFor: Id | undefined

  const chosenIds = () => accounts().map(({ id }) => id)
  /** For what is due now. What nobody has typed is replaced by the next key. */
  function dealAnew() {
    const active = payAmountList.value[currentInputKey.value]
    const isChosen = accounts().some(({ id }) => id === typedFor)
    const before = isChosen ? payAmountList.value.find(({ accountId }) => accountId === typedFor) : undefined
    // The only line was emptied: nobody means that nothing is paid.
    const isAlone = accounts().filter(isOwn).length === 1
    const typed = isAlone && money(before?.amount).isZero() ? undefined : before
    typedFor = typed?.accountId
    payAmountList.value = typed ? dealAround(typed, accounts(), toPay()) : dealAmount(accounts(), toPay())
    currentInputKey.value = payAmountList.value.findIndex(({ accountId }) => accountId === active?.accountId)
    if (payAmountList.value[currentInputKey.value]?.amount !== active?.amount) selectInputAccount.value = true
  }

  function setKeyboardInputKey(index: number) {
    const line = payAmountList.value[index]
    const to = line && !isClosed(line, toPay()) ? index : -1
    const from = currentInputKey.value
    payAmountList.value = activateLine(payAmountList.value, from, to)
    currentInputKey.value = to
    tapped.tap()
    selectInputAccount.value =
      to >= 0 && payAmountList.value[to]!.amount !== '' && !(from === to && selectInputAccount.value)
  }

  watch(
    accounts,
    (chosen) => {
      // The vouchers' own has come, changed or gone: nobody has chosen anything.
      const ids = chosen.filter(isOwn).map(({ id }) => id)
      if (
        typedFor !== undefined &&
        isEqual(
          ids,
          payAmountList.value.filter(isOwn).map(({ accountId }) => accountId)
        )
      )
        return dealAnew()
      typedFor = undefined
      payAmountList.value = rebuildLines(chosen, toPay(), payAmountList.value)
      currentInputKey.value = -1
      const own = payAmountList.value.filter(isOwn)
      if (isShown()) setKeyboardInputKey(payAmountList.value.indexOf(own[own.length - 1]!))
    },
    { flush: 'sync' }
  )
  watch(
    due,
    (now, before) => {
      const paysFromBalance = payAmountList.value.some(({ payType }) => methodTraits(payType).isBalance)
      // What the balance may pay is no reason to forget what was typed for cash.
      if (!paysFromBalance && now.totalAmount === before.totalAmount) return
      const switched = { ...before, balance: before.balance && { ...before.balance, ...giftSwitch(now) } }
      if (isEqual(now, switched)) payAmountList.value = setDeductAmount(payAmountList.value, now)
      else dealAnew()
    },
    { flush: 'sync' }
  )

  return {
    payAmountList,
    currentInputKey,
    selectInputAccount: computed(() => selectInputAccount.value || tapped.isUntouched.value),
    end: tapped.tap,
    changeAmount: computed(() => changeAmount(payAmountList.value, toPay().totalAmount)),
    isClosed: (line: PayAmountLine) => isClosed(line, toPay()),
    setKeyboardInputKey,
    /** For keys that turn out to be no amount. What has become due or was chosen meanwhile counts. */
    remember() {
      const before = { due: toPay(), chosen: chosenIds(), lines: payAmountList.value, typedFor }
      const putBackTap = tapped.remember()
      const [active, isSelected] = [currentInputKey.value, selectInputAccount.value]
      return () => {
        if (!isEqual(chosenIds(), before.chosen)) {
          typedFor = undefined
          return dealAnew()
        }
        typedFor = before.typedFor
        putBackTap()
        payAmountList.value = before.lines
        currentInputKey.value = active
        selectInputAccount.value = isSelected
        if (!isEqual(toPay(), before.due)) dealAnew()
      }
    },
    /** The next change of the accounts deals the sum anew. */
    forgetTyped: () => void (typedFor = undefined),
    /** The active line's text; the keyboard writes the text with its key applied. */
    keyboardValue: computed({
      get: () => payAmountList.value[currentInputKey.value]?.amount ?? '',
      set(text: string) {
        const index = currentInputKey.value
        if (!payAmountList.value[index]) return
        const isSelected = tapped.isReplacedBy(text, payAmountList.value[index]!.amount) || selectInputAccount.value
        const typing = { index, text, isSelected }
        const { lines, message } = typeAmount(payAmountList.value, typing, toPay(), exceedTips)
        if (keepsTyped && lines !== payAmountList.value) typedFor = lines[index]!.accountId
        payAmountList.value = lines
        selectInputAccount.value = false
        if (message) showText(message)
      }
    })
  }
}
export type PayLines = ReturnType<typeof usePayLines>
