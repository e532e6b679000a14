import { type Ref, ref, watch } from 'vue'
import { isSameId } from '@/core/base/ids'
import type { Chosen } from './goodsForm'

/** The entry that is chosen in a list for the goods that are edited, while the list itself is maintained. */
export function useEntryChoice(
  show: Ref<boolean | undefined>,
  /** What the goods have. */
  own: () => Chosen,
  tellForm: (entry: Chosen) => void
) {
  const selection = ref<Chosen>({})
  watch(show, (isOpen) => isOpen && (selection.value = { ...own() }), { immediate: true })
  return {
    selection,
    /** The form can't keep what no longer exists. Instead of another one, the goods' own is chosen again. */
    forget(id: Chosen['id']) {
      const isOwn = isSameId(id, own().id)
      if (isSameId(id, selection.value.id)) selection.value = isOwn ? {} : { ...own() }
      if (isOwn) tellForm({})
    }
  }
}
