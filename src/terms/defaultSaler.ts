import type { Id } from '@/api/replies'
import { yesTo } from '@/core/base/backend/answer'
import { isSameId } from '@/core/base/ids'
import { salerInfoOf, salersIn, splitSalerRatesEvenly } from '@/core/trade/salerShares'
import { appStore } from '@/core/store'
import { companySetting } from '@/core/store/companySettings'
import { rememberSetting, saveUserSetting, userSetting } from '@/core/store/userSettings'

interface LastSaler {
  val?: Id
  text?: string
  multiSalerInfo?: { val: Id; text: string }[]
}

/** Where a kind of document keeps its last salesperson, and whether its user shares documents. */
const KINDS = {
  sale: { last: 'lastSaleOrder.saler', isMulti: 'wholesaleOrderMultiSelectSaler' },
  return: { last: 'lastSaleReturnOrder.saler', isMulti: 'wholesaleRejectOrderMultiSelectSaler' }
} as const
export type SalerKind = keyof typeof KINDS

/** The user's own switch for several salespeople; it counts only where the company allows them. */
export const isMultiSaler = (kind: SalerKind) => Number(userSetting<number>(KINDS[kind].isMulti)) === 1
export const saveMultiSaler = (kind: SalerKind, isOn: boolean) =>
  void yesTo(
    saveUserSetting({ configKey: KINDS[kind].isMulti, configValue: isOn ? 1 : 0, device: 2 }),
    '多选设置保存失败，请重试'
  )

/** Who is credited with a document, as its header says it. */
export interface DocumentSaler {
  saler: { id: Id; name: string }
  /** JSON text of several people's shares. */
  salerInfo?: string
}

export const signedInSaler = (): DocumentSaler => {
  const { id = '', realName = '' } = appStore.state.user.userLoginInfo?.userVO ?? {}
  return { saler: { id, name: realName } }
}

/** Whoever has left isn't credited any more, unseen; who isn't listed may work in another shop. */
export const hasLeft = (id: Id) =>
  appStore.state.saler.salerList.some(({ val, status }) => status === 0 && isSameId(val, id))

function choose(kind: SalerKind, { userId, salerName = '' }: { userId?: Id | null; salerName?: string }) {
  const rule = companySetting('orderDefaultSaler')
  if (rule === '1' && userId && !hasLeft(userId)) return { saler: { id: userId, name: salerName }, others: [] }
  const last = rule === '3' ? userSetting<LastSaler>(KINDS[kind].last) : undefined
  if (last?.val) return { saler: { id: last.val, name: last.text ?? '' }, others: last.multiSalerInfo ?? [] }
  return { ...signedInSaler(), others: [] }
}

/** The salesperson that a document for this customer starts with; several with equal shares, where that is usual. */
export function defaultSaler(kind: SalerKind, client: { userId?: Id | null; salerName?: string }): DocumentSaler {
  const { saler, others } = choose(kind, client)
  const alone = hasLeft(saler.id) ? signedInSaler() : { saler }
  const mayShare = companySetting('saleMultiSelectSaler') && isMultiSaler(kind)
  if (!mayShare || others.length < 2) return alone
  const { saleSalerList, salerList } = appStore.state.saler
  // Those who may sell are listed soon after the register has opened; until then, and for returns, all whom signing in
  // loads. Before the staff is known, nobody can say who has left.
  const listed = kind === 'sale' && saleSalerList.length ? saleSalerList : salerList
  const known = listed.length
    ? others.flatMap(({ val }) => listed.find((one) => one.status === 1 && isSameId(one.val, val)) ?? [])
    : others
  const found = known.filter(({ val }) => !hasLeft(val))
  const isMain = ({ val }: { val: Id }) => isSameId(val, saler.id)
  const shares = [...found.filter(isMain), ...found.filter((one) => !isMain(one))].map(({ val, text }) => ({
    id: val,
    name: text,
    rate: 0
  }))
  const [first] = shares
  if (!first) return alone
  // Where the main one has left, the others go on.
  const main = isSameId(first.id, saler.id) ? saler : { id: first.id, name: first.name }
  return { saler: main, salerInfo: salerInfoOf(splitSalerRatesEvenly(shares)) }
}

/** The next document of the kind may start with them. */
export function saveLastSaler(kind: SalerKind, { saler, salerInfo }: DocumentSaler) {
  const { id: val, name: text } = saler
  const shares = salersIn(salerInfo)
  const multiSalerInfo = shares.length ? shares.map((one) => ({ val: one.id, text: one.name })) : [{ val, text }]
  const configValue = JSON.stringify({ val, text, multiSalerInfo } satisfies LastSaler)
  return rememberSetting({ configKey: KINDS[kind].last, configValue, device: 2 })
}
