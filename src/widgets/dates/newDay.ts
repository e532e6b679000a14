import { onActivated, onDeactivated, onScopeDispose } from 'vue'
import { dayText } from '@/core/base/time'

/** A device that slept through midnight is late by no more than this, in ms. */
const PACE = 30_000

/** Runs when another day has begun while the page is on show, whether or not anybody is there. */
export function onNewDay(renew: () => unknown) {
  const today = () => dayText(new Date())
  let day = today()
  let timer: ReturnType<typeof setInterval> | undefined
  const stop = () => clearInterval(timer)
  onActivated(() => {
    stop()
    day = today()
    timer = setInterval(() => {
      if (day === today()) return
      day = today()
      void renew()
    }, PACE)
  })
  onDeactivated(stop)
  onScopeDispose(stop)
}
