import { nextTick } from 'vue'
import { setErrorAliLog } from '@/core/base/log'
import { showAlert, showFail, showSpinner } from '@/core/base/messages'
import { missingIn, type PrintJob } from './printJob'

/** Printing steps go to the remote log under one type. */
export const logPrint = (action: string, details: object = {}) => setErrorAliLog('blue-service', { ...details, action })

const SPINNER_LIMIT = 60_000

let newest = 0
let closeSpinner: (() => void) | undefined
let alertOpen = false

/** A failure waits for the user's word: new jobs wait too. */
export const isAlertOpen = () => alertOpen

/**
 * One try at printing one job, while the till goes on. The newest try owns the spinner, and its failure stops the cashier
 * with an alert; an older one goes on beside it, and if it fails, says so in passing.
 */
export function startAttempt(job: PrintJob) {
  const id = ++newest
  let hideSpinner: (() => void) | undefined
  return {
    id,
    isNewest: () => id === newest,
    /** By now the cashier is with the next customer: whatever goes wrong also says which paper is missing. */
    missing: missingIn(job),
    /** The user knows that it failed. */
    isTold: false,
    isPrinted: false,
    showSpinner(text: string, hidden = () => {}) {
      closeSpinner?.()
      const hide = showSpinner(text)
      const watchdog = setTimeout(() => {
        logPrint('printMaskWatchdogClear', { orderSn: job.orderSn ?? '' })
        hideSpinner?.()
      }, SPINNER_LIMIT)
      hideSpinner = () => {
        clearTimeout(watchdog)
        hideSpinner = undefined
        hide()
        hidden()
      }
      closeSpinner = this.hideSpinner
    },
    hideSpinner: () => hideSpinner?.()
  }
}
export type Attempt = ReturnType<typeof startAttempt>

export interface Failure {
  how: 'alert' | 'toast'
  text: string
  /** Where the printer is to blame: the next job looks for another one. */
  forgetPrinter?: () => void
}

const withMissing = (text: string, { missing }: Attempt) => [text, missing].filter(Boolean).join('\n')
/** Long enough for somebody who is busy with the next customer. */
export const tellInPassing = (text: string, attempt: Attempt) => showFail(withMissing(text, attempt), 5000)

/** Tells the user once that printing failed, and what is missing; after an alert it returns when that has been read. */
export async function tellPrintFailure(attempt: Attempt, { how, text, forgetPrinter }: Failure) {
  if (attempt.isTold) return
  attempt.isTold = true
  if (!attempt.isNewest()) return tellInPassing(text, attempt)
  forgetPrinter?.()
  attempt.hideSpinner()
  if (how === 'toast') return tellInPassing(text, attempt)
  alertOpen = true
  try {
    await nextTick()
    await new Promise<void>((read) => showAlert(withMissing(text, attempt), read))
  } catch (error) {
    logPrint('printTimeoutUiError', { err: String(error) })
  } finally {
    alertOpen = false
  }
}
