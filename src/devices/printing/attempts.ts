import { nextTick } from 'vue'
import { setErrorAliLog } from '@/core/base/log'
import { showAlert, showMask } from '@/core/base/messages'

/** Printing steps go to the remote log under one type. */
export const logPrint = (action: string, details: object = {}) => setErrorAliLog('blue-service', { ...details, action })

const MASK_LIMIT = 60_000

let newest = 0
let closeMask: (() => void) | undefined
let alertOpen = false

/** A failure waits for the user's word: new jobs wait too. */
export const isAlertOpen = () => alertOpen

/**
 * One try at printing one job. Only the newest try owns the mask and may tell the user of failures, each channel
 * once; what happens to an older one from then on is nobody's business any more.
 */
export function startAttempt() {
  const id = ++newest
  const told = new Set<string>()
  const isNewest = () => id === newest
  let hideMask: (() => void) | undefined
  const attempt = {
    id,
    isNewest,
    hasTold: (channel: string) => told.has(channel),
    /** True for the one that may tell the user. */
    mayTell(channel: string) {
      if (!isNewest() || told.has(channel)) return false
      told.add(channel)
      return true
    },
    isBusy: () => Boolean(hideMask),
    showMask(text: string) {
      closeMask?.()
      const hide = showMask(text, MASK_LIMIT)
      const watchdog = setTimeout(() => logPrint('printMaskWatchdogClear'), MASK_LIMIT)
      closeMask = hideMask = () => {
        clearTimeout(watchdog)
        hideMask = undefined
        hide()
      }
    },
    hideMask: () => hideMask?.()
  }
  return attempt
}
export type Attempt = ReturnType<typeof startAttempt>

/** Tells the user that printing failed, and waits until that has been read. */
export async function alertFailure(attempt: Attempt, text: string) {
  alertOpen = true
  attempt.hideMask()
  await nextTick()
  await new Promise<void>((read) => showAlert(text, read))
  alertOpen = false
}
