import { createHash } from 'node:crypto'
import { ok, type Call, type Endpoints } from '../http.ts'
import { refuse } from '../refusal.ts'
import { findMember } from '../shop/ledgers.ts'
import { nextId } from '../shop/papers.ts'
import type { Member, Shop } from '../shop/types.ts'

const CLIENT = '/admin/inner/client/'

const digest = (password: string) => createHash('sha256').update(password).digest('hex').toUpperCase()

const find = (shop: Shop, id: unknown) => findMember(shop, Number(id)) ?? refuse('会员不存在')
const passwordOf = (shop: Shop, { balancePassword }: Member) =>
  balancePassword ?? digest(shop.settings.defaultBalancePassword ?? '')

/** Pages that members open on their phones by a QR code; the desk plays the phone. */
const pages = new WeakMap<Shop, { id: number; status: 'new' | 'wait_verify' | 'verify_pass' }>()

/** The member opens the page, and then types the password there. */
export function useMembersPhone(shop: Shop, status: 'wait_verify' | 'verify_pass') {
  const page = pages.get(shop) ?? refuse('没有等待会员扫码的二维码')
  page.status = status
}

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
    if (body.type === 'change_password') member.balancePassword = body.newPassword
    return ok()
  },
  [`${CLIENT}resetBalancePassword.ac`]: ({ shop, body }: Call) => {
    delete find(shop, body.clientId).balancePassword
    return ok()
  },
  [`${CLIENT}getClientBalanceAuthPage.ac`]: ({ shop, body }: Call) => {
    const id = nextId(shop)
    pages.set(shop, { id, status: 'new' })
    return ok({ page: `https://member.example/balance/${find(shop, body.clientId).id}/${id}`, qrcodeId: id })
  },
  [`${CLIENT}getBalancePayPwdQrcode.ac`]: ({ shop, query }: Call) => {
    const page = pages.get(shop)
    return page?.id === Number(query.qrcodeId) ? ok({ status: page.status }) : refuse('二维码已过期')
  },
  [`${CLIENT}confirmChangeBalancePassword.ac`]: () => ok()
}
