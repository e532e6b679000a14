import { shallowRef } from 'vue'
import type { StorehouseOption } from '@/api/company'
import { rememberSetting, userSetting } from '@/core/store/userSettings'
import { useStorehouseOptions } from '@/widgets/lists/useStorehouseOptions'

const DEPOT = 'rejectOrdersList.depot'

/** Where goods without their sale come back to: where this user has taken them last, unless there is but one place. */
export function useFreeReturnStorehouse() {
  const storehouse = shallowRef<StorehouseOption>()
  const { all } = useStorehouseOptions({ forOrderMulti: true, showOnlyKey: true, filterDisabled: true })
  const last = () => userSetting<Partial<StorehouseOption>>(DEPOT)?.onlyKey

  function choose(chosen: StorehouseOption) {
    storehouse.value = chosen
    const { val, text, onlyKey } = chosen
    if (onlyKey === last()) return
    const configValue = JSON.stringify({ val, text, onlyKey })
    void rememberSetting({ configKey: DEPOT, configValue, device: 2 })
  }
  return {
    storehouse,
    choose,
    /** A draft may have brought its own. */
    begin() {
      const [first, ...others] = all.value
      const isInUse = all.value.some(({ onlyKey }) => onlyKey === storehouse.value?.onlyKey)
      if (first && !(others.length && isInUse)) choose(others.find(({ onlyKey }) => onlyKey === last()) ?? first)
    }
  }
}
