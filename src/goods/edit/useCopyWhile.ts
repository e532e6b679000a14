import { cloneDeep } from 'es-toolkit'
import { ref, watch, type Ref } from 'vue'

/** What a sheet works on: a copy of its own for each opening, there until the sheet has gone down. */
export function useCopyWhile<T>(show: Ref<boolean | undefined>, source: () => T) {
  const copy = ref<T>() as Ref<T | undefined>
  watch(show, (isOpen) => isOpen && (copy.value = cloneDeep(source())), { immediate: true })
  const drop = () => void (copy.value = undefined)
  return { copy, drop }
}
