import { nextTick } from 'vue'
import { setErrorAliLog } from '@/core/base/log'
import { showAlert, showFail, showMask } from '@/core/base/messages'

/** Printing steps go to the remote log under one type. */
export const logPrint = (action: string, details: object = {}) => setErrorAliLog('blue-service', { ...details, action })

const MASK_LIMIT = 60_000

let newest = 0
let closeMask: (() => void) | undefined
let alertOpen = false

/** A failure waits for the user's word: new jobs wait too. */
export const isAlertOpen = () => alertOpen

/**
 * One try at printing one job. The newest try owns the mask, and its failure stops the cashier with an alert; an
 * older one goes on beside it, and if it fails, says so in passing.
 */
export function startAttempt(orderSn = '') {
  const id = ++newest
  let hideMask: (() => void) | undefined
  return {
    id,
    isNewest: () => id === newest,
    /** The user knows that it failed. */
    isTold: false,
    isBusy: () => Boolean(hideMask),
    showMask(text: string) {
      closeMask?.()
      const hide = showMask(text)
      const watchdog = setTimeout(() => {
        logPrint('printMaskWatchdogClear', { orderSn })
        hideMask?.()
      }, MASK_LIMIT)
      hideMask = () => {
        clearTimeout(watchdog)
        hideMask = undefined
        hide()
      }
      closeMask = this.hideMask
    },
    hideMask: () => hideMask?.()
  }
}
export type Attempt = ReturnType<typeof startAttempt>

export interface Failure {
  how: 'alert' | 'toast'
  text: string
  /** Where the printer is to blame: the next job looks for another one. */
  forgetPrinter?: () => void
}

/** Tells the user once that printing failed; after an alert it returns when that has been read. */
export async function tellFailure(attempt: Attempt, { how, text, forgetPrinter }: Failure) {
  if (attempt.isTold) return
  attempt.isTold = true
  if (!attempt.isNewest()) return showFail(text)
  forgetPrinter?.()
  attempt.hideMask()
  if (how === 'toast') return showFail(text)
  alertOpen = true
  try {
    await nextTick()
    await new Promise<void>((read) => showAlert(text, read))
  } catch (error) {
    logPrint('printTimeoutUiError', { err: String(error) })
  } finally {
    alertOpen = false
  }
}
