import { provide } from 'vue'
import { DialogBackStack } from '@/core/base/dialogStack'
import { isPaymentCode } from '@/core/base/text'
import { typeAhead } from '@/core/base/typedAhead'
import { phoneLine } from '@/core/trade/payments'
import { CashDrawerService } from '@/devices/printing/cashDrawer'
import { tellNotTaken, useScanGun } from '@/devices/scanner/receivers'
import { tellNotByPhone } from '@/payments/phonePayment'
import type { Sale } from '@/sale/sale'
import { CLOSE_FORM_FIRST } from '@/sale/panels'
import { type SaleFormKeys, unlessCovered, useTableKeys } from '@/widgets/saleFormKeys'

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
  const inForm = unlessCovered(DialogBackStack.isOpen)
  const table: SaleFormKeys = {
    Enter: inForm(payment.submitSalesForm),
    End: CashDrawerService.open,
    Barcode: getScanCode,
    // After 收银 it's the balance's password.
    vanKeyBoard: (key) => (payment.isAsked.value ? typeAhead({ key }) : inForm(vanKeyBoard)(key))
  }
  provide('salesFormsKeyDownEvent', table)

  useTableKeys(table, isShown)
  useScanGun(
    (code, isLate) => {
      if (isPaymentCode(code)) table.Barcode?.(code)
      else scanning.refuseInForm(code, isLate)
    },
    isShown,
    { ...scanning.scanTerms, instead: CLOSE_FORM_FIRST, keepsNumber: true }
  )
}
