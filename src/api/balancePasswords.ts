import type { Amount } from '@/core/base/money'
import type { Id, ServerReply } from './replies'
import { as, post, write } from './rows'

/* Passwords that members give before their balance moves. They travel as digests. */

const CLIENT = '/admin/inner/client/'

/** Paying or refunding with the balance, or choosing another password. */
export type BalancePasswordUse = 'auth' | 'change_password'

export const getClientBalanceAuthPage = post<
  ServerReply<{ page?: string; qrcodeId: Id }>,
  { clientId: Id; type: BalancePasswordUse; balanceAmount?: Amount }
>(`${CLIENT}getClientBalanceAuthPage.ac`, as.body)
export const getBalancePayPwdQrcode = post<ServerReply<{ status?: string }>, { qrcodeId: Id }>(
  `${CLIENT}getBalancePayPwdQrcode.ac`,
  as.query
)
export const verifyBalancePassword = post<
  ServerReply,
  { clientId: Id; type: BalancePasswordUse; password: string; newPassword?: string }
>(`${CLIENT}verifyBalancePassword.ac`, as.body)
export const resetBalancePassword = write<ServerReply, { clientId: Id }>(`${CLIENT}resetBalancePassword.ac`, as.body)
export const confirmChangeBalancePassword = write<ServerReply, { qrcodeId: Id; clientId: Id }>(
  `${CLIENT}confirmChangeBalancePassword.ac`,
  as.body
)
