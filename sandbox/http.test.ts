/*
 * Checks that `rows` puts a list into the order asked for, whether the request stands in the query
 * or in the body.
 */
import { expect, test } from 'vitest'
import { rows } from './http.ts'

/**
 * Compared as texts, '80' would come before '9.5', so the ascending case proves that numbers are
 * compared. The two equal amounts show that ties keep their order, even when descending.
 */
const shops = [
  { id: 1, name: '春熙店', sold: '9.5' },
  { id: 2, name: '高新店', sold: '80' },
  { id: 3, name: '城南店', sold: '80' }
]

test.each([
  [{}, [1, 2, 3]],
  [{ sidx: '', sord: '' }, [1, 2, 3]],
  [{ sidx: 'sold', sord: 'asc' }, [1, 2, 3]],
  [{ sidx: 'sold', sord: 'desc' }, [2, 3, 1]],
  [{ sortParams: 'name asc' }, [3, 1, 2]]
])('a list comes in the order that is asked for: %j', (asked, ids) => {
  const inQuery = rows(shops, { query: asked, body: {} })
  const inBody = rows(shops, { query: {}, body: asked })
  expect([inQuery, inBody].map((reply) => reply.rows.map(({ id }) => id))).toEqual([ids, ids])
})
