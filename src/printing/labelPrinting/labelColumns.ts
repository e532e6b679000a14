import { centred, type TableColumn } from '@/widgets/table/columns'
import type { LabelPrintRow } from './useLabelPrintGoods'
import type { Origin } from './origins'

type Columns = TableColumn<LabelPrintRow>[]

const selection = { type: 'selection', span: 1, selectable: ({ printNum }: LabelPrintRow) => printNum > 0 } as const
const fields = (...columns: [prop: keyof LabelPrintRow | 'goodsImg', label: string, span: number][]): Columns =>
  centred(
    columns.map(([prop, label, span]) => ({
      ...(prop === 'goodsImg' ? { prop, slot: true } : { prop }),
      label,
      span,
      ...(prop === 'name' && { ellipsis: 1 }),
      figure: prop === 'currentNumber'
    }))
  )

export function labelColumns(isSku: boolean, { picksGoods, skuBarCode }: Origin): Columns {
  if (isSku)
    return [
      selection,
      ...fields(
        ['printNum', '打印份数', 3],
        ['goodsImg', '商品图片', 2],
        ['name', '商品名称', 3],
        ['goodsSn', '货号', 3],
        ['colorName', '颜色', 2],
        ['sizeName', '尺码', 2],
        ['skuBarCode', skuBarCode, 3],
        ['currentNumber', '当前库存', 2],
        ['updateTime', '最近更新时间', 3]
      )
    ]
  return [
    ...(picksGoods ? [selection] : []),
    ...fields(
      ['printNum', '打印份数', 3],
      ['goodsImg', '商品图片', 3],
      ['name', '商品名称', 3],
      ['goodsSn', '货号', 4],
      ['barCode', '条码', 4],
      ['currentNumber', '当前库存', 3],
      ['updateTime', '最近更新时间', picksGoods ? 3 : 4]
    )
  ]
}
