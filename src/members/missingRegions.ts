import { appStore } from '@/core/store'

let underWay: Promise<unknown> | undefined

/** For whoever shows or changes an address: the start may have missed the regions that it is made of. */
export function askForMissingRegions() {
  if (appStore.state.area.provinceList.length) return
  underWay ??= appStore
    .dispatch('area/getAllArea')
    .catch(() => {})
    .finally(() => (underWay = undefined))
}
