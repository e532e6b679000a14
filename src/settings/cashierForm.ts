import { isSameId } from '@/core/base/ids'
import { appStore } from '@/core/store'
import type { RetailCashierConfig } from '@/core/store/cashierConfig'
import { includeAuthority } from '@/core/store/rights'

/** The record as the form shows it: without a default account that the company no longer has. */
export function cashierConfigToEdit(config: RetailCashierConfig): RetailCashierConfig {
  const { accountList } = appStore.state.user
  const isGone = accountList.length && !accountList.some(({ id }) => isSameId(id, config.defaultAccountId))
  return { ...config, defaultAccountId: isGone ? '' : config.defaultAccountId }
}

/** Why the record can't be saved as it is. */
export function cashierConfigFault(config: RetailCashierConfig) {
  if (!includeAuthority('userConfigEdit')) return '您的权限不足，请联系贵公司负责人授权'
  if (config.enableWipeZero && !(config.wipeZeroRule && config.wipeZeroAccuracy)) return '请将抹零规则设置完整'
  return config.dimensions?.length ? undefined : '请至少选择一个搜索范围'
}
