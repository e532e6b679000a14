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
export function startAttempt() {
  const id = ++newest
  const told = new Set<string>()
  const isNewest = () => id === newest
  let hideMask: (() => void) | undefined
  const attempt = {
    id,
    isNewest,
    /** The user knows that this channel failed. */
    hasTold: (channel: string) => told.has(channel),
    tell: (channel: string) => void told.add(channel),
    isBusy: () => Boolean(hideMask),
    showMask(text: string) {
      closeMask?.()
      const hide = showMask(text)
      const watchdog = setTimeout(() => {
        logPrint('printMaskWatchdogClear')
        hideMask?.()
      }, MASK_LIMIT)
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

export interface Failure {
  channel: 'printer' | 'usb'
  how: 'alert' | 'toast'
  text: string
  forgetPrinter: () => void
}

/** Tells the user once that printing failed; after an alert it returns when that has been read. */
export async function tellFailure(attempt: Attempt, { channel, how, text, forgetPrinter }: Failure) {
  if (attempt.hasTold(channel)) return
  attempt.tell(channel)
  if (!attempt.isNewest()) return showFail(text)
  forgetPrinter()
  attempt.hideMask()
  if (how === 'toast') return showFail(text)
  alertOpen = true
  try {
    await nextTick()
    await new Promise<void>((read) => showAlert(text, read))
  } finally {
    alertOpen = false
  }
}
