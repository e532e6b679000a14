import { inject, provide, type InjectionKey } from 'vue'
import { useHandedOver } from './handedOver'
import { useBackup } from './backup'
import type { Begun } from './bundles/begun'
import type { Paid } from './bundles/paid'
import type { Priced } from './bundles/priced'
import type { Served } from './bundles/served'
import type { Settled } from './bundles/settled'
import { useCart } from './cart'
import { useCartPrices } from './cartPrices'
import { useCashierSettings } from './cashierSettings'
import { useCustomer } from './customer'
import { useHeldOrderList } from './heldOrders/heldOrderList'
import { useHeldOrders } from './heldOrders/heldOrders'
import { useFormEnd } from './formEnd'
import { useGifts } from './gifts'
import { useIdentity } from './identity'
import { useLateSettings } from './lateSettings'
import { useLife } from './life'
import { useLookups } from '@/terms/lookups'
import { useCustomerChoice } from './customerChoice'
import { useNewGoods } from './newGoods'
import { useHeader } from './header'
import { usePanels } from './panels'
import { usePayment } from './payment/payment'
import { usePriceContext } from '@/terms/priceContext'
import { usePromotions } from './promotions'
import { useRfidReading } from './rfid/reading'
import { useScanning } from './scanning'
import { useSettlement } from './settlement/settlement'
import { useVouchers } from './settlement/vouchers'
import { useSkuPopup } from './skuPopup'
import { useWarehouse } from './warehouse'
import { useSkuPrice } from '@/terms/useSkuPrice'

/**
 * The sale that is being rung up, without a screen: every concern has its own file and owns its state. It needs nothing
 * but the store; a test makes one inside an effectScope.
 */
export function createSale() {
  const identity = useIdentity()
  const panels = usePanels()
  const header = useHeader()
  const customer = useCustomer(header)
  const lookups = useLookups()

  const context = usePriceContext(() => ({
    member: customer.clientDetail.value,
    isChosen: customer.isChosen.value,
    pointRule: customer.clientPointRule.value,
    storehouse: header.storehouse.value
  }))
  const cart = useCart(() => context.value)
  const prices = useSkuPrice(() => context.value)
  const promotions = usePromotions(() => context.value)

  const cartPrices = useCartPrices({ cart, prices, promotions, lookups })

  // From here on each concern is given all that stands before it, and takes what it needs.
  const priced: Priced = { identity, panels, header, customer, lookups, context, cart, prices, promotions, cartPrices }
  const served: Served = {
    ...priced,
    vouchers: useVouchers(priced),
    customerChoice: useCustomerChoice(priced),
    skuPopup: useSkuPopup(priced)
  }
  const rfid = useRfidReading(served)
  const begun: Begun = { ...served, rfid, warehouse: useWarehouse(served), backup: useBackup({ ...served, rfid }) }
  const settled: Settled = { ...begun, settlement: useSettlement(begun), life: useLife(begun) }
  const paid: Paid = { ...settled, payment: usePayment(settled), newGoods: useNewGoods(settled) }
  useFormEnd(paid)
  useLateSettings(paid)
  const scanning = useScanning(paid)

  return {
    ...paid,
    gifts: useGifts(paid),
    scanning,
    heldOrders: useHeldOrders(paid),
    heldOrderList: useHeldOrderList(paid),
    handedOver: useHandedOver({ ...paid, scanning }),
    cashierSettings: useCashierSettings()
  }
}
export type Sale = ReturnType<typeof createSale>

const saleKey: InjectionKey<Sale> = Symbol('sale')
export const provideSale = (sale: Sale) => provide(saleKey, sale)
/** The sale of the register around this component. */
export function useSale(): Sale {
  const sale = inject(saleKey)
  if (!sale) throw new Error('Only components of the register have a sale')
  return sale
}
