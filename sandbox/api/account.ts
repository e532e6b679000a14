import { rows, type Call, type Endpoints } from '../http.ts'

export const account: Endpoints = {
  '/admin/pubuser/pubUserListJSONWithStore.ac': (call: Call) =>
    rows(
      call.shop.users
        .filter(({ realName }) => realName.includes(call.query.realName ?? ''))
        .map(({ id, realName, cellphone, lastLoginTime }) => ({ id, realName, cellphone, lastLoginTime })),
      call
    )
}
