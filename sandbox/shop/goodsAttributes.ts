import type { Goods } from './types.ts'

/** What the company has added to its goods, by the key of its data. */
export const attributes = [
  {
    name: '执行标准',
    columnName: 'attribute1',
    valueOf: ({ goodsSn }: Goods) => (goodsSn.startsWith('S') ? 'QB/T 1002' : 'GB/T 22849')
  },
  { name: '安全类别', columnName: 'attribute2', valueOf: () => 'GB 18401 B类' }
]
