import { SILENT, type Extra } from '@/api/rows'
import { getUserConfig, saveUserConfig } from '@/api/session'
import { accepted, isSuccess } from '@/core/base/backend/reply'
import { fromJson } from '@/core/base/text'
import { appStore } from './index'
import { unsaved } from './unsavedSettings'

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

/** Whoever takes a label template into use sends it along. */
type SavedSetting = Parameters<typeof saveUserConfig>[0]
type Setting = SavedSetting & { configKey: UserConfigKey }

/** The setting counts from now on. Tells whether it's still the newest that waits for the backend's yes. */
function hold({ configKey, configValue, device }: Setting) {
  const entry = { configKey, configValue, ...(device && { device }) }
  const listed = appStore.state.user.userConfigs?.find((config) => config.configKey === configKey)
  const before = unsaved.get(configKey)
  unsaved.set(configKey, { entry, stored: before ? before.stored : listed })
  appStore.commit('user/UPDATE_USER_CONFIGS', entry)
  return () => unsaved.get(configKey)?.entry === entry
}

function putBack(key: UserConfigKey) {
  const stored = unsaved.get(key)?.stored ?? []
  unsaved.delete(key)
  const configs = appStore.state.user.userConfigs?.flatMap((config) => (config.configKey === key ? stored : config))
  if (configs) appStore.commit('user/SET_USER_CONFIGS', configs)
}

function saved({ configKey, configValue }: SavedSetting, isNewest: boolean) {
  const newer = unsaved.get(configKey)
  if (isNewest) {
    unsaved.delete(configKey)
    appStore.commit('user/UPDATE_USER_CONFIGS', { configKey, configValue })
  } else if (newer) newer.stored = { ...newer.entry, configValue }
  // A list that was asked for before doesn't know of it.
  appStore.dispatch('user/getUserConfigs', SILENT).catch(() => {})
}

const turns = new Map<UserConfigKey, Promise<unknown>>()
/** One after the other for each setting: the backend keeps what reaches it last. */
function send(key: UserConfigKey, toSend: () => Promise<SavedSetting>, isNewest: () => boolean, silence?: Extra) {
  const turn = (turns.get(key) ?? Promise.resolve()).then(async () => {
    const setting = await toSend()
    const reply = await saveUserConfig(setting, silence)
    if (isSuccess(reply)) saved(setting, isNewest())
    return reply
  })
  turns.set(
    key,
    turn.catch(() => {})
  )
  return turn
}

/**
 * What somebody sets. It holds at once; without a yes it is put back, unless it was changed again since, and whoever
 * asks tells so. What is sent may be worked out when its turn has come.
 */
export async function saveUserSetting(
  setting: Setting,
  toSend: () => Promise<SavedSetting> = async () => setting,
  silence?: Extra
) {
  const isNewest = hold(setting)
  try {
    return await send(setting.configKey, toSend, isNewest, silence)
  } finally {
    if (isNewest()) putBack(setting.configKey)
  }
}

/**
 * What somebody changes in a record or list of theirs. Another till may have changed it meanwhile: the change goes onto
 * what the backend has now. If that can't be had, nothing is saved.
 */
export function changeUserSetting<T>(
  setting: Omit<Setting, 'configValue'>,
  change: (stored: T | undefined) => T,
  silence?: Extra
) {
  const changed = (stored: T | undefined) => ({ ...setting, configValue: JSON.stringify(change(stored)) })
  const onNewest = async () => {
    const { object } = accepted(await getUserConfig(setting.configKey, silence))
    return changed(fromJson<T>(object?.configValue))
  }
  return saveUserSetting(changed(userSetting<T>(setting.configKey)), onNewest, silence)
}

/** What the till remembers by itself, as the last member or filters. It holds whatever becomes of its save, and nobody hears. */
export async function rememberSetting(setting: Setting) {
  await send(setting.configKey, async () => setting, hold(setting), SILENT).catch(() => {})
}
