import type { LinkedOrder, OrderHeader } from '@/api/documents'
import { SOURCE_TERMINAL } from '@/core/base/constants'
import { money } from '@/core/base/money'
import { BALANCE_NAME } from '@/core/trade/paymentKinds'

type SettledDocument = Pick<
  LinkedOrder & OrderHeader,
  'finalAmount' | 'alreadyPaid' | 'accountName' | 'itemType' | 'sourceTerminal'
> &
  Pick<LinkedOrder, 'saleCombinedPays'>

/** What the accounts haven't settled. */
export const restOf = ({ finalAmount, alreadyPaid }: SettledDocument) => money(finalAmount).minus(money(alreadyPaid))

/** What each account has taken, or given back; the balance is no account, and has paid the rest. */
export function settlementTexts(document: SettledDocument, colon = '：') {
  const { saleCombinedPays, accountName = '', itemType, sourceTerminal } = document
  const rest = restOf(document)
  const texts = (saleCombinedPays ?? [])
    .filter(({ amount }) => !money(amount).isZero())
    .map((pay) => `${pay.accountName ?? ''}${colon}${itemType === 2 ? money(pay.amount).neg() : pay.amount}`)
  if (!texts.length && accountName) texts.push(`${accountName}${colon}${rest}`)
  if (sourceTerminal === SOURCE_TERMINAL.RETAIL && accountName !== BALANCE_NAME && rest.gt(0))
    texts.push(`${BALANCE_NAME}：${rest}`)
  return texts
}
