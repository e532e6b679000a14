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

const DAY = 86_400_000
const FAMILIES = [...'王李张刘陈杨赵黄周吴徐孙胡朱高林何郭马罗']
const NAMES = [...'伟芳娜敏静丽强磊洋艳勇军杰娟涛明超秀霞平刚桂英华玉兰文辉']

/** So many who have joined over the last two years; every second one starts on the lowest level. */
export function addMembers(shop: Shop, count: number) {
  const { memberLevels, memberCategories, stores, users } = shop
  const nameAt = (place: number) => NAMES[place % NAMES.length]!
  const turn = <T>(list: T[], place: number) => list[place % list.length]!
  return Array.from({ length: count }, (_, place) => {
    const number = shop.members.length
    return joinShop(shop, {
      clientName: turn(FAMILIES, place) + nameAt(place) + nameAt(place * 11 + Math.floor(place / NAMES.length)),
      cellphone: String(15_000_000_000 + number),
      serialCardNumber: String(8_900_000 + number),
      gender: 1 + (place % 2),
      birthday: `${1960 + (place % 45)}-${1 + (place % 12)}-${1 + (place % 28)}`,
      clientLevelId: place % 2 ? memberLevels[0]!.id : turn(memberLevels, place / 2).id,
      clientItem: place % 30 ? memberCategories[0]!.id : turn(memberCategories, place / 30).id,
      storeId: place % 3 ? turn(stores, place).id : 0,
      userId: turn(users, place).id,
      createTime: Date.now() - (45 + (place % 700)) * DAY,
      points: (place * 7) % 3000
    })
  })
}
