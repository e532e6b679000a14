import { computed, ref, watch } from 'vue'
import { showFail } from '@/core/base/messages'
import { money } from '@/core/base/money'
import { type OrderAmounts, syncWipeZeroFromFinal, typeOrderAmount } from '@/core/trade/amountDue'
import { tappedAmount } from '@/payments/tappedAmount'
import type { Due } from './due'
import type { PayLines } from '@/payments/payLines'

/** The wiped and the received amount, typed on the keyboard of the payment lines while none of those is active. */
export function useAmountFields({ header, amounts, wipeZero, payLines }: Due & { payLines: PayLines }) {
  const currentInputKey = ref<keyof OrderAmounts | ''>('')
  /** The field's text counts as selected: the next key replaces it. */
  const selectInput = ref(false)
  const tapped = tappedAmount()

  function resetCurrentInputKey() {
    currentInputKey.value = ''
    selectInput.value = false
    // Typed in full, it is an amount; an emptied field stays empty until the cashier says what was received.
    if (amounts.typedFinal.value?.text) amounts.typedFinal.value = null
  }
  watch(payLines.currentInputKey, (line) => line >= 0 && resetCurrentInputKey(), { flush: 'sync' })
  /** Offers arrive while the cashier types: the text stays, and small change is what it differs by. */
  function followDue(due: number) {
    const typed = amounts.typedFinal.value
    if (!typed) return
    const wiped = syncWipeZeroFromFinal(money(due), typed.text)
    header.update({ wipeZero: wiped })
    amounts.typedFinal.value = { ...typed, due, wipeZero: wiped }
  }
  watch(amounts.amountDue, followDue, { flush: 'sync' })

  const amountsNow = (): OrderAmounts => ({
    wipeZero: header.orderDetail.value.wipeZero,
    finalTotalAmount: amounts.finalTotalAmount.value
  })

  return {
    currentInputKey,
    selectInput: computed(() => selectInput.value || tapped.isUntouched.value),
    end: tapped.tap,
    resetCurrentInputKey,
    /** For keys that turn out to be no amount. What has become due meanwhile counts. */
    remember() {
      const putBackTap = tapped.remember()
      const before = { typed: amounts.typedFinal.value, due: amounts.amountDue.value }
      const [field, isSelected, wiped] = [currentInputKey.value, selectInput.value, header.orderDetail.value.wipeZero]
      return () => {
        // Nobody has typed one.
        if (!field) return
        putBackTap()
        amounts.typedFinal.value = before.typed
        header.update({ wipeZero: wiped })
        currentInputKey.value = field
        selectInput.value = isSelected
        if (amounts.amountDue.value === before.due) return
        wipeZero.followRule()
        followDue(amounts.amountDue.value)
      }
    },
    /** "" when a field is left. */
    setKeyboardInputKey(key: keyof OrderAmounts | '') {
      if (!key) return resetCurrentInputKey()
      payLines.setKeyboardInputKey(-1)
      selectInput.value = key === 'wipeZero' && amountsNow().wipeZero !== '' && !selectInput.value
      currentInputKey.value = key
      tapped.tap()
    },
    keyboardValue: computed({
      get: () => (currentInputKey.value ? String(amountsNow()[currentInputKey.value] ?? '') : ''),
      set(text: string) {
        const field = currentInputKey.value
        if (!field) return
        const due = amounts.amountDue.value
        const isSelected = tapped.isReplacedBy(text, String(amountsNow()[field] ?? '')) || selectInput.value
        const typing = { field, text, isSelected }
        const answer = typeOrderAmount(amountsNow(), typing, money(due), wipeZero.isShowWipeZero.value)
        selectInput.value = false
        if (answer.message) showFail(answer.message)
        header.update({ wipeZero: answer.wipeZero })
        if (field === 'finalTotalAmount')
          amounts.typedFinal.value = {
            text: String(answer.finalTotalAmount ?? ''),
            due,
            wipeZero: String(answer.wipeZero ?? '')
          }
      }
    })
  }
}
