import { nextId } from './papers.ts'
import type { Member, Shop } from './types.ts'

/** A new member of the lowest level. */
export function joinShop(shop: Shop, more: Partial<Member> & { clientName: string }) {
  const id = nextId(shop)
  shop.members.push({
    id,
    clientLevelId: shop.memberLevels.find(({ isDefault }) => isDefault)?.id,
    clientItem: shop.memberCategories[0]?.id,
    discount: 100,
    storeId: 0,
    createTime: Date.now(),
    points: 0,
    principal: 0,
    gift: 0,
    ...more
  })
  return id
}

/** Somebody whom the register then greets. */
export const joinByCode = (shop: Shop, clientName = '新会员', cellphone = '13900000000') =>
  joinShop(shop, { clientName, cellphone, justJoined: true, registerSource: 1 })
