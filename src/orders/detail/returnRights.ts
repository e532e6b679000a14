import type { Id } from '@/api/replies'
import { isSameId } from '@/core/base/ids'
import { appStore } from '@/core/store'
import { includeAuthority } from '@/core/store/rights'

export const CONNECTED_TO_DEBT = '当前单据已在进销存批发端关联了欠货取消单，请先撤销后再进行退货/换货'

const isOpenShop = (storeId?: Id) => {
  const { paramMap, comStoreVO } = appStore.state.user.userLoginInfo ?? {}
  const seesAll = Number(paramMap?.spendableStorehouseAndAccount?.viewOtherComStore ?? 2) === 3
  return seesAll || !Number(storeId ?? 0) || isSameId(storeId, comStoreVO?.id)
}

/** Whether this user may take goods back that a shop has sold, and whether others may be taken instead. */
export function returnRights(storeId?: Id) {
  const isAllowed = includeAuthority(['wholesaleRejectOrderView', 'approvalConfirmRejectOrders']) && isOpenShop(storeId)
  return {
    refund: isAllowed && includeAuthority('rejectRelatedOriginalOrders'),
    exchange: isAllowed && includeAuthority('exchangeRelatedOriginalOrders')
  }
}
