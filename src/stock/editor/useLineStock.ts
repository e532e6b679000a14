import { ref } from 'vue'
import type { StockCountRow } from '@/api/goods'
import type { Id } from '@/core/base/ids'
import { latest } from '@/core/base/latest'
import { confirmed, showFail } from '@/core/base/messages'
import { isGiven } from '@/core/base/money'
import { stockRows } from '@/core/trade/stock'
import type { EditorLine } from '@/widgets/documents/editor/useEditor'

/**
 * What a warehouse has of all lines of a document. The warehouse may be changed while the answer is on its way: only the
 * newest question counts, and nothing is sent before it is answered.
 */
export function useLineStock<Line extends EditorLine>(kind: {
  lines: () => readonly Line[]
  storehouseId: () => Id | undefined
  ask: (storehouseId: Id, lines: readonly Line[]) => Promise<StockCountRow[]>
  /** With nothing where the SKU has never been, with null where nobody knows. */
  take: (line: Line, stock: StockCountRow | undefined | null) => Line
  update: (change: (line: Line) => Line) => void
}) {
  const state = ref<'known' | 'asking' | 'failed'>('known')
  const newest = latest()

  async function refresh() {
    const isNewest = newest()
    const storehouseId = kind.storehouseId()
    const lines = kind.lines()
    state.value = 'known'
    if (!isGiven(storehouseId) || !lines.length) return
    state.value = 'asking'
    const rows = await kind.ask(storehouseId, lines).catch(() => undefined)
    if (!isNewest()) return
    if (!Array.isArray(rows)) {
      // What another warehouse has would pass for this one's.
      kind.update((line) => kind.take(line, null))
      return void (state.value = 'failed')
    }
    const rowOf = stockRows(rows, storehouseId)
    const asked = new Set(lines.map(({ key }) => key))
    // Lines that have come since bring their own.
    kind.update((line) => (asked.has(line.key) ? kind.take(line, rowOf(line)) : line))
    state.value = 'known'
  }

  return {
    state,
    refresh,
    /** Whether a document may be sent as far as this is concerned; a failure can be tried again. */
    async isKnown(what: string) {
      if (state.value === 'asking') showFail(`正在更新商品的${what}，请稍后提交`)
      if (state.value === 'failed') {
        const message = `商品的${what}更新失败，暂时不能提交`
        if (await confirmed({ title: '提示', message, confirmButtonText: '重新获取' })) void refresh()
        return false
      }
      return state.value === 'known'
    }
  }
}
