import { computed, shallowRef, toRaw } from 'vue'
import type { TableColumn } from './columns'

interface Source<R> {
  rows: () => R[]
  columns: () => TableColumn<R>[]
  rowKey: () => string | ((row: R) => unknown) | undefined
}
interface Events<R> {
  select: (row: R, selected: boolean, selection: R[]) => void
  selectionChange: (selection: R[]) => void
  selectAll: (selection: R[]) => void
  selectDisabled: (row: R, index: number) => void
}

/** Which rows are ticked. Rows that leave the table stay ticked until they are removed or all is cleared. */
export function useRowSelection<R extends object>(source: Source<R>, tell: Events<R>) {
  const selection = shallowRef<R[]>([])

  const keyOf = (row: R): unknown => {
    const key = source.rowKey()
    return !key ? toRaw(row) : typeof key === 'function' ? key(row) : (row as Record<string, unknown>)[key]
  }
  const selectedKeys = computed(() => new Set(selection.value.map(keyOf)))
  const isSelected = (row: R) => selectedKeys.value.has(keyOf(row))

  const mayBeSelected = (row: R, index: number) => {
    const column = source.columns().find(({ type }) => type === 'selection')
    return !column?.selectable || column.selectable(row, index)
  }

  /** Ticks or unticks the rows (without a flag: turns each over); gives those that changed. */
  function change(rows: R[], selected?: boolean) {
    const ticked = new Map(selection.value.map((row) => [keyOf(row), row]))
    const changed = rows.filter((row) => {
      const key = keyOf(row)
      const add = selected ?? !ticked.has(key)
      if (add === ticked.has(key)) return false
      if (add) ticked.set(key, row)
      else ticked.delete(key)
      return true
    })
    if (changed.length) selection.value = [...ticked.values()]
    return changed
  }

  /** All rows that may be selected are, and there is one. */
  const allSelected = computed(() => {
    const rows = source.rows()
    return rows.some(isSelected) && rows.every((row, index) => isSelected(row) || !mayBeSelected(row, index))
  })

  function toggleRowSelection(rows: R | R[], selected?: boolean) {
    const changed = change(Array.isArray(rows) ? rows : [rows], selected)
    if (!changed.length) return
    if (!Array.isArray(rows)) tell.select(rows, isSelected(rows), [...selection.value])
    tell.selectionChange([...selection.value])
  }

  return {
    selection,
    allSelected,
    isSelected,
    mayBeSelected,
    toggleRowSelection,
    toggleSelectAll() {
      change(source.rows().filter(mayBeSelected), !allSelected.value)
      tell.selectAll(selection.value)
    },
    clearSelection() {
      if (!selection.value.length) return
      selection.value = []
      tell.selectionChange([])
    },
    tapCheckbox(row: R, index: number) {
      if (mayBeSelected(row, index)) toggleRowSelection(row)
      else tell.selectDisabled(row, index)
    }
  }
}
