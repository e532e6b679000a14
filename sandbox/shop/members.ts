import { nextId } from './papers.ts'
import type { Shop } from './types.ts'

/** A new member of the lowest level, whom the register then greets. */
export function joinByCode(shop: Shop, clientName = '新会员', cellphone = '13900000000') {
  const id = nextId(shop)
  const clientLevelId = shop.memberLevels.find(({ isDefault }) => isDefault)?.id
  shop.members.push({
    id,
    clientName,
    cellphone,
    clientLevelId,
    clientItem: shop.memberCategories[0]?.id,
    discount: 100,
    storeId: 0,
    createTime: Date.now(),
    points: 0,
    principal: 0,
    gift: 0,
    justJoined: true
  })
  return id
}
