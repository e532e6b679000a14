export interface CategoryRow {
  id: number | string
  pid: number | string
  name: string
  iconClosed?: string
  itemClosed?: string
  imgUrl?: string
  showOrder?: number
  optimisticLockVersion?: number
  ifShow?: number | string
}
export interface CategoryNode extends Partial<CategoryRow> {
  id: number | string
  name: string
  isLeaf: boolean
  children: CategoryNode[]
  /** Of a top-level category: its own name and those of all below it. */
  categoryAllName?: string[]
}

type Names = Record<string, string[]>
const same = (a: unknown, b: unknown) => String(a) === String(b)

/**
 * The category rows as a tree. Called with id 0 and an empty name; the top-level categories are the children
 * of the result. topId and names belong to the recursion.
 */
export function buildCategoryTree(
  id: number | string,
  name: string,
  isLeaf: boolean,
  rows: CategoryRow[],
  topId: number | string = id,
  names: Names = {}
): CategoryNode {
  const node: CategoryNode = { id, name, isLeaf, children: [] }
  const isRoot = same(id, 0)
  const addName = (row: CategoryRow, top: number | string) => {
    const list = (names[top] ??= [])
    if (!list.includes(row.name)) list.push(row.name)
  }
  for (const row of rows) {
    if (same(row.id, id)) {
      const { iconClosed, itemClosed, imgUrl, showOrder, optimisticLockVersion, ifShow, pid } = row
      Object.assign(node, { iconClosed, itemClosed, imgUrl, showOrder, optimisticLockVersion, ifShow, pid })
      addName(row, topId)
    } else if (same(row.pid, id)) {
      if (!isRoot) addName(row, topId)
      node.children.push(buildCategoryTree(row.id, row.name, !isRoot, rows, isRoot ? row.id : topId, names))
    }
  }
  if (isRoot) for (const child of node.children) child.categoryAllName = names[child.id]
  return node
}
