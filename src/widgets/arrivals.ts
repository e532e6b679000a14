import { getCurrentInstance, inject, provide, type InjectionKey } from 'vue'

/** False when it will never come, which has been told. */
type Arrival = Promise<boolean | void>
const KEY: InjectionKey<(arrival: Arrival) => void> = Symbol('arrivals')

/** What parts of a form are still fetching for it, pictures and codes: a save waits for it. */
export function useArrivals() {
  const underway = new Set<Arrival>()
  function add(arrival: Arrival) {
    const end = () => void underway.delete(arrival)
    underway.add(arrival)
    arrival.then(end, end)
  }
  if (getCurrentInstance()) provide(KEY, add)
  return {
    add,
    /** Once nothing is on its way any more: whether all has come. */
    async haveCome() {
      let areAll = true
      while (underway.size) if ((await Promise.all(underway)).includes(false)) areAll = false
      return areAll
    }
  }
}

/** For the parts: tells the form around them, if there is one, of what they fetch. */
export const useArrivalNotice = () => inject(KEY, () => {})
