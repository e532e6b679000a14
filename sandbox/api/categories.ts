/*
 * Keeps the tree of goods categories, held as a flat list in which each row names its parent by
 * pid. Level, depth and children are worked out from that list on each call rather than stored.
 * Saving and the check that a form can ask for beforehand share mayStandUnder, so they agree on
 * which parents are allowed. The order of the list is also the order among siblings.
 */
import type { Category } from '../../src/api/goods.ts'
import { needs, ok, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { refuse } from '../refusal.ts'
import { nextId } from '../shop/papers.ts'
import type { Shop } from '../shop/types.ts'
import { removeRecord } from '../shop/usage.ts'

const CATEGORY = '/admin/inner/goods/category/'

const find = (shop: Shop, id: unknown) => shop.categories.find((row) => row.id === Number(id))
const below = ({ categories }: Shop, pid: unknown) => categories.filter((row) => row.pid === Number(pid))
/** How many levels there are from here down. */
const height = (shop: Shop, id: unknown): number =>
  1 + Math.max(0, ...below(shop, id).map((child) => height(shop, child.id)))
/**
 * The ids from the top level down to this row: [3, 7] for row 7 under row 3. A parent that isn't
 * found, such as 0, ends the climb with an empty list. A loop among parents would never end, which
 * is why saving has to rule it out.
 */
const path = (shop: Shop, id: unknown): number[] => {
  const row = find(shop, id)
  return row ? [...path(shop, row.pid), row.id] : []
}

/** There are three levels, and nothing stands below itself. */
function mayStandUnder(shop: Shop, id: unknown, pid: unknown) {
  const above = path(shop, pid)
  // A category with children is 2 high: under a top-level one it makes 1 + 2 = 3 levels and may
  // stay, under a second-level one 2 + 2 = 4 and may not. A new one has no id yet and counts as
  // one level.
  return !above.includes(Number(id || NaN)) && above.length + (id ? height(shop, id) : 1) <= 3
}

export const categories: Endpoints = {
  [`${CATEGORY}categoryListJSON.ac`]: answers('getGoodsCategoryList', ({ shop }: Call) => ({
    rows: shop.categories.map((row) => ({
      ...row,
      parent: row.pid || '',
      level: path(shop, row.id).length,
      expanded: below(shop, row.id).length > 0
    }))
  })),
  [`${CATEGORY}categoryNameIsUnique.ac`]: answers('checkCategoryNameUnique', ({ shop, query }: Call) => ({
    isValid: !shop.categories.some(({ name }) => name === query.value)
  })),
  [`${CATEGORY}categoryPidValidate.ac`]: answers('validateCategoryPid', ({ shop, query }: Call) => ({
    isValid: mayStandUnder(shop, query.categoryId, query.parentCategoryId)
  })),
  [`${CATEGORY}categorySaveOrUpdate.ac`]: needs(
    'categoryEdit',
    answers('saveCategory', ({ shop, body }: Call<Partial<Category>>) => {
      // No parent means the top level. An edit replaces name and parent together, so both have to
      // be sent.
      const { id, name = '', pid = 0 } = body
      if (!mayStandUnder(shop, id, pid)) refuse('该上级分类不能使用')
      const record = { name, pid: Number(pid) }
      if (id) Object.assign(find(shop, id) ?? refuse('分类不存在'), record)
      else shop.categories.push({ ...record, id: nextId(shop), ifShow: 1, isLeaf: 1, showOrder: 100 })
      return ok()
    })
  ),
  [`${CATEGORY}categoryDelete.ac`]: needs(
    'categoryEdit',
    answers('deleteCategory', ({ shop, query }: Call) => ok(removeRecord(shop, 'categories', query.id)))
  ),
  [`${CATEGORY}updateCategoryShowOrder.ac`]: needs(
    'categoryEdit',
    answers('updateCategoryShowOrder', ({ shop, body }: Call<Partial<Category> & { newSort: number }>) => {
      const moved = find(shop, body.id) ?? refuse('分类不存在')
      // The target position counts among the siblings without the moved one, and rows whose id
      // isn't positive don't count.
      const neighbours = below(shop, moved.pid).filter(({ id }) => id !== moved.id && id > 0)
      const next = neighbours[body.newSort]
      shop.categories.splice(shop.categories.indexOf(moved), 1)
      // The index is looked up after the removal, which may have shifted it. With A, B, C and A
      // moved to 1, the neighbours are B, C; A lands before C, giving B, A, C. A position past the
      // last neighbour puts it at the end of the list.
      shop.categories.splice(next ? shop.categories.indexOf(next) : shop.categories.length, 0, moved)
      return ok()
    })
  )
}
