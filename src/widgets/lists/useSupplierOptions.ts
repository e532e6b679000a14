import { getRetailSupplierListSelect } from '@/api/suppliers'
import { useSearchedList } from './useSearchedList'

/** Suppliers to choose from, the disabled ones only when asked for. */
export function useSupplierOptions(showDisabled = false) {
  const suppliers = useSearchedList((query) =>
    getRetailSupplierListSelect({ ...query, showDisable: showDisabled ? 1 : 0 })
  )
  return {
    select: suppliers.select,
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
