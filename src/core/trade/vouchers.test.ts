import { expect, test } from 'vitest'
import { mostVouchers } from './vouchers'

test.each([
  [50, 200, 3],
  [50, 149.99, 2],
  [200, 199, 0]
])('of three vouchers worth %s each, a sale of %s takes %i', (worth, due, count) => {
  const certificateList = [1, 2, 3].map((id) => ({
    certificateId: id,
    encryptedCode: `${id}`,
    name: '代金券',
    promotionAmount: worth
  }))
  expect(mostVouchers({ orderId: '1', verifyToken: '', certificateList }, worth, due)).toBe(count)
})
