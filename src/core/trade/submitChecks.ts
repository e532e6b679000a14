import { isGiven, money, sum } from '@/core/base/money'
import { methodTraits } from './paymentKinds'
import { paidAmount, type PayAmountLine, phoneLine } from './payments'
import type { Id } from './types'

/** What is looked at before money is taken. */
export interface SaleToSubmit {
  payAmountList: PayAmountLine[]
  finalTotalAmount: string
  saler?: { id?: Id }
}

/** Only cash may come to more than is due: there is change. */
function checkPaidNotAboveDue({ payAmountList, finalTotalAmount }: SaleToSubmit) {
  const locked = payAmountList.filter(({ isSystemManaged }) => isSystemManaged)
  const exact = payAmountList.filter(
    ({ payType, isSystemManaged }) => !methodTraits(payType).givesChange && !isSystemManaged
  )
  const open = money(finalTotalAmount).minus(sum(locked.map(({ amount }) => amount)))
  return paidAmount(exact).gt(open) ? '收款金额不能大于实收金额' : undefined
}

/** Each says why the sale can't be sent, if it can't; the first one that does is shown. */
const CHECKS: ((sale: SaleToSubmit) => string | false | undefined)[] = [
  ({ payAmountList }) => !payAmountList.length && '请选择收款方式',
  ({ saler }) => !isGiven(saler?.id) && '请选择销售员',
  ({ finalTotalAmount }) => (!isGiven(finalTotalAmount) || Number.isNaN(Number(finalTotalAmount))) && '请输入实收金额',
  ({ finalTotalAmount }) => money(finalTotalAmount).lt(0) && '实收金额不能小于0',
  ({ payAmountList, finalTotalAmount }) => {
    const online = phoneLine(payAmountList)
    return online && money(finalTotalAmount).isZero() && `使用${online.name}时实收合计金额须大于零`
  },
  ({ payAmountList, finalTotalAmount }) =>
    paidAmount(payAmountList).lt(money(finalTotalAmount)) && `收款金额不足${finalTotalAmount}元`,
  checkPaidNotAboveDue
]

export function whyNotSubmit(sale: SaleToSubmit) {
  for (const check of CHECKS) {
    const reason = check(sale)
    if (reason) return reason
  }
}
