import { ref } from 'vue'
import { yesTo } from '@/core/base/backend/answer'
import { showSuccess, whileBusy } from '@/core/base/messages'
import { appStore } from '@/core/store'
import { type RetailCashierConfig, useRetailCashierConfig } from '@/core/store/cashierConfig'

/** The cashier changes how the register works without leaving it. */
export function useCashierSettings() {
  const { onSaveUserConfig } = useRetailCashierConfig()
  /** The settings' popup: nothing until it is first wanted. */
  const settingsVisible = ref<boolean>()
  const settingsLoading = ref(false)
  return {
    settingsVisible,
    settingsLoading,
    async showSettings() {
      const { user } = appStore.state
      // Defaults must not be saved over a record that hasn't arrived.
      if (!user.userConfigs) await appStore.dispatch('user/getUserConfigs').catch(() => {})
      if (user.userConfigs) settingsVisible.value = true
    },
    async onHandleSaveSaleConfig(config: RetailCashierConfig, opened: RetailCashierConfig) {
      settingsLoading.value = true
      const saving = whileBusy('保存中...', () => onSaveUserConfig(config, opened))
      const reply = await yesTo(saving, '保存失败')
      settingsLoading.value = false
      if (!reply) return
      showSuccess(reply.content || '保存成功')
      settingsVisible.value = false
    }
  }
}
