import { expect, test } from 'vitest'
import { newSupplier, supplierFault } from './supplierForm'

test.each([
  [{}, undefined],
  [{ supplierName: '' }, '请输入供应商名称'],
  [{ showOrder: '' }, '排序值请输入大于0的整数'],
  [{ showOrder: 0.5 }, '排序值请输入大于0的整数'],
  [{ showOrder: 1.5 }, undefined],
  [{ discount: '' }, '默认折扣不能为空'],
  [{ discount: '0' }, '请输入1-10000的折扣值'],
  [{ discount: 10_001 }, '请输入1-10000的折扣值'],
  [{ discount: '12.5' }, '默认折扣只允许输入整数'],
  [{ discount: '九折' }, '默认折扣只允许输入整数'],
  [{ discount: '1.0' }, undefined],
  [{ discount: '1e3' }, undefined],
  [{ cellphone: '12012345678' }, '手机号码格式不正确'],
  [{ cellphone: '13912345678' }, undefined]
])('%j: %s', (typed, fault) => {
  expect(supplierFault({ ...newSupplier(), supplierName: '木棉', ...typed })).toBe(fault)
})
