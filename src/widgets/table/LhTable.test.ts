import { mount } from '@vue/test-utils'
import { expect, expectTypeOf, test } from 'vitest'
import type { TableColumn } from './columns'
import LhTable from './LhTable.vue'
import { useColumnSort } from './useColumnSort'

interface Piece {
  id: number
  name: string
}
const pieces = (...ids: number[]): Piece[] => ids.map((id) => ({ id, name: `第${id}件` }))

test('a header turns its sort over: up, down, none; another one starts at up', () => {
  const changes: unknown[] = []
  const { cycleSort, clearSort } = useColumnSort(({ prop, order }) => changes.push(`${prop} ${order}`))
  for (const prop of ['price', 'price', 'price', 'price', 'stock']) cycleSort({ prop, sortable: true })
  cycleSort({ prop: 'name' })
  clearSort()
  expect(changes).toEqual(['price asc', 'price desc', 'price ', 'price asc', 'stock asc', ' '])
})

test('a column shows what its rows have, or says that a slot fills it', () => {
  expectTypeOf<{ prop: 'season' }>().not.toExtend<TableColumn<Piece>>()
  expectTypeOf<{ prop: 'season'; slot: true } | { prop: 'name' }>().toExtend<TableColumn<Piece>>()
})

const column: TableColumn<Piece>[] = [
  { type: 'selection', selectable: ({ id }) => id !== 2 },
  { prop: 'name', label: '名称' }
]
const tableOf = (data: Piece[]) => {
  const table = mount(LhTable as never, { props: { column, data, page: 1, rowKey: 'id' } as never })
  const boxes = () => table.findAll('[role=checkbox]')
  return {
    table,
    tap: (place: number) => boxes()[place]!.trigger('click'),
    ticked: () => boxes().map((box) => box.attributes('aria-checked') === 'true'),
    exposed: table.vm as unknown as { toggleRowSelection(rows: Piece | Piece[], selected?: boolean): void }
  }
}

test('the box over all rows ticks those that may be, and unticks no other', async () => {
  const { table, tap, ticked, exposed } = tableOf(pieces(1, 2, 3))
  await tap(0)
  expect(ticked()).toEqual([true, true, false, true])
  exposed.toggleRowSelection(pieces(2), true)
  await tap(0)
  expect(ticked()).toEqual([false, false, true, false])
  expect(table.emitted('select-all')!.map(([selection]) => (selection as Piece[]).length)).toEqual([2, 1])
})

test('a tick is no tap on the row; a row that may not be selected only says so', async () => {
  const { table, tap } = tableOf(pieces(1, 2))
  await tap(1)
  await tap(2)
  expect(table.emitted()).toMatchObject({
    select: [[{ id: 1 }, true, [{ id: 1 }]]],
    'selection-change': [[[{ id: 1 }]]],
    'select-disabled': [[{ id: 2 }, 1]]
  })
  expect(table.emitted('row-click')).toBeUndefined()
})

test('several rows at once are one change, and rows that come again are still ticked', async () => {
  const { table, ticked, exposed } = tableOf(pieces(1, 3))
  exposed.toggleRowSelection(pieces(1, 3))
  expect(table.emitted('selection-change')).toHaveLength(1)
  expect(table.emitted('select')).toBeUndefined()
  await table.setProps({ data: pieces(3, 4) } as never)
  expect(ticked()).toEqual([false, true, false])
})
