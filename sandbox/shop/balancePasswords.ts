import { refuse } from '../refusal.ts'
import { nextId } from './papers.ts'
import type { Shop } from './types.ts'

/* Pages that members open on their phones by a QR code, to type their password there; the desk plays the phone. */

const pages = new WeakMap<Shop, { id: number; status: 'new' | 'wait_verify' | 'verify_pass' }>()

/** The last one alone is good. */
export function openPage(shop: Shop) {
  const id = nextId(shop)
  pages.set(shop, { id, status: 'new' })
  return id
}

export const pageStatus = (shop: Shop, id: number) => {
  const page = pages.get(shop)
  return page?.id === id ? page.status : undefined
}

export function useMembersPhone(shop: Shop, status: 'wait_verify' | 'verify_pass') {
  const page = pages.get(shop) ?? refuse('没有等待会员扫码的二维码')
  page.status = status
}
