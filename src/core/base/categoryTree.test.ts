import { expect, test } from 'vitest'
import { buildCategoryTree } from './categoryTree'

test('the tree of categories, with all names below a top-level one', () => {
  const rows = [
    { id: 2, pid: '1', name: '上衣' },
    { id: 1, pid: 0, name: '女装', showOrder: 5 },
    { id: 3, pid: 2, name: '衬衫' },
    { id: 4, pid: 0, name: '鞋' }
  ]
  const { children } = buildCategoryTree(0, '', false, rows)
  expect(children).toMatchObject([
    {
      name: '女装',
      isLeaf: false,
      showOrder: 5,
      categoryAllName: ['上衣', '衬衫', '女装'],
      children: [{ name: '上衣', isLeaf: true, pid: '1', children: [{ name: '衬衫', isLeaf: true, children: [] }] }]
    },
    { name: '鞋', isLeaf: false, categoryAllName: ['鞋'], children: [] }
  ])
})
