import { onBeforeUnmount, watch, type ShallowRef } from 'vue'
import { useBackButton } from '@/core/base/useBackButton'

/** What drops down over a part of the page: a tap elsewhere closes it, and does its own work too; so do Esc and the back button. */
export function useDropDown(area: Readonly<ShallowRef<HTMLElement | null>>, isOpen: () => boolean, close: () => void) {
  useBackButton(isOpen, close, true)
  const closeFromElsewhere = ({ target }: Event) => void (area.value?.contains(target as Node) || close())
  const stop = () => document.removeEventListener('click', closeFromElsewhere, true)
  watch(isOpen, (open) => (open ? document.addEventListener('click', closeFromElsewhere, true) : stop()))
  onBeforeUnmount(stop)
}
