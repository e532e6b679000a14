/*
 * Checks, changes and resets the password that guards a member's balance, and opens pages for
 * entering it by QR code. A member without a password of their own falls back to the shop's
 * default, so resetting just removes the entry. A page is known by the number that openPage
 * returns, with which its status is asked for later.
 */
import { createHash } from 'node:crypto'
import { ok, type Call, type Endpoints } from '../http.ts'
import { refuse } from '../refusal.ts'
import { openPage, pageStatus } from '../shop/balancePasswords.ts'
import { findMember } from '../shop/ledgers.ts'
import type { Member, Shop } from '../shop/types.ts'

const CLIENT = '/admin/inner/client/'

/**
 * Upper-case hex, since it is compared as text with what the request carries.
 */
const digest = (password: string) => createHash('sha256').update(password).digest('hex').toUpperCase()

const find = (shop: Shop, id: unknown) => findMember(shop, Number(id)) ?? refuse('会员不存在')
/**
 * Only the default is hashed here; a member's own password is kept just as it was sent.
 */
const passwordOf = (shop: Shop, { balancePassword }: Member) =>
  balancePassword ?? digest(shop.settings.defaultBalancePassword ?? '')

interface Passwords {
  clientId: unknown
  type: 'auth' | 'change_password'
  password: string
  newPassword?: string
}

/** Members confirm with a password what their balance pays. */
export const balancePasswords: Endpoints = {
  [`${CLIENT}verifyBalancePassword.ac`]: ({ shop, body }: Call<Passwords>) => {
    const member = find(shop, body.clientId)
    if (passwordOf(shop, member) !== body.password) refuse('密码错误')
    // Reached only when the present password matched, be it the default one.
    if (body.type === 'change_password') member.balancePassword = body.newPassword
    return ok()
  },
  [`${CLIENT}resetBalancePassword.ac`]: ({ shop, body }: Call) => {
    delete find(shop, body.clientId).balancePassword
    return ok()
  },
  [`${CLIENT}getClientBalanceAuthPage.ac`]: ({ shop, body }: Call) => {
    const qrcodeId = openPage(shop)
    return ok({ page: `https://member.example/balance/${find(shop, body.clientId).id}/${qrcodeId}`, qrcodeId })
  },
  [`${CLIENT}getBalancePayPwdQrcode.ac`]: ({ shop, query }: Call) => {
    // No status means that the page has expired.
    const status = pageStatus(shop, Number(query.qrcodeId))
    return status ? ok({ status }) : refuse('二维码已过期')
  },
  [`${CLIENT}confirmChangeBalancePassword.ac`]: () => ok()
}
