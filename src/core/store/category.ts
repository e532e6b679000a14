import { groupBy } from 'es-toolkit'
import { getGoodsCategoryList, type Category } from '@/api/goods'
import { type Id, isSameId } from '@/core/base/ids'
import { listFrom } from './listFrom'
import { storeModule } from './typed'

/** What a choice of categories holds when none is chosen. */
export const ALL_CATEGORIES = 'all'

/** What is asked by: nothing for all, and for one that has been deleted since. A list that hasn't come deletes none. */
export const chosenCategory = (categories: readonly Pick<Category, 'id'>[], id: Id) =>
  id === ALL_CATEGORIES || (categories.length && !categories.some((one) => isSameId(one.id, id))) ? '' : String(id)

/** A category in the form that trees and cascading choices take. */
export interface CategoryOption extends Category {
  label: string
  value: Category['id']
  children: CategoryOption[] | null
}

/** The category's id and those of all below it. */
export const withIdsBelow = ({ id, children }: CategoryOption): Category['id'][] => [
  id,
  ...(children ?? []).flatMap(withIdsBelow)
]

function treeOf(rows: Category[]) {
  const below = groupBy(rows, ({ parent }) => String(parent ?? ''))
  const branch = (parent: string): CategoryOption[] | null =>
    below[parent]?.map((row) => ({ ...row, label: row.name, value: row.id, children: branch(String(row.id)) })) ?? null
  return branch('') ?? []
}

const fresh = () => ({ categoryData: [] as Category[], formatCategoryData: [] as CategoryOption[] })
type State = ReturnType<typeof fresh>

export const category = storeModule(fresh, {
  mutations: {
    getCategoryList: (state: State, rows: Category[]) => void (state.categoryData = rows),
    formatCategory: (state: State, rows: Category[]) => void (state.formatCategoryData = treeOf(rows))
  },
  actions: {
    async setCategoryList({ commit }) {
      const reply = await getGoodsCategoryList({}, false)
      const rows = listFrom(reply, reply?.rows)
      if (!rows) return
      commit('getCategoryList', rows)
      commit('formatCategory', rows)
    }
  }
})
