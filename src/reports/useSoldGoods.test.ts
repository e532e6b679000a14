import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { nextTick, shallowReactive } from 'vue'
import { httpRequest } from '@/core/base/backend/request'
import { appStore } from '@/core/store'
import { rangeOf } from '@/widgets/dates/ranges'
import type { ReportPage } from './reportPage'
import { noFilter, SOLD_BY_STYLE, SOLD_BY_SKU, useSoldGoods } from './useSoldGoods'

vi.mock('@/core/base/backend/request', () => ({ httpRequest: vi.fn(async () => ({ page: 1, total: 1, rows: [] })) }))

/** The lists that were asked for since the last look, with what they were narrowed down by. */
async function asked() {
  await nextTick()
  const lists = vi.mocked(httpRequest).mock.calls.flatMap(([{ url, data }]) => {
    const { searchKey, blandId } = data as { searchKey: string; blandId: number | null }
    const view = url.includes('soldGoodsGroupByGoodsList') ? '商品' : '单品'
    return url.includes('Sum') ? [] : `${view} ${blandId ?? searchKey}`
  })
  vi.mocked(httpRequest).mockClear()
  return lists
}
beforeEach(() => localStorage.clear())
const page = () => shallowReactive({ searchValue: rangeOf('week'), sourceTerminal: '' }) as unknown as ReportPage

test('filters count once they are asked for, and for the hidden view when it is shown', async () => {
  const report = useSoldGoods(page())
  const { filterForm, selectValue } = report
  report.resetFilterForm()
  expect(await asked()).toEqual(['单品 ', '商品 '])
  filterForm.searchKey = 'T1'
  expect(await asked()).toEqual([])
  report.filterHandler()
  expect(await asked()).toEqual(['单品 T1'])
  selectValue.value = SOLD_BY_STYLE
  expect(await asked()).toEqual(['商品 T1'])
  selectValue.value = SOLD_BY_SKU
  expect(await asked()).toEqual([])
  filterForm.blandId = 3
  report.filterHandler()
  expect(await asked()).toEqual(['单品 3', '商品 3'])
  report.searchBarcode('T2')
  expect(await asked()).toContain('商品 T2')
})

test('each filter is sent', async () => {
  const { filterForm, filterHandler } = useSoldGoods(page())
  const chosen = Object.fromEntries(Object.keys(noFilter()).map((field, place) => [field, `${70 + place}`]))
  Object.assign(filterForm, chosen)
  vi.mocked(httpRequest).mockClear()
  filterHandler()
  await nextTick()
  const [{ data }] = vi.mocked(httpRequest).mock.calls[0]!
  expect(Object.values(data as object)).toEqual(expect.arrayContaining(Object.values(chosen)))
})

test('a category that is deleted narrows nothing down any more', async () => {
  const { filterForm, filterHandler } = useSoldGoods(page())
  const listed = (...ids: number[]) => appStore.commit('category/getCategoryList', ids.map((id) => ({ id })) as never)
  const latest = () => vi.mocked(httpRequest).mock.lastCall![0].data
  listed(5, 6)
  filterForm.categoryId = 5
  filterHandler()
  await nextTick()
  expect(latest()).toMatchObject({ categoryId: '5' })
  listed(6)
  await nextTick()
  expect(latest()).toMatchObject({ categoryId: null })
})

test('totals are those of the latest query, whichever come first', async () => {
  const sums: ((reply: object) => void)[] = []
  vi.mocked(httpRequest).mockImplementation(({ url }) =>
    url.includes('Sum')
      ? new Promise((resolve) => sums.push(resolve as never))
      : (Promise.resolve({ rows: [] }) as never)
  )
  const { skus, resetFilterForm, filterHandler } = useSoldGoods(page())
  resetFilterForm()
  await nextTick()
  filterHandler()
  await nextTick()
  const latest = sums.length - 1
  for (let place = latest; place >= 0; place--) sums[place]!({ statusCode: 1, object: { place } })
  await flushPromises()
  expect(skus.state.totals).toEqual({ place: latest })
})
