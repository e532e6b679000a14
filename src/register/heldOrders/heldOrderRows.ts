import type { HeldOrderRow } from '@/api/register'
import { isSameId } from '@/core/base/ids'
import { isGiven, money, moneyText } from '@/core/base/money'
import { getListPictureUrl } from '@/core/base/pictures'
import { minuteText } from '@/core/base/time'
import { appStore } from '@/core/store'
import { levelName } from '@/core/trade/memberFigures'
import { WALK_IN } from '@/sale/customer'

export const ME = '当前账号'

function holderOf({ handlerId }: HeldOrderRow) {
  if (!handlerId) return ''
  const { user, saler } = appStore.state
  if (isSameId(handlerId, user.userLoginInfo?.userVO?.id)) return ME
  return saler.saleSalerList.find(({ val }) => isSameId(val, handlerId))?.text ?? ''
}

/** What the list says of a held order. */
export const heldOrderText = (row: HeldOrderRow) => ({
  clientName: Number(row.clientId) ? row.clientName : WALK_IN,
  level: Number(row.clientId) ? levelName(row) : '',
  finalAmount: moneyText(
    isGiven(row.finalAmount) ? row.finalAmount : money(row.trueTotalAmount).minus(money(row.wipeZero))
  ),
  holder: holderOf(row),
  updateDate: minuteText(row.updateTime),
  goodsImage: Object.entries(row.imgs ?? {}).map(([goodsSn, path]) => ({ goodsSn, url: getListPictureUrl(path) }))
})
