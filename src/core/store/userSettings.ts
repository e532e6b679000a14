import type { ConfigEntry } from '@/api/replies'
import { saveUserConfig } from '@/api/session'
import { fromJson } from '@/core/base/text'
import { appStore } from './index'

/** What the backend keeps for each user, by key. Screens say what their own hold. */
export type UserConfigKey =
  | 'retailCashierConfig'
  | 'lastSaleOrder.client'
  | 'lastSaleOrder.saler'
  | 'lastSaleReturnOrder.saler'
  | 'wholesaleOrderMultiSelectSaler'
  | 'wholesaleRejectOrderMultiSelectSaler'
  | 'wholesaleRejectOrderPrintAfterRefund'
  | 'wholesaleOrdersList.depot'
  | 'rejectOrdersList.depot'
  | 'purchaseList.depot'
  | 'purchaseList.supplier'
  | 'businessConfig'
  | 'retailApp.discountList'
  | 'goodsList.hideZeroStock'
  | 'printBarCodeSelectValue'
  | 'labelPrintSetting'
  | 'barcodePrintType'
  | 'lastPrintStoreId'
  | 'retailAppHomepageSearchConfig'
  | 'sourceTerminalSearchConfig'

/** Who is signed in, "" for nobody: `perUser` keeps what is theirs on this device under it. */
export const currentUserId = () => appStore.state.user.userLoginInfo?.userVO?.id ?? ''

/** A setting of the user as it is now, read from its JSON text; one that can't be read counts as none. */
export const userSetting = <T>(key: UserConfigKey) =>
  fromJson<T>(appStore.state.user.userConfigs?.find(({ configKey }) => configKey === key)?.configValue)

/** Once this resolves, the next read brings the setting; the list that is loaded anew may take its time, or not come. */
export async function saveUserSetting(entry: ConfigEntry & { configKey: UserConfigKey }) {
  const reply = await saveUserConfig(entry)
  if (reply.statusCode === 1) {
    appStore.commit('user/UPDATE_USER_CONFIGS', entry)
    appStore.dispatch('user/getUserConfigs').catch(() => {})
  }
  return reply
}

/** What was used last holds at once, whenever the backend hears of it. */
export function rememberSetting(entry: Parameters<typeof saveUserSetting>[0]) {
  appStore.commit('user/UPDATE_USER_CONFIGS', entry)
  return saveUserSetting(entry)
}
