import { computed, ref, shallowRef, watch, type Ref } from 'vue'
import type { StorehouseOption } from '@/api/company'
import { getGoodsListStoredCount } from '@/api/goods'
import { saveStoreTransfer } from '@/api/stock'
import { refusedGoods } from '@/core/base/backend/reply'
import type { Id } from '@/core/base/ids'
import { isSameId } from '@/core/base/ids'
import { showAlert, showFail } from '@/core/base/messages'
import { sum } from '@/core/base/money'
import { appStore } from '@/core/store'
import { companySetting, stockBasis, transferMayGoNegative } from '@/core/store/companySettings'
import type { PickedGoodsLine } from '@/core/trade/pickedLine'
import { stockBy, stockName } from '@/core/trade/stock'
import { useStorehouseOptions } from '@/widgets/lists/useStorehouseOptions'
import { bookOnce } from '../bookOnce'
import { lookUpSku, tellCounted } from '@/widgets/documents/editor/lookUpSku'
import { useEditor, withKey, type EditorLine } from '@/widgets/documents/editor/useEditor'
import { useLineStock } from './useLineStock'

export interface TransferLine extends EditorLine {
  transferNumber: number
  /** In both warehouses before it; nothing until that is known. */
  outBeforeNumber?: number
  inBeforeNumber?: number
}

interface Storehouses {
  outStorehouse?: StorehouseOption
  inStorehouse?: StorehouseOption
  outStorehouseId?: Id
  inStorehouseId?: Id
}

const RIGHT = 'storeTransferOrderView'

/** What the warehouse has of it, by the figure that counts in this company. */
export const stockOf = ({ outBeforeNumber: number, availableNumber }: TransferLine) =>
  stockBy({ number, availableNumber }, stockBasis())

type Found = Parameters<Parameters<typeof useLineStock<TransferLine>>[0]['take']>[1]
const figureOf = (found: Found, figure: 'number' | 'availableNumber') =>
  found === null ? undefined : (found?.[figure] ?? 0)

/** A transfer before it is booked: what goes from one warehouse to another. */
export function useTransferEditor(
  visible: Ref<boolean>,
  /** Whether these may go although the warehouse hasn't got them. */
  mayGoNegative: (short: TransferLine[]) => Promise<boolean>,
  refreshList: () => void
) {
  const outStorehouse = shallowRef<StorehouseOption>()
  const inStorehouse = shallowRef<StorehouseOption>()
  const invalidGoodsList = ref<string[]>([])

  /** Where goods may leave from. */
  const sources = computed(() =>
    companySetting('noReadStoreTransferViewAcc') ? { showAllMulti: true as const } : { resourceEnName: RIGHT }
  )
  const { all: outStorehouses } = useStorehouseOptions(() => ({
    ...sources.value,
    showOnlyKey: true,
    filterDisabled: true
  }))
  function loadSources() {
    if (appStore.state.storehouse.resourceEnNameStorehouseListObj[RIGHT]?.length) return
    appStore
      .dispatch('storehouse/getStorehouseListForResourceEnName', { resourceEnName: RIGHT, multiStore: 1 })
      .catch(() => {
        // Whoever opens the list asks again, and is told.
      })
  }

  const editor = useEditor<TransferLine, Storehouses>({
    visible,
    name: '调拨单',
    draft: 'transferDraftOrder',
    kept: () => ({
      outStorehouseId: outStorehouse.value?.val ?? '',
      outStorehouse: outStorehouse.value,
      inStorehouseId: inStorehouse.value?.val ?? '',
      inStorehouse: inStorehouse.value
    }),
    restored(draft) {
      // Without a warehouse the record may be an empty one.
      outStorehouse.value = draft.outStorehouse?.val ? draft.outStorehouse : undefined
      inStorehouse.value = draft.inStorehouse?.val ? draft.inStorehouse : undefined
      // Older drafts hold quantities as they were typed.
      editor.update((line) => ({ ...line, transferNumber: Number(line.transferNumber) || 1 }))
    },
    opened: () => refreshStock(),
    cleared() {
      inStorehouse.value = undefined
    },
    async scanned(code, isMeant): Promise<boolean> {
      if (!outStorehouse.value) return editor.refuse('请先选择调出仓库')
      const found = await lookUpSku(code, outStorehouse.value)
      if (!found || !(await isMeant())) return false
      const line = editor.find(found) ?? { ...found, transferNumber: 0 }
      editor.putScanned({ ...line, transferNumber: line.transferNumber + 1 })
      tellCounted(found)
      refreshStock()
      return true
    }
  })
  const { lines } = editor

  const stockAt = (
    storehouse: Ref<StorehouseOption | undefined>,
    take: Parameters<typeof useLineStock<TransferLine>>[0]['take']
  ) =>
    useLineStock<TransferLine>({
      lines: () => lines.value,
      storehouseId: () => storehouse.value?.val,
      ask: (storehouseId, all) => {
        const goodsList = all.map(({ goodsSn, colorId, sizeId }) => ({ storehouseId, goodsSn, colorId, sizeId }))
        return getGoodsListStoredCount({ goodsList: JSON.stringify(goodsList) })
      },
      take,
      update: editor.update
    })
  const outStock = stockAt(outStorehouse, (line, found) => ({
    ...line,
    outBeforeNumber: figureOf(found, 'number'),
    availableNumber: figureOf(found, 'availableNumber')
  }))
  const inStock = stockAt(inStorehouse, (line, found) => ({ ...line, inBeforeNumber: figureOf(found, 'number') }))
  function refreshStock() {
    void outStock.refresh()
    void inStock.refresh()
  }

  watch(
    visible,
    (isOpen) => {
      if (!isOpen) return
      loadSources()
      invalidGoodsList.value = []
      if (!lines.value.length) outStorehouse.value = outStorehouses.value[0]
    },
    { immediate: true }
  )
  // The warehouses may come only now.
  watch(outStorehouses, ([first]) => {
    if (visible.value && !lines.value.length) outStorehouse.value ??= first
  })

  const transferDataSum = computed(() => {
    const total = (field: 'transferNumber' | 'outBeforeNumber' | 'inBeforeNumber') =>
      sum(lines.value.map((line) => line[field])).toString()
    return {
      transferTotal: total('transferNumber'),
      outBeforeNumberSum: total('outBeforeNumber'),
      inBeforeNumberSum: total('inBeforeNumber')
    }
  })

  function whyNotSent() {
    if (!outStorehouse.value) return '请选择调出仓库'
    if (!inStorehouse.value) return '请选择调入仓库'
    if (isSameId(outStorehouse.value.val, inStorehouse.value.val)) return '调出仓库与调入仓库不可相同'
    return lines.value.length ? '' : '请选择商品'
  }
  async function isInStock() {
    const short = lines.value.filter((line) => stockOf(line) < line.transferNumber)
    if (!short.length) return true
    if (transferMayGoNegative()) return mayGoNegative(short)
    showAlert(`有商品${stockName(stockBasis())}不足，不可调拨`, undefined, '库存提示')
    return false
  }

  const requestForm = () => {
    const { transferTotal, outBeforeNumberSum, inBeforeNumberSum } = transferDataSum.value
    return {
      storeTransferOrder: JSON.stringify({
        submitUserName: appStore.state.user.userLoginInfo?.userVO?.realName ?? '',
        state: 1,
        businessTime: Date.now(),
        transferNumber: transferTotal,
        outBeforeNumber: outBeforeNumberSum,
        inBeforeNumber: inBeforeNumberSum,
        totalAvailableRows: lines.value.length,
        outStorehouseId: outStorehouse.value?.val,
        outStoreId: outStorehouse.value?.storeId,
        inStorehouseId: inStorehouse.value?.val,
        inStoreId: inStorehouse.value?.storeId
      }),
      goods: JSON.stringify(
        lines.value.map((line) => ({
          goodsSn: line.goodsSn,
          colorId: line.colorId,
          sizeId: line.sizeId,
          transferNumber: line.transferNumber,
          inBeforeNumber: line.inBeforeNumber,
          outBeforeNumber: line.outBeforeNumber
        }))
      )
    }
  }

  return {
    ...editor,
    outStorehouse,
    inStorehouse,
    sources,
    invalidGoodsList,
    transferDataSum,
    refreshStock,
    setQuantity: (line: TransferLine, transferNumber: number) => editor.put({ ...line, transferNumber }),
    async setQuantities(transferNumber: number) {
      await editor.allScanned('请稍等...')
      editor.update((line) => ({ ...line, transferNumber }))
    },

    /** The picker's whole selection. */
    afterSelectGoods(picked: PickedGoodsLine[]) {
      lines.value = picked.map((line) => {
        const before = editor.find(line)
        const { outBeforeNumber, inBeforeNumber, transferNumber = 1 } = before ?? {}
        return {
          ...withKey(line),
          outBeforeNumber,
          inBeforeNumber,
          transferNumber: Number(line.transferNumber ?? transferNumber)
        }
      })
      refreshStock()
    },

    handleAddtransfer: () =>
      editor.commit(async () => {
        const reason = whyNotSent()
        if (reason) showAlert(reason)
        if (reason || !(await outStock.isKnown('库存')) || !(await inStock.isKnown('库存'))) return false
        if (!(await isInStock())) return false
        const pieces = lines.value.reduce((count, line) => count + Number(line.transferNumber), 0)
        const toBook = {
          booking: 'transfer',
          recordId: editor.recordId(),
          about: lines.value.map(({ key }) => key),
          pieces
        } as const
        const reply = await bookOnce(toBook, () => saveStoreTransfer(requestForm()), refreshList)
        if (!reply) return false
        if (reply.statusCode === 1) {
          invalidGoodsList.value = []
          showAlert('新增调拨单成功')
          refreshList()
          return true
        }
        invalidGoodsList.value = refusedGoods(reply) ?? invalidGoodsList.value
        showFail(reply.content || '新增调拨单失败')
        return false
      })
  }
}
