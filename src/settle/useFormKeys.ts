import { provide, watch } from 'vue'
import { rememberTypedAhead, typeAhead } from '@/core/base/input/typedAhead'
import { isMasked } from '@/core/base/messages'
import { DialogBackStack } from '@/core/base/pages/dialogStack'
import { isPaymentCode } from '@/core/base/text'
import { phoneLine } from '@/core/trade/payments'
import { CashDrawerService } from '@/devices/printing/cashDrawer'
import { tellNotTaken, useScanGun, useTypeAhead } from '@/devices/scanner/receivers'
import { tellNotByPhone } from '@/payments/phonePayment'
import type { Sale } from '@/sale/sale'
import { CLOSE_FORM_FIRST } from '@/sale/panels'
import { type SaleFormKeys, unlessCovered, useTableKeys } from '@/widgets/saleFormKeys'

/** In ms, from one key to the next. Whoever has read why 收银 was refused, and corrects an amount, takes longer. */
const SAME_BREATH = 400

/** In the sale form a keyboard does what touches do, and a customer's payment code is as good as 收银. */
export function useFormKeys({ panels, payment, scanning, settlement }: Sale, vanKeyBoard: (key: string) => void) {
  const isShown = () => panels.isFormShown.value
  function getScanCode(code: string) {
    if (DialogBackStack.isOpen()) return tellNotTaken([code], '请稍后重新扫描')
    const { payAmountList } = settlement.payLines
    if (!payAmountList.value.length) return tellNotTaken([code], '请先选择结算账户')
    if (phoneLine(payAmountList.value)) payment.submitSalesForm()
    else tellNotByPhone()
  }
  /**
   * What follows 收银 in one breath is the balance's password, and no amount: not even where 收银 was refused, or nobody
   * has to give one.
   */
  let askedAt = -SAME_BREATH
  const asks = () => void (askedAt = performance.now())
  watch(payment.isAsked, (isAsked) => isAsked && asks(), { flush: 'sync' })
  useTypeAhead(() => payment.isAsked.value && isMasked())
  const inForm = unlessCovered(DialogBackStack.isOpen)
  const table: SaleFormKeys = {
    Enter: inForm(payment.submitSalesForm),
    End: CashDrawerService.open,
    Barcode: getScanCode,
    vanKeyBoard(key) {
      if (!payment.isAsked.value && performance.now() - askedAt > SAME_BREATH) return inForm(vanKeyBoard)(key)
      typeAhead({ key })
      asks()
    }
  }
  provide('salesFormsKeyDownEvent', table)

  useTableKeys(table, isShown, [settlement.amountFields, settlement.payLines, { remember: rememberTypedAhead }])
  useScanGun(
    (code, isLate) => {
      if (isPaymentCode(code)) table.Barcode?.(code)
      else scanning.refuseInForm(code, isLate)
    },
    isShown,
    { ...scanning.scanTerms, instead: CLOSE_FORM_FIRST, keepsNumber: true }
  )

  /** For a press on 收银 that does nothing, as it can't be pressed yet. */
  return asks
}
