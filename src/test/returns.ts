import { vi } from 'vitest'
import type { ReturnableSale } from '@/api/documents'
import * as messages from '@/core/base/messages'
import { money } from '@/core/base/money'
import { loadBaseData } from '@/core/session/baseData'
import { signOut } from '@/core/session/signOut'
import { appStore } from '@/core/store'
import { returnBalanceUse } from '@/core/trade/balance'
import { balanceLine, maxOnlineRefund, openRefundLines, refundFault, settledLines } from '@/core/trade/refundLines'
import type { ReturnDocument } from '@/orders/returns/useReturnDocument'
import type { ReturnSaving } from '@/orders/returns/useReturnSaving'
import { hearMessages } from './messages'
import { signedIn } from '../../sandbox/backend.ts'
import type { User } from '../../sandbox/shop/types.ts'
import { dice, inPage, newPage, type TestPage, tieTimersToPages } from './pages'

/* What tests of returns have in common that go by dice: a shop, a page, and a cashier who settles. */

export const { whole, oneIn, oneOf } = dice(Number(process.env.RANDOM_SEED ?? 1))

export let backend: ReturnType<typeof signedIn>
/** What the cashier was told and asked. */
export const story: string[] = []
export const latestStory = () => story.slice(-12).join('\n')

/** Somebody signs in; time is simulated until the returned function is called. */
export async function openShop(hear = (_text: string) => {}, settings: Record<string, string> = {}) {
  tieTimersToPages()
  backend = signedIn()
  Object.assign(backend.shop.settings, settings)
  vi.spyOn(messages, 'whileBusy').mockImplementation((_message, work) => work())
  hearMessages((text, how) => {
    story.push(`${how} ${text}`)
    hear(text)
  })
  await loadUser()
  return () => void vi.useRealTimers()
}
async function loadUser() {
  await appStore.dispatch('user/GetUserLoginInfo')
  await loadBaseData()
}

/** Money and goods of the shop, whichever way they went. */
export const standing = () => ({
  stock: [...backend.shop.stock].filter(([, { onHand, available }]) => onHand || available).sort(),
  members: backend.shop.members.map(({ points, principal, gift }) => [points, principal, gift])
})

let page: TestPage | undefined
/** Another page, as after a reload. */
export function openTestPage() {
  if (page) page.isOpen = false
  page = newPage()
}
export const atTheTill = <T>(work: () => T) => inPage(page, work)
/** Whoever was at the till signs out, and this one in. */
export async function handOverTo(user: User) {
  await atTheTill(signOut)
  page!.isSignedIn = true
  backend = signedIn(backend.shop, user)
  await atTheTill(loadUser)
}

type Paid = Pick<ReturnableSale, 'saleCombinedPays' | 'extraData'>
interface Editor {
  document: ReturnDocument
  saving: ReturnSaving
}

/** Waits until the work has ended; the member gives the balance's password meanwhile. */
export async function over(work: () => unknown, { saving: { password } }: Editor) {
  let isOver = false
  const end = () => void (isOver = true)
  Promise.resolve(atTheTill(work)).then(end, end)
  while (!isOver) {
    await vi.advanceTimersByTimeAsync(500)
    if (password.balanceVerifyVisible.value) atTheTill(password.onBalanceVerifyConfirm)
  }
}

/** The settlement popup as somebody fills it in, mostly for a phone; false when it can't be settled like that. */
export async function fillIn(editor: Editor, { saleCombinedPays: paid, extraData: byPhone = {} }: Paid = {}) {
  const { document } = editor
  const { trueAmount, refundStatus: isRefund } = document.summary.value
  const part = { totalAmount: money(trueAmount).abs().toFixed(2), isRefund }
  const due = { ...part, maxOnlinePayAmount: maxOnlineRefund(byPhone, part) }
  const accounts = document.refundOptions.value
  const phones = accounts.filter(({ settlementMethod }) => settlementMethod === 'onlinePay')
  const first = oneOf(oneIn(4) || isRefund ? accounts : phones).id
  const lines = openRefundLines(accounts, (oneIn(2) && isRefund && paid) || [], first, due)
  if (refundFault(lines, due)) return false
  await over(() => document.getAvailableBalance(), editor)
  document.settlementEvents.updateRefundData({
    refundAccountList: settledLines(lines),
    reasonType: 5,
    remark: '',
    balanceUse: returnBalanceUse(balanceLine(lines)?.amount, document.availableBalanceInfo.value)
  })
  return true
}

/** 确认, over a bad network and by somebody who taps twice. */
export async function confirmTwice(editor: Editor) {
  const { confirm } = editor.saving
  if (oneIn(2)) backend.makeTrouble({ path: 'Reject', lost: oneIn(2) ? 'before' : 'after' })
  await over(() => Promise.all([confirm(), oneIn(3) ? confirm() : undefined]), editor)
}

/** The customer's code, in the popup that waits for it. */
export const scanPhone = ({ saving }: Editor) =>
  atTheTill(() => saving.scanPayCodeHandler(`13${'0'.repeat(15)}${oneOf([1, 2, 2, 3, 4])}`))
