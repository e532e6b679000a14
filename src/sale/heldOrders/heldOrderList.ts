import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { deleteOrder, getWholesaleOrdersList, type HeldOrderRow } from '@/api/register'
import type { Id } from '@/api/replies'
import { answerTo } from '@/core/base/backend/answer'
import { ORDER_STATE } from '@/core/base/constants'
import { on } from '@/core/base/events'
import { perUser } from '@/core/base/kept/storage'
import { showFail, showSuccess, whileBusy } from '@/core/base/messages'
import { timeText } from '@/core/base/time'
import { includeAuthority } from '@/core/store/rights'
import { currentUserId } from '@/core/store/userSettings'
import { asOfToday, rangeOf } from '@/widgets/dates/ranges'
import { fromRows, usePagedList } from '@/widgets/lists/usePagedList'
import type { Settled } from '../bundles/settled'

const switches = perUser<boolean>('myDraftOnly')

/** The held orders of the last days. How many there are stands on the register's button, whether or not they are shown. */
export function useHeldOrderList({ identity }: Settled) {
  const userId = currentUserId()
  const range = shallowRef<Date[]>(rangeOf('month')!)
  /** "" for all members. */
  const clientId = ref<Id>('')
  const isMine = ref(switches.get(userId) ?? true)
  const heldOrderCount = ref(0)

  const mayView = computed(() => includeAuthority('wholesaleOrderView'))
  const list = usePagedList<HeldOrderRow>(async (page, isNewest) => {
    const [begin, end] = asOfToday(range.value)
    const found = mayView.value
      ? await getWholesaleOrdersList({
          page,
          createTimeBegin: timeText(begin),
          createTimeEnd: timeText(end),
          state: ORDER_STATE.DRAFT,
          itemType: 1,
          clientId: includeAuthority('clientView') ? clientId.value : 0,
          sidx: '',
          sord: 'asc',
          sourceTerminal: 2,
          ...(isMine.value && userId && { handlerId: userId })
        }).then(fromRows)
      : { rows: [], page: 1, totalPage: 1 }
    if (isNewest()) heldOrderCount.value = found.total ?? 0
    return found
  })
  // A sale has been held, or a held one sold; or a restart has brought a right that was given since the last one.
  watch([identity.saleId, mayView], () => void list.refreshList())
  // The till may be back from a power cut before its network.
  onScopeDispose(on('signedIn', () => void (list.tableOption.fail && list.restartList())))

  return {
    range,
    clientId,
    heldOrderCount,
    list,
    mayView,
    /** "我的挂单": only what this user has held. Remembered on this device. */
    myHeldOnly: computed({
      get: () => isMine.value,
      set(on) {
        isMine.value = on
        switches.set(userId, on)
        void list.restartList()
      }
    }),
    searchHeldOrders: list.restartList,
    /** After a choice of days. */
    chooseDays: () => void list.restartList(),

    /** True when the held order is gone. */
    async deleteHeldOrder({ ordersSn }: HeldOrderRow, refundVouchers: boolean) {
      const request = { ordersSn, ...(refundVouchers && { refundPlatformCoupon: true as const }) }
      const reply = await whileBusy('正在删除...', () => answerTo(deleteOrder(request)))
      if (!reply) return false
      const isGone = reply.statusCode === 1
      if (!isGone) showFail(reply.content || '删除失败')
      else {
        showSuccess('删除成功')
        void list.restartList()
      }
      return isGone
    }
  }
}
