import { computed, shallowRef, watch } from 'vue'
import { getClient } from '@/api/register'
import { tellMissing } from '@/core/base/backend/answer'
import { accepted } from '@/core/base/backend/reply'
import { latest } from '@/core/base/latest'
import { money } from '@/core/base/money'
import { heldBalance } from '@/core/trade/memberFigures'
import type { SentRecharge } from './sentRecharges'

/**
 * What a recharge that is done has changed. The balance is asked for: another window, or the recharge before, may have
 * changed it since the member was loaded. Until it is there, it is "".
 */
export function useRechargedFigures(done: () => SentRecharge | undefined) {
  const balance = shallowRef('')
  const newest = latest()
  watch(
    done,
    async (sent) => {
      const isNewest = newest()
      balance.value = ''
      if (!sent) return
      try {
        const { objClient } = accepted(await getClient({ id: sent.about[0]! }))
        if (isNewest() && objClient) balance.value = heldBalance(objClient.balance)
      } catch (failure) {
        if (isNewest()) tellMissing('最新余额', failure)
      }
    },
    { immediate: true }
  )
  return computed(() => {
    const sent = done()
    if (!sent || !balance.value) return sent && { ...sent, balance: '' }
    const before = money(balance.value).minus(money(sent.rechargeAmount)).minus(money(sent.giftAmount))
    return { ...sent, balance: balance.value, beforeAmount: before.toFixed(2) }
  })
}
