// The list table with 10,000 rows in it: what one page more costs, and whether scrolling stays smooth.
import { createApp, h, nextTick } from 'vue'
import '@/styles/base.css'
import { usePagedList } from '@/widgets/lists/usePagedList'
import type { TableColumn } from '@/widgets/table/columns'
import LhTable from '@/widgets/table/LhTable.vue'

const ROWS = 10_000
const PAGE = 50
const sold = (id: number) => ({
  id,
  goodsName: `纯棉圆领短袖 ${id}`,
  remark: id % 5 ? '' : '换季'.repeat(40),
  amount: id
})

const list = usePagedList(async (page) => ({
  rows: Array.from({ length: page === 1 ? ROWS : PAGE }, (_, place) => sold(ROWS * page + place)),
  page,
  totalPage: 1000
}))
type Sold = ReturnType<typeof sold>
const column: TableColumn<Sold>[] = [
  { type: 'selection', span: 2 },
  { prop: 'goodsName', label: '商品', span: 8 },
  { prop: 'remark', label: '备注', span: 8 },
  { prop: 'amount', label: '金额', span: 6, align: 'right' }
]
createApp({ render: () => h(LhTable<Sold>, { ...list.table, column, rowKey: 'id', useVirtualScroll: true }) }).mount(
  '#app'
)

const frame = () => new Promise<number>(requestAnimationFrame)

async function measureTable() {
  while (list.tableOption.list.length < ROWS) await frame()

  const pages: number[] = []
  for (let round = 0; round < 20; round++) {
    await frame()
    const begun = performance.now()
    await list.getList()
    await nextTick()
    void document.body.offsetHeight
    pages.push(performance.now() - begun)
  }

  const scroller = document.querySelector('.lh-table')!
  let longestFrame = 0
  let last = await frame()
  for (let step = 0; step < 300; step++) {
    // Mostly a steady finger, now and then a jump.
    scroller.scrollTop += step % 50 ? 300 : 60_000
    const now = await frame()
    longestFrame = Math.max(longestFrame, now - last)
    last = now
  }
  return { onePageMore: pages.sort((a, b) => a - b)[10]!, longestFrame }
}
Object.assign(window, { measureTable })
