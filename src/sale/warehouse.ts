import { computed, ref, watch } from 'vue'
import type { StorehouseOption } from '@/api/company'
import { setLog } from '@/core/base/log'
import { showText, whileBusy } from '@/core/base/messages'
import { messageOf } from '@/core/base/text'
import { appStore } from '@/core/store'
import { companyId } from '@/core/store/companySettings'
import { rememberSetting, userSetting } from '@/core/store/userSettings'
import { resolveSavedStorehouse } from '@/widgets/lists/storehouseSelection'
import type { Served } from './bundles/served'

const LAST_STOREHOUSE = 'wholesaleOrdersList.depot' as const
type Saved = Partial<Pick<StorehouseOption, 'val' | 'text' | 'storeId'>>

/** Traces how a register came to stand there without a warehouse. */
export const logStorehouse = (record: object) =>
  setLog('ali_retail_sale_storehouse_ensure', '', { ...record, cid: companyId() })

/** The warehouse that the goods leave. Its shop decides prices, promotions, coupons and accounts. */
export function useWarehouse({ identity, header, panels, cartPrices, vouchers, customerChoice }: Served) {
  const enabledOrderStorehouses = computed(() =>
    appStore.state.storehouse.storehouseListForOrder.filter(({ status }) => status === 1)
  )

  function applyStorehouse(option: Saved | null | undefined) {
    const { val, text = '', storeId = 0 } = option ?? {}
    if (val) header.chooseDepot({ val, text, storeId })
    return Boolean(val)
  }
  const resolveStorehouseOption = (saved?: Saved | null) =>
    resolveSavedStorehouse(enabledOrderStorehouses.value, saved).storehouse

  /**
   * The chosen one has been closed or deleted, as far as a list that has come can tell. A held order may bring one that
   * this user can't choose: whether they may sell from there is the backend's to say.
   */
  function isOutOfUse() {
    const listed = appStore.state.storehouse.allStorehouseListMulti
    const usable = listed.filter(({ status }) => status === 1)
    const chosen = header.storehouse.value
    return Boolean(chosen && listed.length && !resolveSavedStorehouse(usable, chosen).storehouse)
  }

  /** Loads what is missing; true when it has asked. A failure leaves the register without a warehouse. */
  async function ensureStorehouseLists(source = 'init') {
    const wasStorehouseEmpty = !enabledOrderStorehouses.value.length
    const wasComStoreEmpty = !appStore.state.comStore.allComstore.length
    if (!wasStorehouseEmpty && !wasComStoreEmpty) return false
    const log = (more: object) =>
      logStorehouse({
        source,
        wasStorehouseEmpty,
        wasComStoreEmpty,
        afterCount: enabledOrderStorehouses.value.length,
        ...more
      })
    try {
      await Promise.all([
        wasStorehouseEmpty && appStore.dispatch('storehouse/getAllStorehouseList'),
        wasComStoreEmpty && appStore.dispatch('comStore/getAllComstoreList')
      ])
      log({ applied: false })
      return true
    } catch (error) {
      log({ errorMsg: messageOf(error).slice(0, 120) })
      return false
    }
  }

  /** What this user chose last. */
  function savedStorehouse() {
    const saved = userSetting<Saved>(LAST_STOREHOUSE)
    const text = appStore.state.user.userConfigs?.find(({ configKey }) => configKey === LAST_STOREHOUSE)?.configValue
    if (!saved && text && text !== 'null')
      logStorehouse({ source: 'applyDefault_parse', errorMsg: String(text).slice(0, 120) })
    return saved
  }

  /** The only one there is, else the one that this user chose last; true when that has decided it. */
  function applyDefaultStorehouse() {
    if (header.storehouse.value) return false
    const [only, ...others] = enabledOrderStorehouses.value
    if (only && !others.length) return applyStorehouse(only)
    return applyStorehouse(resolveStorehouseOption(savedStorehouse()))
  }

  /** Prices, promotions, coupons and accounts are those of the new shop. */
  async function moveTo(choose: () => unknown) {
    // Accounts that a held order has brought belong to its shop.
    if (header.orderDetail.value.ordersSn) header.update({ payment: [] })
    header.chooseDepot(null)
    choose()
    await Promise.allSettled([customerChoice.loadApplyCoupons(), cartPrices.refreshCart()])
  }

  /** Nothing is sold from a warehouse that is out of use. What the user has chosen last is still remembered. */
  function letGo() {
    const { text } = header.storehouse.value!
    void moveTo(applyDefaultStorehouse)
    const now = header.storehouse.value?.text
    showText(`仓库“${text}”已停用或删除，${now ? `已改为“${now}”` : '请重新选择仓库'}`)
  }
  const mayLetGo = () => !panels.isFormShown.value && !panels.busyWith.value && !vouchers.couponMap.value.size

  const storehousePopupVisible = ref(false)
  function mayChangeStorehouse() {
    if (!panels.mayChange('请先取消收银，再修改仓库')) return false
    const hasVouchers = vouchers.couponMap.value.size > 0
    // Vouchers hold in their shop alone.
    if (hasVouchers) showText('订单存在抖音券无法切换仓库，请先移除抖音券')
    return !hasVouchers
  }

  return {
    storehousePopupVisible,
    showStorehousePopup: () => void (storehousePopupVisible.value = mayChangeStorehouse()),
    enabledOrderStorehouses,
    resolveStorehouseOption,
    applyStorehouse,
    ensureStorehouseLists,
    applyDefaultStorehouse,

    /** Asked for at each showing of the register. What fails leaves the warehouse that is chosen. */
    renewLists: () =>
      appStore
        .dispatch('storehouse/renewStorehouses', [
          'storehouseListForOrder',
          'storehouseListForOrderMulti',
          'allStorehouseListMulti'
        ])
        .catch(() => {}),

    /** As soon as the warehouses are known, the register takes one; and another when that is out of use. */
    watchList(isShown: () => boolean) {
      watch(
        () => isShown() && mayLetGo() && isOutOfUse(),
        (mustGo) => void (mustGo && letGo())
      )
      watch(
        () => enabledOrderStorehouses.value.length,
        async (count, before) => {
          if (!count || before || !isShown() || header.storehouse.value) return
          const hasLoaded = await ensureStorehouseLists('watch')
          const applied = applyDefaultStorehouse()
          if (hasLoaded || applied) logStorehouse({ source: 'watch', afterCount: count, applied })
        }
      )
      // Which one she chose last may be known only now.
      watch(
        () => Boolean(appStore.state.user.userConfigs),
        (areThere) => void (areThere && !header.storehouse.value && mayLetGo() && moveTo(applyDefaultStorehouse))
      )
    },

    /** The cashier's choice; nothing for none. Prices and promotions of the new shop follow. */
    async setStorehouse(option?: StorehouseOption | null) {
      if (!mayChangeStorehouse()) return
      const isStill = identity.stillThis()
      await whileBusy('请稍等...', cartPrices.arrived)
      if (!isStill()) return
      const moved = moveTo(() => applyStorehouse(option))
      const { depot } = header.orderDetail.value
      const configValue = depot && JSON.stringify(depot)
      void rememberSetting({ configKey: LAST_STOREHOUSE, configValue, device: 2 })
      await moved
    }
  }
}
export type Warehouse = ReturnType<typeof useWarehouse>
