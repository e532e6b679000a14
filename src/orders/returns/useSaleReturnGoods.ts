import { isEqual } from 'es-toolkit'
import { computed, ref, shallowRef } from 'vue'
import type { StorehouseOption } from '@/api/company'
import { getRetailRejectWholesaleOrder, type OrderListRow, type ReturnableSale } from '@/api/documents'
import { answerTo } from '@/core/base/backend/answer'
import { latest } from '@/core/base/latest'
import { setLog } from '@/core/base/log'
import { isGiven } from '@/core/base/money'
import { isSameSku, skuKey } from '@/core/trade/cart'
import { withCodelessNames } from '@/core/trade/codelessNames'
import { toReturnedLine, withQuantity, withReturnQuantity } from '@/core/trade/returnGoods'
import { appStore } from '@/core/store'
import { companyId } from '@/core/store/companySettings'
import { filterStorehousesByComStore, resolveSavedStorehouse } from '@/widgets/lists/storehouseSelection'
import type { Id } from '@/api/replies'
import type { NamedLine } from './namedLine'
import { ensureStorehouseLists, RETURN_RIGHT } from './returnStorehouses'
import { sentLine, type SentLine } from './sentLine'

type SoldLine = NonNullable<ReturnableSale['orderGoods']>[number]
type LoadedSale = ReturnableSale & { orderGoods: SoldLine[] }
const toLine = (line: SoldLine) => toReturnedLine(withCodelessNames(line))
export type SaleLine = ReturnType<typeof toLine>

type Storehouse = Partial<StorehouseOption>

/** What loadAnew says when less can come back now, or more. */
export const LEFT_CHANGED = '可退商品已变化，请核对退货数量后重新结算'

/** The sale, or why there is none. */
async function loadSale(ordersSn: string): Promise<LoadedSale | string> {
  const reply = await answerTo(getRetailRejectWholesaleOrder({ ordersSn }))
  const { order, orderGoods, content } = reply ?? {}
  if (reply?.statusCode !== 1 || !order || !orderGoods) return content || '系统异常，请联系顾问处理'
  return { ...reply, order, orderGoods }
}

/** Pieces, their money, and how much of that by phone. */
const whatIsLeft = ({ orderGoods, extraData }: LoadedSale) => ({
  lines: orderGoods.map(({ id, refundQuantity, goodsRefundAmount }) => ({ id, refundQuantity, goodsRefundAmount })),
  extraData
})

/** A sale with what comes back of it, and what is taken instead. */
export function useSaleReturnGoods(row: () => OrderListRow) {
  const sale = shallowRef<LoadedSale>()
  const saleLines = shallowRef<SaleLine[]>([])
  const exchangeGoodsList = shallowRef<NamedLine[]>([])
  const newest = latest()

  const storehouseMatchKind = ref<'' | 'exact' | 'depotOnly' | 'none' | 'fallback'>('')
  const resolvedStorehouse = shallowRef<Storehouse | null>(null)
  const storehouseMatchReady = ref(false)
  let resolving: Promise<void> | undefined

  /** The sale's warehouse takes its goods back, unless it is closed to this user, or belongs to another shop by now. */
  async function resolveStorehouse({ order }: ReturnableSale) {
    await ensureStorehouseLists()
    const { storehouse, comStore } = appStore.state
    const enabled = (storehouse.resourceEnNameStorehouseListObj[RETURN_RIGHT] ?? []).filter(
      ({ status }) => status === 1
    )
    const allowed = filterStorehousesByComStore(enabled, comStore.allComstore)
    const { depotId, storeId, ordersSn } = order
    if (sale.value?.order !== order) return
    if (allowed.length) {
      const { kind, storehouse: found } = resolveSavedStorehouse(allowed, { val: depotId, storeId })
      storehouseMatchKind.value = kind
      resolvedStorehouse.value = kind === 'exact' ? found : null
    } else {
      const text = order.depotName || row().depotName || ''
      storehouseMatchKind.value = 'fallback'
      resolvedStorehouse.value = { val: depotId, storeId, text, name: text }
      setLog('ali_retail_refund_storehouse_list_empty', '开单权限仓列表为空，按原单仓店预填', {
        cid: companyId(),
        ordersSn,
        depotId,
        storeId
      })
    }
    storehouseMatchReady.value = true
  }

  /** Where they come back to; until that is known, where they were sold from. */
  const storehouse = computed(() => {
    const { depotId, houseStoreId } = row()
    const { val = depotId, storeId = houseStoreId } = resolvedStorehouse.value ?? {}
    return isGiven(val) ? { val, storeId } : null
  })

  const returned = computed(() => saleLines.value.filter(({ quantity }) => quantity > 0))

  return {
    sale,
    saleLines,
    exchangeGoodsList,
    returned,
    storehouseMatchKind,
    resolvedStorehouse,
    storehouseMatchReady,
    storehouse,
    /** Which warehouse takes the goods is known: the settlement can open. */
    storehouseMatched: () => resolving ?? Promise.resolve(),

    /** What is wrong, if it can't be loaded; nothing also when another sale was opened meanwhile. */
    async load(): Promise<string | undefined> {
      const isNewest = newest()
      const loaded = await loadSale(row().ordersSn)
      if (!isNewest()) return undefined
      if (typeof loaded === 'string') return loaded
      sale.value = loaded
      saleLines.value = loaded.orderGoods.map(toLine)
      resolving = resolveStorehouse(loaded).catch(() => {})
      return undefined
    },
    /** What has to be told when something has come back meanwhile, or when that can't be found out. */
    async loadAnew(): Promise<string | undefined> {
      const own = sale.value
      const loaded = await loadSale(row().ordersSn)
      if (typeof loaded === 'string') return loaded
      if (!sale.value || sale.value !== own || isEqual(whatIsLeft(loaded), whatIsLeft(sale.value))) return undefined
      const wanted = new Map(saleLines.value.map((line) => [String(line.id), line.quantity]))
      sale.value = loaded
      saleLines.value = loaded.orderGoods
        .map(toLine)
        .map((line) => withReturnQuantity(line, Math.min(wanted.get(String(line.id)) ?? 0, line.maxRefundNumber)))
      return LEFT_CHANGED
    },
    reset() {
      newest()
      sale.value = undefined
      saleLines.value = []
      exchangeGoodsList.value = []
      resolvedStorehouse.value = null
      storehouseMatchKind.value = ''
      storehouseMatchReady.value = false
      resolving = undefined
    },

    setReturnQuantity: (line: SaleLine, quantity: number) =>
      void (saleLines.value = saleLines.value.map((one) => (one === line ? withReturnQuantity(line, quantity) : one))),
    /** The lines as they are sent. */
    sentLines: (): SentLine[] => [
      ...returned.value.map((line) => sentLine(line.id ?? '', line)),
      ...exchangeGoodsList.value.map((line) => sentLine(skuKey(line), line))
    ],
    /** Takes the booked pieces out of the lines; what was added to them since stays. */
    takeOut(sent: SentLine[]) {
      const bookedOf = (key: Id) => sent.find((line) => line.key === key)?.quantity ?? 0
      saleLines.value = saleLines.value.map((line) =>
        withReturnQuantity(line, Math.max(0, line.quantity - bookedOf(line.id ?? '')))
      )
      exchangeGoodsList.value = exchangeGoodsList.value.flatMap((line) => {
        const quantity = line.quantity - bookedOf(skuKey(line))
        return quantity > 0 ? withQuantity(line, quantity) : []
      })
    },
    returnNothing: () => void (saleLines.value = saleLines.value.map((line) => withReturnQuantity(line, 0))),
    /** Goods that are taken instead can't come back at the same time. */
    isTaken: (line: SaleLine) => exchangeGoodsList.value.some((taken) => isSameSku(taken, line)),
    barTaken() {
      const taken = new Set(exchangeGoodsList.value.map(skuKey))
      saleLines.value = saleLines.value.map((line) => {
        if (taken.has(skuKey(line))) return withReturnQuantity({ ...line, maxRefundNumber: 0 }, 0)
        return { ...line, maxRefundNumber: Math.max(0, line.originNum - (line.refundQuantity ?? 0)) }
      })
    }
  }
}
