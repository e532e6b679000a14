import { computed } from 'vue'
import type { Member } from '@/api/members'
import type { Id } from '@/api/replies'
import { isSameId } from '@/core/base/ids'
import { appStore } from '@/core/store'
import { signedInSaler } from '@/terms/defaultSaler'
import { useSalerOptions } from '@/widgets/lists/usePeopleOptions'
import type { MemberForm } from './memberForm'

/** What the fields of a member offer. Whoever or whatever is out of use stays with those who have it. */
export function useMemberChoices(member: () => Partial<Member> | undefined, record: () => MemberForm | undefined) {
  const people = useSalerOptions({ isSearchParam: 0, sidx: 'status', sord: 'desc' })
  const areasIn = (pid?: Id | null) =>
    pid ? appStore.state.area.allAreaList.filter((area) => isSameId(area.pid, pid)) : []

  return {
    shops: computed(() => {
      const { storeId, storeName = '' } = member() ?? {}
      const all = appStore.state.comStore.allComstore
      const isMissing = storeId && storeName && !all.some(({ id }) => isSameId(id, storeId))
      return [{ id: 0, storeName: '公共门店' }, ...(isMissing ? [{ id: storeId, storeName }] : []), ...all]
    }),
    /** For the drop-down of salespeople, with the one who is chosen. */
    salers: computed(() => {
      const { userId, salerName } = member() ?? {}
      const { saler } = signedInSaler()
      const chosen = record()?.userId
      const known = [
        { val: userId, text: salerName },
        { val: saler.id, text: saler.name }
      ].find(({ val }) => chosen && isSameId(chosen, val))
      return { ...people.select.value, known }
    }),
    knownPriceType: computed(() => {
      const { priceTypeId: id, priceTypeName: name } = member() ?? {}
      return id ? { id, name } : undefined
    }),
    /** With what each choice takes back. */
    regions: computed(() => [
      {
        key: 'provinceId' as const,
        name: '省/市',
        list: appStore.state.area.provinceList,
        then: { cityId: null, countyId: null }
      },
      { key: 'cityId' as const, name: '城市', list: areasIn(record()?.provinceId), then: { countyId: null } },
      { key: 'countyId' as const, name: '区/县', list: areasIn(record()?.cityId), then: {} }
    ])
  }
}
