import { computed, ref, shallowRef } from 'vue'
import {
  checkCategoryNameUnique,
  deleteCategory,
  saveCategory,
  updateCategoryShowOrder,
  validateCategoryPid,
  type Category
} from '@/api/goods'
import { tellFailure, yesTo } from '@/core/base/backend/answer'
import { isSameId, type Id } from '@/core/base/ids'
import { confirmed, showFail, showSuccess, showText, whileBusy } from '@/core/base/messages'
import { appStore } from '@/core/store'
import type { CategoryOption } from '@/core/store/category'
import { useLocalPages } from '@/widgets/lists/localPages'

const PAGE_SIZE = 18
export const LEVELS = 3
/** The parent of the top level. */
const TOP = 0

/** A category as it can be chosen to stand under: the last level can't. */
type ParentOption = {
  label: string
  value: Id
  disabled?: boolean
  children?: ParentOption[]
}
const parentOptions = (nodes: readonly CategoryOption[], level = 1): ParentOption[] =>
  nodes.map(({ name, id, children }) => ({
    label: name,
    value: id,
    ...(level === LEVELS ? { disabled: true } : children?.length && { children: parentOptions(children, level + 1) })
  }))

/** The company's categories, one level at a time, with all that changes them. Each change goes to the backend at once. */
export function useCategories() {
  /** Where the list stands: the categories above it. */
  const path = shallowRef<Category[]>([])
  const parentId = computed(() => path.value.at(-1)?.id)
  // The first is the built-in 未分类, which nobody changes.
  const level = computed(() =>
    appStore.state.category.categoryData.slice(1).filter(({ parent }) => isSameId(parent ?? '', parentId.value ?? ''))
  )
  const pages = useLocalPages(() => level.value, undefined, PAGE_SIZE)
  const parents = computed<ParentOption[]>(() => [
    { label: '全部', value: TOP },
    ...parentOptions(appStore.state.category.formatCategoryData.slice(1))
  ])

  const refreshLoading = ref(false)
  async function refreshCateList() {
    refreshLoading.value = true
    // The list stays as it was.
    await appStore.dispatch('category/setCategoryList').catch(tellFailure)
    refreshLoading.value = false
  }
  /** What is being added or edited, until the backend has it. */
  const edited = ref<{ row?: Category; name: string; parentId: Id }>()

  /** Sends a change. The list is asked for in any case: without an answer it may have changed, too. */
  async function change(send: () => Promise<{ content?: string }>, done: string, refusal?: string) {
    const reply = await yesTo(whileBusy('请稍等', send), '保存失败', (message) => showFail(refusal ?? message))
    if (reply) {
      edited.value = undefined
      if (done) showSuccess(done)
    }
    await refreshCateList()
  }

  function toNextHierarchy(category: Category) {
    path.value = [...path.value, category]
    pages.reset()
  }
  /** False at the top. */
  function backLastHierarchy() {
    if (!path.value.length) return false
    path.value = path.value.slice(0, -1)
    pages.reset()
    return true
  }

  const isValid = ref(true)
  let check: Promise<unknown> = Promise.resolve()
  function addorEditCategory(row?: Category) {
    isValid.value = true
    check = Promise.resolve()
    edited.value = { row, name: row?.name ?? '', parentId: row ? row.pid || TOP : (parentId.value ?? TOP) }
  }
  function categoryChange() {
    const asked = edited.value!
    const { name, parentId: parentCategoryId, row } = asked
    const mine = validateCategoryPid({ value: name, parentCategoryId, categoryId: row?.id ?? '' }).then(
      (reply) => {
        // A refusal says neither.
        if (check === mine && edited.value === asked) isValid.value = reply.isValid ?? isValid.value
      },
      () => {
        // Nobody knows then: the backend decides when it is saved.
      }
    )
    check = mine
  }
  async function saveEdited() {
    const asked = edited.value
    await check
    if (!asked || edited.value !== asked) return
    if (!isValid.value) return showFail('该上级分类不能使用')
    const { name, parentId: pid } = asked
    const row = appStore.state.category.categoryData.find(({ id }) => isSameId(id, asked.row?.id)) ?? asked.row
    if (!name) return showFail('请输入分类名')
    if (name !== row?.name) {
      const reply = await yesTo(checkCategoryNameUnique({ value: name }), '分类名校验失败，请重试')
      if (!reply) return
      if (!reply.isValid) {
        showFail('分类名已存在')
        // It may be newer than the list.
        return refreshCateList()
      }
    }
    if (!row) return change(() => saveCategory({ ifShow: '1', showOrder: 100, name, pid }), '添加分类成功')
    const { id, count, ifShow, isLeaf, optimisticLockVersion, showOrder = 100 } = row
    const category = { name, pid, showOrder, id, count, ifShow, isLeaf, optimisticLockVersion }
    return change(() => saveCategory(category), '编辑分类成功')
  }
  const save = () => whileBusy('请稍等', saveEdited)

  async function remove({ id, name }: Category) {
    if (!(await confirmed({ message: `是否删除分类${name}`, danger: true }))) return
    await change(() => deleteCategory({ id }), '删除成功', '删除失败，不能删除已被使用的商品分类')
  }

  /** The place that a row is to be moved from, and the one that is typed, from 1 on. */
  const moved = ref<{ from: number; to: string }>()
  async function move(from: number, to: number) {
    const count = level.value.length
    if (count === 1) return showText('只有一个分类不可移动')
    if (to < 0 || to >= count) return
    await change(() => updateCategoryShowOrder({ ...level.value[from]!, usedSort: from, newSort: to }), '')
  }
  function moveSubmit() {
    if (!moved.value) return
    const { from, to } = moved.value
    const place = Number(to)
    if (!Number.isInteger(place) || place < 1 || place > level.value.length)
      return showText(`只能输入1-${level.value.length}`)
    moved.value = undefined
    return move(from, place - 1)
  }

  return {
    currentHierarchy: computed(() => path.value.length + 1),
    level,
    pages,
    parents,
    refreshLoading,
    refreshCateList,
    toNextHierarchy,
    backLastHierarchy,
    edited,
    isValid,
    addorEditCategory,
    categoryChange,
    save,
    remove,
    moved,
    move,
    moveSubmit
  }
}
