import { ref, watch, type Ref } from 'vue'
import { SOURCE_TERMINAL, type SourceTerminal } from '@/core/base/constants'
import { appStore } from '@/core/store'
import { rememberSetting } from '@/core/store/userSettings'

export const SOURCE_TERMINALS: { val: SourceTerminal; text: string }[] = [
  { val: '', text: '全部' },
  { val: SOURCE_TERMINAL.IS, text: '管理端' },
  { val: SOURCE_TERMINAL.RETAIL, text: '零售端' }
]

/** Where the documents were made: each user's last choice is there again whenever the filters open. */
export function useSourceTerminal(filterPanelVisible: Ref<boolean | undefined>) {
  const configKey = 'sourceTerminalSearchConfig'
  // An empty text is a choice too, for all of them.
  const saved = () => appStore.state.user.userConfigs?.find((entry) => entry.configKey === configKey)
  const sourceTerminal = ref<SourceTerminal>(SOURCE_TERMINAL.RETAIL)
  watch(filterPanelVisible, (isOpen) => {
    if (isOpen) sourceTerminal.value = (Number(saved()?.configValue) || '') as SourceTerminal
  })
  return {
    sourceTerminal,
    remember() {
      const configValue = sourceTerminal.value
      if (!saved() || Number(saved()!.configValue) !== Number(configValue))
        void rememberSetting({ configKey, configValue, device: 2 })
    }
  }
}
