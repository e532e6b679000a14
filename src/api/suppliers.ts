import type { Id, OptionListPage, ReplyWith, RowsPage, SearchQuery, ServerReply } from './replies'
import { as, post, write } from './rows'

/** A supplier. An edited one goes back whole, with the fields that only the backend knows. */
export interface Supplier {
  id: Id
  supplierName: string
  handler?: string
  cellphone?: string
  /** Percent. */
  discount?: number | string
  showOrder?: number | string
  status?: number
  remark?: string
}

export interface SupplierOption {
  id: Id
  text: string
  discount?: number
  /** 0 once it is disabled. */
  status?: number | boolean
}

const SUPPLIER = '/admin/inner/supplier/'

/** The search text stands in each of the last three. */
export const getSupplierListData = post<
  RowsPage<Supplier>,
  { page: number; sortParams: string; supplierNamePy?: string; supplierName?: string; cellphone?: string }
>(`${SUPPLIER}supplierListJSON.ac`, as.form)
export const getRetailSupplierListSelect = post<
  OptionListPage<SupplierOption>,
  SearchQuery & {
    /** 1: the disabled ones too. */
    showDisable: 0 | 1
  }
>(`${SUPPLIER}getRetailSupplierListSelectJSON.ac`, as.query)
type SupplierReply = ReplyWith<{ objSupplier: Supplier }>
export const getSupplier = post<SupplierReply, { id: Id }>(`${SUPPLIER}supplierGet.ac`, as.query)
/** The same for the supplier screens, which send it as they save it. */
export const getSupplierToEdit = post<SupplierReply, { id: Id }>(`${SUPPLIER}supplierGet.ac`, as.queryUnderForm)
/** The supplier as JSON text. */
export const addSupplierBaseInfo = write<ServerReply, { supplierVO: string }>(
  `${SUPPLIER}supplierBaseInfoAdd.ac`,
  as.queryUnderForm
)
export const editSupplierBaseInfo = write<ServerReply, { supplierVO: string }>(
  `${SUPPLIER}supplierBaseInfoEdit.ac`,
  as.queryUnderForm
)
export const deleteSupplier = write<ServerReply, { id: Id }>(`${SUPPLIER}supplierDelete.ac`, as.queryUnderForm)
