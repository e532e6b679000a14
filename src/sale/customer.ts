import { computed, ref, shallowRef } from 'vue'
import type { ClientPointRule, PointsCashOutRule } from '@/api/register'
import type { Member } from '@/api/members'
import { sortAccountList } from '@/widgets/lists/useSortedAccountList'
import type { Header } from './header'

/** The button's text while nobody is chosen; the sale can't be settled then. */
export const NO_MEMBER = '选择会员'
export const WALK_IN = '散客'

/** Who the sale is for: a member, a walk-in customer, or nobody yet. */
export function useCustomer({ storeId }: Header) {
  /** An empty record unless a member is chosen. The balance is the one that screens show, not the backend's negated one. */
  const clientDetail = shallowRef<Partial<Member>>({})
  /** What stands for the member while there is none; a held order may bring its customer's name. */
  const clientText = ref(NO_MEMBER)
  const clientPointRule = shallowRef<ClientPointRule | null>(null)
  /** What points are worth in this order. */
  const pointsCashOutRule = shallowRef<PointsCashOutRule | null>(null)

  const hasMember = computed(() => Boolean(clientDetail.value.id))
  return {
    clear() {
      clientDetail.value = {}
      clientText.value = NO_MEMBER
      clientPointRule.value = pointsCashOutRule.value = null
    },
    clientDetail,
    /** With which they can pay in this shop, in the cashier's order. */
    usableAccounts: computed(() => sortAccountList({ storeId: storeId.value, clientId: clientDetail.value.id })),
    clientText,
    clientPointRule,
    pointsCashOutRule,
    hasMember,
    isChosen: computed(() => hasMember.value || clientText.value !== NO_MEMBER),
    label: computed(() => (hasMember.value ? clientDetail.value.clientName : clientText.value))
  }
}
export type Customer = ReturnType<typeof useCustomer>
