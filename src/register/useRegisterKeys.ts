import { DialogBackStack } from '@/core/base/pages/dialogStack'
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
      // The customer holds out the money already: it's the first amount of the form that is opening.
      if (panels.busyWith.value && /^([\d.]|Backspace)$/.test(event.key) && !DialogBackStack.isOpen()) {
        event.preventDefault()
        panels.typedEarly.type(event)
      }
      if (event.key === 'End') CashDrawerService.open()
      if (event.key !== 'Enter' || DialogBackStack.isOpen()) return
      // Not the button that was tapped last.
      event.preventDefault()
      if (!cart.isEmpty.value) void settlement.toSalesForm()
    },
    () => mainContentType.value !== RIGHT_CONTENT_TYPE.DRAFT,
    { remember: panels.typedEarly.remember }
  )
}
