import { onBeforeUnmount, watch, type ShallowRef } from 'vue'
import { useBackButton } from '@/core/base/pages/useBackButton'

/** What drops down over a part of the page: a tap elsewhere closes it, and does its own work too; so do Esc and the back button. */
export function useDropDown(area: Readonly<ShallowRef<HTMLElement | null>>, isOpen: () => boolean, close: () => void) {
  useBackButton(isOpen, close, true)
  const look = ({ target }: Event) => void (area.value?.contains(target as Node) || close())
  const stop = () => document.removeEventListener('click', look, true)
  watch(isOpen, (open) => {
    if (open) document.addEventListener('click', look, true)
    else stop()
  })
  onBeforeUnmount(stop)
}
