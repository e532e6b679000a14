import type { Shop, User } from './types.ts'

/** Access rights come with the roles. */
export const rightsOf = (shop: Shop, user: User) => [
  ...new Set(shop.roles.filter(({ id }) => user.roles.includes(id)).flatMap(({ rights }) => rights))
]

export const mayDo = (shop: Shop, user: User, right: string) => rightsOf(shop, user).includes(right)

/** What belongs to this shop (0: to all of them) is open to the user. */
export const worksIn = (user: User, storeId: unknown) =>
  user.allStores || [0, user.storeId].includes(Number(storeId ?? 0))
