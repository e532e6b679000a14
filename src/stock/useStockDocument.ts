import { shallowRef } from 'vue'
import type { Listed, ReplyWith } from '@/api/replies'
import { accepted } from '@/core/base/backend/reply'
import { usePagedList } from '@/widgets/lists/usePagedList'

/** Header and lines of the document on show, loaded as it opens. What acts on it waits for its order. */
export function useStockDocument<Order, Line>(
  load: () => Promise<ReplyWith<{ order: Order; orderGoods: Listed<Line> }>>,
  shown = (line: Line) => line
) {
  const order = shallowRef<Order>()
  const lines = usePagedList<Line>(async () => {
    const reply = await load()
    const detail = accepted({ ...reply, content: reply.content || '获取单据详情失败' })
    order.value = detail.order
    return { rows: (detail.orderGoods ?? []).map(shown), page: 1, totalPage: 1 }
  })
  return { order, lines, loaded: lines.restartList() }
}
