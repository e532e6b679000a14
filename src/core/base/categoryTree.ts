import { isSameId, type Id } from './ids'

export interface CategoryRow {
  id: Id
  pid: Id
  name: string
  iconClosed?: string
  itemClosed?: string
  imgUrl?: string
  showOrder?: number
  optimisticLockVersion?: number
  ifShow?: number | string
}
export interface CategoryNode extends Partial<CategoryRow> {
  id: Id
  name: string
  isLeaf: boolean
  children: CategoryNode[]
  /** Of a top-level category: its own name and those of all below it. */
  categoryAllName?: string[]
}

type Names = Record<string, string[]>

/**
 * The category rows as a tree. Called with id 0 and an empty name; the top-level categories are the children
 * of the result. topId and names belong to the recursion.
 */
export function buildCategoryTree(
  id: Id,
  name: string,
  isLeaf: boolean,
  rows: CategoryRow[],
  topId: Id = id,
  names: Names = {}
): CategoryNode {
  const node: CategoryNode = { id, name, isLeaf, children: [] }
  const isRoot = isSameId(id, 0)
  const addName = (row: CategoryRow, top: Id) => {
    const list = (names[top] ??= [])
    if (!list.includes(row.name)) list.push(row.name)
  }
  for (const row of rows) {
    if (isSameId(row.id, id)) {
      const { iconClosed, itemClosed, imgUrl, showOrder, optimisticLockVersion, ifShow, pid } = row
      Object.assign(node, { iconClosed, itemClosed, imgUrl, showOrder, optimisticLockVersion, ifShow, pid })
      addName(row, topId)
    } else if (isSameId(row.pid, id)) {
      if (!isRoot) addName(row, topId)
      node.children.push(buildCategoryTree(row.id, row.name, !isRoot, rows, isRoot ? row.id : topId, names))
    }
  }
  if (isRoot) for (const child of node.children) child.categoryAllName = names[child.id]
  return node
}
