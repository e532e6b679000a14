import { computed, ref } from 'vue'
import { getRetailSupplierListSelect } from '@/api/suppliers'
import { useSearchedList } from './useSearchedList'

/** Suppliers to choose from, the disabled ones only when asked for. */
export function useSupplierOptions(showDisabled = false) {
  const suppliers = useSearchedList((query) =>
    getRetailSupplierListSelect({ ...query, showDisable: showDisabled ? 1 : 0 })
  )
  const refreshing = ref(false)
  async function refresh() {
    refreshing.value = true
    await suppliers.restart()
    refreshing.value = false
  }
  return {
    select: computed(() => ({
      ...suppliers.select.value,
      isRefresh: true,
      refreshing: refreshing.value,
      onRefresh: refresh
    })),
    supplierPaination: suppliers.pagination,
    supplierList: suppliers.list,
    gettingSupplierList: suppliers.loading,
    getSupplierListFail: suppliers.fail,
    nomoreSupplier: suppliers.finished,
    getSupplierList: suppliers.more,
    searchSupplierList: suppliers.search,
    resetSupplier: () => suppliers.restart(),
    renewSuppliers: suppliers.renew
  }
}
