import { DialogBackStack } from '@/core/base/dialogStack'
import { isPaymentCode } from '@/core/base/text'
import { CashDrawerService } from '@/devices/printing/cashDrawer'
import { noCodes, useKeydownHandler, useScanGun } from '@/devices/scanner/receivers'
import { RIGHT_CONTENT_TYPE } from '@/sale/panels'
import type { Sale } from '@/sale/sale'

/** What a scanner and a keyboard do at the register, as long as nothing on top of it wants them. */
export function useRegisterKeys({ panels, scanning, settlement, cart, newGoods }: Sale) {
  const { mainContentType, isFormShown } = panels
  useScanGun(
    (code, isLate) => {
      if (!isFormShown.value) scanning.searchGoodsByScan(code)
      // The customer may have held out the phone too early: the form asks for it.
      else if (!isPaymentCode(code)) scanning.refuseInForm(code, isLate)
    },
    () => mainContentType.value !== RIGHT_CONTENT_TYPE.DRAFT && !newGoods.visible.value,
    scanning.scanTerms
  )
  useScanGun(noCodes('请先返回收银再扫码'), () => mainContentType.value === RIGHT_CONTENT_TYPE.DRAFT)
  useKeydownHandler(
    (event) => {
      const isOpening = panels.busyWith.value || isFormShown.value
      if (isOpening && /^([\d.]|Backspace)$/.test(event.key) && !DialogBackStack.isOpen()) {
        event.preventDefault()
        panels.typeEarly(event.key)
      }
      if (isFormShown.value) return
      if (event.key === 'End') CashDrawerService.open()
      if (event.key !== 'Enter' || DialogBackStack.isOpen()) return
      // Not the button that was tapped last.
      event.preventDefault()
      if (!cart.isEmpty.value) void settlement.toSalesForm()
    },
    () => mainContentType.value !== RIGHT_CONTENT_TYPE.DRAFT
  )
}
