import { onScopeDispose } from 'vue'
import { getGoodsListForPrintBarcode, type LabelGoodsQuery, type LabelGoodsRow } from '@/api/goods'
import type { Only } from '@/api/rows'
import { accepted } from '@/core/base/backend/reply'
import { showAlert } from '@/core/base/messages'
import { dayText } from '@/core/base/time'
import { appStore } from '@/core/store'
import { defaultCopies, type TemplateInUse } from '@/core/trade/labels/templateInUse'
import { fromRows, usePagedList } from '@/widgets/lists/usePagedList'

export const BY_GOODS = '1'
export const BY_SKU = '2'

/** Goods, or one of their SKUs, with the number of labels to print. */
export interface LabelPrintRow extends Omit<LabelGoodsRow, 'updateTime'> {
  uniqueKey: string
  updateTime: string
  printNum: number
  /** The SKU's own picture, or that of its goods. */
  originImg?: string
}

/** The backend expects these in every query. */
const ANY = { operator: 3, isOnSale: 1, _search: false, sord: '', sidx: '' } as const
const NOTHING = { rows: [], page: 1, totalPage: 0 }

const uniqueKeyOf = ({ goodsSn, id, goodId, colorId, sizeId }: LabelGoodsRow) =>
  (colorId ?? sizeId) == null ? String(goodsSn ?? id ?? goodId ?? '') : [goodsSn, colorId, sizeId].join('-')

/** Names of colours and sizes change: those of the lists count. */
async function withPresentNames(rows: LabelGoodsRow[]): Promise<LabelGoodsRow[]> {
  const { color, size } = appStore.state
  const isNew = ({ colorId, sizeId }: LabelGoodsRow) =>
    (Number(colorId) && !color.allColorMap?.[colorId!]) || (Number(sizeId) && !size.allSizeMap?.[sizeId!])
  if (rows.some(isNew)) {
    try {
      await appStore.dispatch('size/setSizes', {})
      await appStore.dispatch('color/setColors', {})
    } catch {
      // The request has told of its failure.
    }
  }
  return rows.map((row) => ({
    ...row,
    colorName: Number(row.colorId) ? (color.allColorMap?.[row.colorId!] ?? '') : row.colorName,
    sizeName: Number(row.sizeId) ? (size.allSizeMap?.[row.sizeId!] ?? '') : row.sizeName
  }))
}

/**
 * What labels can be printed of. The list waits for what its popup has to find out first, and gives each row as many
 * labels as the template in use says. All its pages belong to the query of the first.
 */
export function useLabelPrintGoods<Query extends LabelGoodsQuery>(
  query: () => Query & Only<LabelGoodsQuery, Query>,
  opening: () => Promise<TemplateInUse | undefined>
) {
  let isOpen = true
  onScopeDispose(() => void (isOpen = false))

  let asked: LabelGoodsQuery = {}
  return usePagedList<LabelPrintRow>(async (page, isNewest) => {
    const template = await opening()
    if (!isOpen || !isNewest()) return NOTHING
    if (appStore.state.user.defaultConfig.storeHouse?.id === undefined) {
      showAlert('当前账号下没有可用仓库，请检查仓库启用状态和查看权限！', undefined, '提示')
      return NOTHING
    }
    if (page === 1) asked = query()
    const { object } = accepted(await getGoodsListForPrintBarcode({ ...ANY, ...asked, page }))
    if (!object || !isNewest()) return NOTHING
    const found = fromRows(object)
    const rows = asked.listModel === BY_SKU ? await withPresentNames(found.rows) : found.rows
    return {
      ...found,
      rows: rows.map((row) => ({
        ...row,
        uniqueKey: uniqueKeyOf(row),
        updateTime: dayText(row.updateTime),
        printNum: defaultCopies(template?.copies ?? {}, row.currentNumber),
        originImg: row.skuImgUrl || row.imagine
      }))
    }
  })
}
