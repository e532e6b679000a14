import { shallowRef } from 'vue'
import { confirmed, type Question } from '@/core/base/messages'
import { whenOnShow } from '@/core/base/pages/navigation'
import { newRecordId } from '@/core/base/recordId'

/**
 * Which sale is at the till. What was sent for it, its document and its stored copy hang on this; whoever comes back from
 * waiting knows by it whether the sale is still the one that it was begun for.
 */
export function useIdentity() {
  const saleId = shallowRef(newRecordId())
  const isAtTill = (id: string) => saleId.value === id
  const stillThis = () => {
    const own = saleId.value
    return () => isAtTill(own)
  }
  return {
    saleId,
    isAtTill,
    /** For whoever begins to wait: the returned function tells whether the sale of that moment is still at the till. */
    stillThis,
    /**
     * A question about the sale at the till: it waits until the register is on show. It goes, as a no, when the sale is
     * paid or taken up elsewhere meanwhile.
     */
    async confirmed(question: Question) {
      const holds = stillThis()
      return (await whenOnShow('CashRegister')) && confirmed({ ...question, holds })
    },
    /** From here on it is another sale. */
    renew: () => void (saleId.value = newRecordId()),
    /** A sale that was begun before is back. */
    resume: (id: string) => void (saleId.value = id)
  }
}
export type Identity = ReturnType<typeof useIdentity>
