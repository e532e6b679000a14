import { computed } from 'vue'
import type { Amount } from '@/core/base/money'
import { autoWipeZero, chooseWipeZero, wipeZeroOptions } from '@/core/trade/wipeZero'
import { useRetailCashierConfig } from '@/core/store/cashierConfig'
import { includeAuthority } from '@/core/store/rights'
import type { Header } from '../orderDetail'
import type { Amounts } from './amounts'

/** Small change that the customer need not pay. */
export function useWipeZero({ header, amounts }: { header: Header; amounts: Amounts }) {
  const { getRetailCashierConfig } = useRetailCashierConfig()
  const isShowWipeZero = computed(() => includeAuthority('wholesaleOrderWipeZero'))

  return {
    isShowWipeZero,
    wipeZeroOptions: computed(() => wipeZeroOptions(amounts.amountDue.value)),
    /** The amount that is already wiped is taken back. */
    setWipeZeroValue: (value: Amount) =>
      header.update({ wipeZero: chooseWipeZero(header.orderDetail.value.wipeZero, value) }),
    resetWipeZero: () => void (Number(header.orderDetail.value.wipeZero) && header.update({ wipeZero: '' })),
    /** As the cashier settings have it, for what is due now. */
    autoWipeZeroRule() {
      const value = isShowWipeZero.value ? autoWipeZero(amounts.amountDue.value, getRetailCashierConfig()) : undefined
      if (value !== undefined) header.update({ wipeZero: value || '' })
    }
  }
}
export type WipeZero = ReturnType<typeof useWipeZero>
