import { sumBy } from 'es-toolkit'
import { computed, shallowRef, watch, type Ref } from 'vue'
import type { StorehouseOption } from '@/api/company'
import { getGoodsListStoredCountNew } from '@/api/register'
import { confirmRetailStoreOrder } from '@/api/stock'
import { isSameId } from '@/core/base/ids'
import { confirmed, showFail, showSuccess, showText } from '@/core/base/messages'
import type { PickedGoodsLine } from '@/core/trade/pickedLine'
import { playSound } from '@/devices/sound'
import { bookOnce } from '../bookOnce'
import { lookUpSku, tellCounted } from '@/widgets/documents/editor/lookUpSku'
import { onlyStorehouse } from './storehouses'
import { useEditor, withKey, type EditorLine } from '@/widgets/documents/editor/useEditor'
import { useLineStock } from './useLineStock'

export interface StocktakeLine extends EditorLine {
  /** "无" where the SKU has never been; nothing until the warehouse's stock is known. */
  beforeNumber?: number | string
  checkNumber: number
}

export const maxDetailCount = 500
const OTHER_WAYS = '请在岚禾进销存APP或岚禾进销存PC端进行盘点'
const OVER = `盘点单最多支持${maxDetailCount}个单品，超出部分无法加入，${OTHER_WAYS}`
const REACHED = `已盘点到${maxDetailCount}个单品上限，如需继续盘点，${OTHER_WAYS}`
const KINDS = {
  1: {
    danger: true,
    title: '全部盘点确认',
    message: '你选择的盘点类型为全部盘点，未盘点的商品库存将自动盘点为0。确定要全部盘点吗？'
  },
  2: {
    title: '部分盘点确认',
    message: '你选择的盘点类型为部分盘点，未盘点的商品库存不变，仅盘点的商品库存发生变化。确定要部分盘点吗？'
  }
}

const stockBefore = ({ beforeNumber }: StocktakeLine) => Number(beforeNumber) || 0
/** What is too much, or too little. */
export const profitOf = (line: StocktakeLine) => line.checkNumber - stockBefore(line)

/** A stocktake before it is booked: what was counted in one warehouse. */
export function useStocktakeEditor(visible: Ref<boolean>, refreshList: () => void) {
  const storehouse = shallowRef<StorehouseOption>()

  const editor = useEditor<StocktakeLine, object>({
    visible,
    name: '盘点单',
    draft: 'inventoryDraftOrder',
    logType: 'goods-storeList-addStore',
    kept: () => ({}),
    restored() {
      const count = editor.lines.value.length
      if (count > maxDetailCount)
        showFail(`${OVER}。当前草稿有${count}个单品，请先删除至${maxDetailCount}个以内再提交`, 4000)
      else if (count === maxDetailCount) showText(REACHED, 3000)
    },
    opened: () => void stock.refresh(),
    async scanned(code, isMeant): Promise<boolean> {
      const asked = storehouse.value
      if (!asked) return editor.refuse('请先选择仓库再扫码添加商品')
      const found = await lookUpSku(code, asked)
      if (!(await isMeant())) return false
      const before = found && editor.find(found)
      const isOver = found && !before && lines.value.length >= maxDetailCount
      if (isOver) showFail(OVER, 3000)
      if (!found || isOver) {
        playSound(true)
        return false
      }
      const line = before ?? { ...found, beforeNumber: found.currentNumber ?? 0, checkNumber: 0 }
      editor.putScanned({ ...line, checkNumber: line.checkNumber + 1 })
      playSound(false, 'media/scannerSuccessStore.mp3')
      if (!before && lines.value.length === maxDetailCount) showText(REACHED, 3000)
      else tellCounted(found, '盘点数量')
      // The piece came with the stock of the warehouse that was chosen when it was scanned.
      if (!isSameId(asked.val, storehouse.value?.val)) void stock.refresh()
      return true
    }
  })
  const { lines } = editor

  const stock = useLineStock<StocktakeLine>({
    lines: () => lines.value,
    storehouseId: () => storehouse.value?.val,
    ask: (storehouseId, all) => {
      const goodsList = all.map(({ goodsSn, colorId, sizeId }) => ({ goodsSn, colorId, sizeId }))
      return getGoodsListStoredCountNew({ storehouseId, goodsList: JSON.stringify(goodsList) })
    },
    take: (line, found) => ({ ...line, beforeNumber: found === null ? undefined : (found?.number ?? '无') }),
    update: editor.update
  })

  watch(
    visible,
    (isOpen) => {
      if (isOpen) storehouse.value = onlyStorehouse() ?? storehouse.value
    },
    { immediate: true }
  )

  function whyNotSent() {
    if (!storehouse.value) return '请选择仓库'
    if (!lines.value.length) return '请选择商品'
    return lines.value.length > maxDetailCount
      ? `${OVER}。当前有${lines.value.length}个单品，请先删除至${maxDetailCount}个以内再提交`
      : ''
  }

  return {
    ...editor,
    storehouse,
    totalCount: computed(() => sumBy(lines.value, ({ checkNumber }) => checkNumber)),
    totalProfitNumber: computed(() => sumBy(lines.value, profitOf)),
    updateGoodsBeforeNumber: stock.refresh,
    setCount: (line: StocktakeLine, checkNumber: number) => editor.put({ ...line, checkNumber }),

    /** The picker's whole selection. */
    afterSelectGoods(picked: PickedGoodsLine[]) {
      const count = picked.length
      if (count > maxDetailCount && count > lines.value.length) {
        const excess = count - maxDetailCount
        return showFail(`${OVER}。当前已选${count}个，超出${excess}个，请取消勾选后再确认`, 4000)
      }
      lines.value = picked.map((line) => {
        const before = editor.find(line)
        const checkNumber = Number(line.checkNumber) || (before?.checkNumber ?? 1)
        return { ...withKey(line), beforeNumber: before?.beforeNumber, checkNumber }
      })
      void stock.refresh()
      if (count === maxDetailCount) showText(REACHED, 3000)
      else if (count > maxDetailCount)
        showText(
          `已更新为${count}个单品，仍超过${maxDetailCount}个上限，请继续删减至${maxDetailCount}个以内再提交`,
          4000
        )
    },

    /** 1: what isn't in the list isn't in the warehouse either. 2: it stays as it is. */
    submitStocktake: (allStore: 1 | 2) =>
      editor.commit(async () => {
        const reason = whyNotSent()
        if (reason) showFail(reason, reason.startsWith(OVER) ? 4000 : undefined)
        if (reason || !(await confirmed({ ...KINDS[allStore], confirmButtonText: '继续执行' }))) return false
        if (!(await stock.isKnown('盘点前数量'))) return false
        const { val: storehouseId, storeId = '' } = storehouse.value!
        const order = {
          storeOrder: { allStore, storehouseId, storeId },
          storeOrderDtList: lines.value.map((line) => ({
            goodsSn: line.goodsSn,
            colorId: line.colorId,
            sizeId: line.sizeId,
            number: line.checkNumber,
            beforeNumber: stockBefore(line)
          }))
        }
        const pieces = lines.value.reduce((count, line) => count + Number(line.checkNumber), 0)
        const toBook = {
          booking: 'stocktake',
          recordId: editor.recordId(),
          about: lines.value.map(({ key }) => key),
          pieces
        } as const
        const reply = await bookOnce(toBook, () => confirmRetailStoreOrder(order), refreshList)
        if (!reply) return false
        if (reply.statusCode !== 1) {
          showFail(reply.content || '生成盘点单失败')
          return false
        }
        showSuccess('新增盘点单成功')
        refreshList()
        return true
      })
  }
}
