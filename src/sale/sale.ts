import { isEqual, pick } from 'es-toolkit'
import { computed, inject, provide, type InjectionKey } from 'vue'
import { priceSettings } from '@/core/store/companySettings'
import { useArrivals } from './arrivals'
import { useBackup } from './backup'
import { useCart } from './cart'
import { useCartPrices } from './cartPrices'
import { useCashierSettings } from './cashierSettings'
import { useCustomer } from './customer'
import { useDraftList } from './draftList'
import { useDrafts } from './drafts'
import { useGifts } from './gifts'
import { useLife } from './life'
import { useLookups } from './lookups'
import { useMember } from './member'
import { useNewGoods } from './newGoods'
import { useOrderDetail } from './orderDetail'
import { usePanels } from './panels'
import { usePayment } from './payment/payment'
import { usePromotions } from './promotions'
import { useScanning } from './scanning'
import { useSettlement } from './settlement/settlement'
import { useVouchers } from './settlement/vouchers'
import { useSkuPopup } from './skuPopup'
import { useWarehouse } from './warehouse'
import { useSkuPrice, type PriceContext } from './useSkuPrice'

const PRICED_BY = ['id', 'discount', 'clientPointDiscount', 'paidMember', 'priceTypeId', 'clientItem'] as const

/**
 * The sale that is being rung up, without a screen: every concern has its own file and owns its state. It needs nothing
 * but the store; a test makes one inside an effectScope.
 */
export function createSale() {
  const panels = usePanels()
  const header = useOrderDetail()
  const customer = useCustomer()
  const lookups = useLookups()

  // The same record as long as nothing in it has changed, so that others can watch it.
  const context = computed<PriceContext>((before) => {
    const now = {
      ...priceSettings(),
      member: pick(customer.clientDetail.value, PRICED_BY),
      isChosen: customer.isChosen.value,
      memberPointDiscountOn: customer.memberPointDiscountOn.value,
      storehouse: header.storehouse.value
    }
    return before && isEqual(before, now) ? before : now
  })
  const cart = useCart(() => context.value)
  const prices = useSkuPrice(() => context.value)
  const promotions = usePromotions(() => context.value)
  const cartPrices = useCartPrices({ cart, prices, promotions, lookups })
  const gifts = useGifts({ cart, prices, lookups })

  const skuPopup = useSkuPopup({ panels, cartPrices })
  const vouchers = useVouchers({ header, customer })
  const member = useMember({ panels, header, customer, cart, cartPrices })
  const warehouse = useWarehouse({ panels, header, cartPrices, vouchers, member })
  const backup = useBackup({ panels, header, customer, cart, vouchers })
  const settlement = useSettlement({ panels, header, customer, cart, cartPrices, vouchers, member })
  const life = useLife({ panels, header, customer, cart, cartPrices, promotions, member, vouchers, warehouse, backup })

  const payment = usePayment({
    panels,
    header,
    customer,
    cart,
    cartPrices,
    member,
    backup,
    vouchers,
    settlement,
    life
  })
  const newGoods = useNewGoods({ panels, skuPopup, life })
  const scanning = useScanning({
    newGoods,
    panels,
    header,
    customer,
    cart,
    cartPrices,
    lookups,
    skuPopup,
    settlement,
    payment,
    life
  })
  const drafts = useDrafts({
    panels,
    header,
    customer,
    cart,
    cartPrices,
    prices,
    promotions,
    skuPopup,
    member,
    vouchers,
    settlement,
    payment,
    life
  })

  return {
    panels,
    header,
    customer,
    context,
    cart,
    prices,
    promotions,
    cartPrices,
    gifts,
    lookups,
    skuPopup,
    member,
    warehouse,
    backup,
    vouchers,
    settlement,
    life,
    payment,
    scanning,
    newGoods,
    drafts,
    draftList: useDraftList({ life }),
    arrivals: useArrivals({ customer, member, scanning, settlement }),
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
