import { shallowRef } from 'vue'
import { newRecordId } from '@/core/base/recordId'

/**
 * Which sale is at the till. What was sent for it, its document and its stored copy hang on this; whoever comes back from
 * waiting knows by it whether the sale is still the one that it was begun for.
 */
export function useIdentity() {
  const saleId = shallowRef(newRecordId())
  return {
    saleId,
    isAtTill: (id: string) => saleId.value === id,
    /** From here on it is another sale. */
    renew: () => void (saleId.value = newRecordId()),
    /** A sale that was begun before is back. */
    resume: (id: string) => void (saleId.value = id)
  }
}
export type Identity = ReturnType<typeof useIdentity>
