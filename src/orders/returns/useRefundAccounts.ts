import { computed, ref, shallowRef, watch } from 'vue'
import type { SettlementAccount } from '@/api/company'
import type { CombinedPay, ReturnableSale } from '@/api/documents'
import type { Id } from '@/api/replies'
import { money } from '@/core/base/money'
import {
  keepRefundAccounts,
  maxOnlineRefund,
  openRefundLines,
  type RefundDue,
  type RefundLine
} from '@/core/trade/refundLines'
import type { ReturnSummary } from '@/core/trade/returnPayments'

const OTHER_REASON = 5

/** Over which accounts a return is settled, and why money goes back by phone: anew with each opening of the settlement. */
export function useRefundAccounts(given: {
  show: () => boolean
  summary: () => ReturnSummary
  accounts: () => SettlementAccount[]
  defaultAccountId: () => Id
  /** How the sale was paid, and what of it came in and went back by phone. */
  paid: () => CombinedPay[]
  byPhone: () => ReturnableSale['extraData']
}) {
  const due = computed((): RefundDue => {
    const { trueAmount, refundStatus: isRefund } = given.summary()
    const known = { totalAmount: money(trueAmount).abs().toFixed(2), isRefund }
    return { ...known, maxOnlinePayAmount: maxOnlineRefund(given.byPhone() ?? {}, known) }
  })
  const refundAccountList = shallowRef<RefundLine[]>([])
  const reasonType = ref(OTHER_REASON)
  const remark = ref('')

  watch([given.show, given.accounts], ([isShown, accounts], [wasShown]) => {
    if (!isShown) return
    const defaultAccountId = given.defaultAccountId()
    if (wasShown) {
      // Another shop takes the goods back.
      refundAccountList.value = keepRefundAccounts(refundAccountList.value, accounts, defaultAccountId, due.value)
      return
    }
    refundAccountList.value = openRefundLines(accounts, given.paid(), defaultAccountId, due.value)
    reasonType.value = OTHER_REASON
    remark.value = ''
  })

  return { due, refundAccountList, reasonType, remark }
}
