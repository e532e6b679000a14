/*
 * Keeps the shop's suppliers: lists them, offers them for selection, and adds, edits or removes
 * them. Adding and editing run through the same save, which tells them apart by the supplier's id;
 * the endpoints differ in the right they need.
 */
import type { Supplier } from '../../src/api/suppliers.ts'
import { needs, ok, optionList, rows, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { refuse } from '../refusal.ts'
import { nextId } from '../shop/papers.ts'
import type { Shop } from '../shop/types.ts'
import { removeRecord } from '../shop/usage.ts'

const SUPPLIER = '/admin/inner/supplier/'

/**
 * Ids from a query are text, hence the conversion. An unknown id ends the request.
 */
const find = (shop: Shop, id: unknown) =>
  shop.suppliers.find((supplier) => supplier.id === Number(id)) ?? refuse('供应商不存在')

const save = ({ shop, query }: Call) => {
  const supplier = JSON.parse(query.supplierVO ?? '') as Supplier
  // Compared before anything is written. A supplier may keep its own name, which is recognised by
  // a strictly equal id.
  if (shop.suppliers.some(({ id, supplierName }) => supplierName === supplier.supplierName && id !== supplier.id))
    refuse('供应商名称已存在')
  // Editing merges into the stored record, so fields that weren't sent keep their values. A
  // missing id or 0 means a new supplier.
  if (supplier.id) Object.assign(find(shop, supplier.id), supplier)
  else shop.suppliers.push({ ...supplier, id: nextId(shop) })
  return ok()
}

export const suppliers: Endpoints = {
  [`${SUPPLIER}supplierListJSON.ac`]: needs(
    'supplierView',
    answers('getSupplierListData', (call: Call) => {
      const { supplierName = '', cellphone = '' } = call.body
      // filter returns a new array, so sorting leaves the shop's own order alone. showOrder is
      // compared as a number, which puts 9 before 10.
      return rows(
        call.shop.suppliers
          .filter((row) => row.supplierName.includes(supplierName) || row.cellphone?.includes(cellphone))
          .sort((a, b) => Number(a.showOrder) - Number(b.showOrder)),
        call
      )
    })
  ),
  [`${SUPPLIER}getRetailSupplierListSelectJSON.ac`]: answers('getRetailSupplierListSelect', (call: Call) =>
    optionList(
      call.shop.suppliers
        .filter(({ status }) => Number(status) === 1 || call.query.showDisable === '1')
        .map(({ id, supplierName, discount, status }) => ({
          id,
          text: supplierName,
          discount: Number(discount ?? 100),
          status: Number(status)
        })),
      call
    )
  ),
  [`${SUPPLIER}supplierGet.ac`]: answers('getSupplier', ({ shop, query }: Call) => ({
    ...ok(),
    objSupplier: find(shop, query.id)
  })),
  [`${SUPPLIER}supplierBaseInfoAdd.ac`]: needs('supplierAdd', answers('addSupplierBaseInfo', save)),
  [`${SUPPLIER}supplierBaseInfoEdit.ac`]: needs('supplierEdit', answers('editSupplierBaseInfo', save)),
  [`${SUPPLIER}supplierDelete.ac`]: needs(
    'supplierDelete',
    answers('deleteSupplier', ({ shop, query }: Call) => ok(removeRecord(shop, 'suppliers', query.id)))
  )
}
