import { computed, ref } from 'vue'
import type { AttributeGroup } from '@/api/attributes'
import type { Id } from '@/api/replies'
import { isSameId } from '@/core/base/ids'
import { ALL_GROUP, KINDS, STOPPED_GROUP, type KindName } from './kinds'

const ALL: AttributeGroup = { id: ALL_GROUP, name: '全部' }
const STOPPED: AttributeGroup = { id: STOPPED_GROUP, name: '停用' }

/** The company's colours or sizes, one group of them on show. */
export function useGroups(name: KindName) {
  const kind = KINDS[name]
  const wanted = ref<Id>(ALL_GROUP)
  const groups = computed(() => [...kind.groups(), STOPPED])
  /** All of them once the wanted one has been deleted. */
  const active = computed(() => groups.value.find(({ id }) => isSameId(id, wanted.value)) ?? ALL)
  const isStoppedShown = computed(() => active.value.id === STOPPED_GROUP)
  const isAllShown = computed(() => isSameId(active.value.id, ALL_GROUP))
  const shown = computed(() => {
    if (isStoppedShown.value) return kind.stopped()
    const inUse = kind.inUse()
    return isAllShown.value ? inUse : inUse.filter((row) => isSameId(row[kind.group], active.value.id))
  })
  return { groups, active, isStoppedShown, isAllShown, shown, show: (id: Id) => void (wanted.value = id) }
}
export type Groups = ReturnType<typeof useGroups>
