import { ref } from 'vue'
import { showFail, showSuccess } from '@/core/base/messages'
import { appStore } from '@/core/store'
import { type RetailCashierConfig, useRetailCashierConfig } from '@/core/store/cashierConfig'

/** The cashier changes how the register works without leaving it. */
export function useCashierSettings() {
  const { onSaveUserConfig } = useRetailCashierConfig()
  /** Nothing until it is first wanted. */
  const setSaleVisible = ref<boolean>()
  const setSaleLoading = ref(false)
  return {
    setSaleVisible,
    setSaleLoading,
    async showSetSale() {
      const { user } = appStore.state
      // Defaults must not be saved over a record that hasn't arrived.
      if (!user.userConfigs) await appStore.dispatch('user/getUserConfigs').catch(() => {})
      if (user.userConfigs) setSaleVisible.value = true
    },
    async onHandleSaveSaleConfig(config: RetailCashierConfig) {
      setSaleLoading.value = true
      try {
        const { statusCode, content } = await onSaveUserConfig(config)
        if (statusCode !== 1) return showFail(content || '保存失败')
        showSuccess(content || '保存成功')
        setSaleVisible.value = false
      } catch {
        // The request has told.
      } finally {
        setSaleLoading.value = false
      }
    }
  }
}
