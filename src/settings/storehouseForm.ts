import type { StorehouseForm, StorehouseOption } from '@/api/company'

export const newStorehouse = (): StorehouseForm => ({
  storehouseName: '',
  remark: '',
  storeId: 0,
  administratorId: '',
  showOrder: 100,
  status: '1'
})

/** A warehouse of the list as it goes back, with the fields that only the backend knows. */
export const storehouseToEdit = ({ name = '', status, ...others }: StorehouseOption): StorehouseForm => ({
  ...others,
  storehouseName: name,
  status: String(status ?? '')
})

/** What the user has to mend before the warehouse can be saved. */
export function storehouseFault({ storehouseName, administratorId, showOrder }: StorehouseForm): string | undefined {
  if (!storehouseName) return '请输入仓库名'
  if (administratorId === '') return '请选择负责人'
  return Number(showOrder) >= 1 ? undefined : '排序值请输入大于0的数'
}
