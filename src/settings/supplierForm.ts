import type { Id } from '@/api/replies'
import type { Supplier } from '@/api/suppliers'
import { isPhoneNumber } from '@/core/base/text'

/** A new one has no id yet. */
export type SupplierForm = Omit<Supplier, 'id'> & { id?: Id }

export const newSupplier = (): SupplierForm => ({
  supplierName: '',
  remark: '',
  handler: '',
  discount: 100,
  showOrder: 100,
  status: 1,
  cellphone: ''
})

/** What the user has to mend before the supplier can be saved. */
export function supplierFault({ supplierName, showOrder, discount, cellphone }: SupplierForm): string | undefined {
  if (!supplierName) return '请输入供应商名称'
  if (!(Number(showOrder) >= 1)) return '排序值请输入大于0的整数'
  if (discount == null || discount === '') return '默认折扣不能为空'
  const percent = Number(discount)
  if (percent < 1 || percent > 10_000) return '请输入1-10000的折扣值'
  if (!Number.isInteger(percent)) return '默认折扣只允许输入整数'
  return cellphone && !isPhoneNumber(cellphone) ? '手机号码格式不正确' : undefined
}
