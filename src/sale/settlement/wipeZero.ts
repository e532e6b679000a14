import { computed } from 'vue'
import { type Amount, money } from '@/core/base/money'
import { autoWipeZero, chooseWipeZero, wipeZeroOptions } from '@/core/trade/wipeZero'
import { useRetailCashierConfig } from '@/core/store/cashierConfig'
import { includeAuthority } from '@/core/store/rights'
import type { Begun } from '../bundles/begun'
import type { Amounts } from './amounts'

/** Small change that the customer need not pay. */
export function useWipeZero({ header, amounts }: Begun & { amounts: Amounts }) {
  const { getRetailCashierConfig } = useRetailCashierConfig()
  const isShowWipeZero = computed(() => includeAuthority('wholesaleOrderWipeZero'))
  /** What the settings have taken off last: anything else is the cashier's. */
  let byRule: Amount = ''

  const isByRule = () => money(header.orderDetail.value.wipeZero).eq(money(byRule))

  /** As the cashier settings have it, for what is due now. */
  function autoWipeZeroRule() {
    const value = isShowWipeZero.value ? autoWipeZero(amounts.amountDue.value, getRetailCashierConfig()) : undefined
    if (value === undefined) return
    byRule = value || ''
    header.update({ wipeZero: byRule })
  }

  return {
    isShowWipeZero,
    wipeZeroOptions: computed(() => wipeZeroOptions(amounts.amountDue.value)),
    /** The amount that is already wiped is taken back. */
    setWipeZeroValue: (value: Amount) =>
      header.update({ wipeZero: chooseWipeZero(header.orderDetail.value.wipeZero, value) }),
    resetWipeZero: () => void (Number(header.orderDetail.value.wipeZero) && header.update({ wipeZero: '' })),
    autoWipeZeroRule,
    /** The same when what is due has changed by itself: what the cashier has made of it stays. */
    followRule() {
      if (isByRule()) autoWipeZeroRule()
    },
    /** What stays taken off, whatever is due. */
    wipedByHand: () => (isByRule() ? 0 : header.orderDetail.value.wipeZero)
  }
}
export type WipeZero = ReturnType<typeof useWipeZero>
