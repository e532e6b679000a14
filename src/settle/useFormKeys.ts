import { onScopeDispose, provide } from 'vue'
import { SETTLEMENT_METHOD } from '@/core/base/constants'
import { showAlert } from '@/core/base/messages'
import { isPaymentCode } from '@/core/base/text'
import { CashDrawerService } from '@/devices/printing/cashDrawer'
import { useKeydownHandler, useScanGun } from '@/devices/scanner/receivers'
import type { Sale } from '@/sale/sale'
import type { SaleFormKeys } from './saleFormKeys'

/** Keys of a scanner gun come closer together than a person's, in ms. */
const BURST = 30

/** While the sale form is on top, a keyboard does what touches do, and a customer's payment code is as good as 收银. */
export function useFormKeys(
  { payment, panels, settlement }: Sale,
  vanKeyBoard: (key: string) => void,
  isOnTop: () => boolean
) {
  function getScanCode(code: string) {
    if (!isPaymentCode(code)) return void panels.mayChange()
    const { payAmountList } = settlement.payLines
    if (!payAmountList.value.length) return
    if (payAmountList.value.some(({ payType }) => payType === SETTLEMENT_METHOD.ONLINE_PAY)) payment.submitSalesForm()
    else showAlert('扫描的是付款码，但是选中的收款方式不是扫码支付，请检查并选择正确的收款方式。')
  }
  const table: SaleFormKeys = {
    Enter: payment.submitSalesForm,
    End: CashDrawerService.open,
    Barcode: getScanCode,
    vanKeyBoard
  }
  provide('salesFormsKeyDownEvent', table)

  let burst: string[] = []
  let lastTime = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(timer))

  /** A key of a burst belongs to a code, which arrives by itself as soon as it is complete. */
  function typeAlone(key: string, time: number) {
    burst = time - lastTime < BURST ? [...burst, key] : [key]
    lastTime = time
    clearTimeout(timer)
    timer = setTimeout(() => {
      if (burst.length === 1 && /^[\d.]$/.test(key)) table.vanKeyBoard?.(key)
      burst = []
    }, BURST)
  }

  useKeydownHandler((event) => {
    const { key } = event
    if (key === 'Enter') {
      // Not the button that was tapped last.
      event.preventDefault()
      table.Enter?.()
    } else if (key === 'Backspace') table.vanKeyBoard?.(key)
    else if (key === 'Escape' || key === 'End') table[key]?.()
    else typeAlone(key, event.timeStamp)
  }, isOnTop)
  useScanGun((code) => table.Barcode?.(code), isOnTop)
}
