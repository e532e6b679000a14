import { reactive, ref, shallowRef } from 'vue'
import { getClientPointRecordList } from '@/api/members'
import type { Id } from '@/api/replies'
import { fromRows } from '@/widgets/lists/usePagedList'
import { useQueriedList } from '@/widgets/lists/useQueriedList'
import { CATEGORIES, daysFor, type ShownPointRecord, shownPointRecord } from './pointRecords'

const empty = () => ({
  /** The chosen category. */
  businessTypeList: '' as number | '',
  businessSn: '',
  createTimeBegin: '' as string | undefined,
  createTimeEnd: '' as string | undefined
})

/** What has changed a member's points, and the filters over it: they count as soon as the list is searched. */
export function usePointRecordList(clientId: () => Id) {
  const searchForm = reactive(empty())
  /** A preset, or a range of one's own. */
  const activeTimeId = ref<number | ''>('')
  const selectDate = shallowRef<Date[]>([])

  /** The days in force: a preset follows the day. */
  let days: () => Partial<ReturnType<typeof daysFor>> = () => ({})

  const query = () => ({ ...searchForm, ...days() })
  const records = useQueriedList<ShownPointRecord, ReturnType<typeof query>>(query, async (page, asked) => {
    const { businessTypeList: chosen, ...filter } = asked
    const found = await getClientPointRecordList(
      { page },
      {
        ...filter,
        clientId: clientId(),
        sidx: 'createTime',
        sord: 'desc',
        businessTypeList: CATEGORIES.find(({ id }) => id === chosen)?.types ?? []
      }
    ).then(fromRows)
    return { ...found, rows: found.rows.filter(Boolean).map(shownPointRecord) }
  })

  return {
    searchForm,
    activeTimeId,
    selectDate,
    records,
    reset() {
      Object.assign(searchForm, empty())
      days = () => ({})
      activeTimeId.value = ''
      selectDate.value = []
    },
    search() {
      const [preset, range] = [activeTimeId.value, selectDate.value]
      days = () => daysFor(preset, range)
      void records.restartList()
    }
  }
}
