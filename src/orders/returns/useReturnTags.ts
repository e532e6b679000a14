import { sumBy } from 'es-toolkit'
import { computed, ref, type Ref } from 'vue'
import type { StorehouseOption } from '@/api/company'
import { ITEM_TYPE } from '@/core/base/constants'
import { confirmed, showText, whileBusy } from '@/core/base/messages'
import { isSameSku } from '@/core/trade/cart'
import type { SoldTag } from '@/devices/rfid/reports'
import type { ReadGoods } from '@/devices/rfid/tagGoods'
import { useRfidScan } from '@/devices/rfid/useRfidScan'
import type { FreeReturnLine } from './useFreePrices'

const namesOf = (lines: FreeReturnLine[]) => [...new Set(lines.map(({ goodsName }) => goodsName || ''))].join('、')

/** Goods that come back by their tags. The tag system takes back only what was sold: nothing is sold beside them. */
export function useReturnTags({
  lines,
  storehouse,
  addGoodsList,
  clearOrder,
  refuse
}: {
  lines: () => FreeReturnLine[]
  storehouse: Readonly<Ref<StorehouseOption | undefined>>
  addGoodsList: (read: ReadGoods[]) => void
  clearOrder: () => void
  refuse: (message: string) => boolean
}) {
  const ofType = (wanted: number) => computed(() => lines().filter(({ type }) => type === wanted))
  const back = ofType(ITEM_TYPE.REFUND)
  const taken = ofType(ITEM_TYPE.SALE)

  const scan = useRfidScan({
    mode: 'refund',
    addGoodsList,
    piecesOf: (sku) => sumBy(back.value, (line) => (isSameSku(line, sku) ? line.quantity : 0)),
    clearOrder,
    getVisibleStoreId: () => storehouse.value?.storeId ?? null,
    beforeStart() {
      if (!storehouse.value) return refuse('请先选择仓库')
      if (taken.value.length) showText('退换货单仅支持退货业务，请先移除销售商品或改用收银单')
      return !taken.value.length
    }
  })
  const { rfidEntryVisible, state } = scan

  /** Of each goods that comes back in more pieces than tags were read, the first line. */
  const short = computed(() => {
    const styles = new Map<string, { line: FreeReturnLine; quantity: number }>()
    for (const line of back.value) {
      const { line: first = line, quantity = 0 } = styles.get(line.goodsSn) ?? {}
      styles.set(line.goodsSn, { line: first, quantity: quantity + line.quantity })
    }
    return [...styles.values()].flatMap(({ line, quantity }) =>
      scan.isMissingCode(line.goodsSn, quantity) ? line : []
    )
  })
  const shortStyles = computed(() => new Set(rfidEntryVisible.value ? short.value.map(({ goodsSn }) => goodsSn) : []))

  const refusalVisible = ref(false)
  const isRefused = () => (refusalVisible.value = taken.value.length > 0)

  /** What has been read is among the lines afterwards. */
  const stopAndApply = () =>
    state.status === 'scanning' || state.settling ? whileBusy('请稍等...', scan.stopAndApply) : scan.stopAndApply()

  return {
    ...scan,
    stopAndApply,
    isRfidMissing: ({ type, goodsSn }: FreeReturnLine) => type === ITEM_TYPE.REFUND && shortStyles.value.has(goodsSn),

    /** 无法提交结算: why, in pieces and names. */
    refusalVisible,
    refusal: computed(() => {
      const count = (some: FreeReturnLine[]) => some.reduce((pieces, { quantity }) => pieces + quantity, 0)
      const [sold, returned] = [taken.value, back.value].map((some) => `${count(some)} 件 (${namesOf(some) || '-'})`)
      return `销售 ${sold} · 退货 ${returned}`
    }),

    async rfidSettleGate() {
      if (!rfidEntryVisible.value) return true
      if (!state.usedRfid && !state.roundScanned) return true
      if (isRefused()) return false
      await stopAndApply()
      if (isRefused()) return false
      const names = short.value.map(({ goodsName }) => goodsName || '')
      scan.makeUp(names.length > 0)
      const isAccepted =
        !names.length ||
        (await confirmed({
          title: '缺码提示',
          message: `当前单据存在 ${names.length} 个无唯一码商品：${names.join('、')}`,
          confirmButtonText: '继续结算',
          cancelButtonText: '返回补扫'
        }))
      if (isAccepted) scan.makeUp(false)
      return isAccepted
    },

    /** Tags that have come back with the document: the door takes them in again. */
    returned: (tags: SoldTag[]) => void (rfidEntryVisible.value && scan.finish(tags.map(({ unicode }) => unicode)))
  }
}
