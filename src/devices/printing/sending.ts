import { LIMITS } from '@/core/base/limits'
import { logPrint, tellPrintFailure, type Attempt } from './attempts'

export const PRINT_TIMED_OUT = '打印超时，请检查打印机后重试'
export const DISCONNECTED = '打印机已断开，请检查打印机后重试'

type State = 'sending' | 'watching' | 'over'
type Event =
  /** The printer has the data, or its plugin refused it. */
  | 'sent'
  | 'refused'
  /** No answer within the limit. */
  | 'late'
  | 'disconnected'
  /** The time after which a disconnect no longer concerns this ticket. */
  | 'quiet'

interface Step {
  to: State
  /** How the send settles; the first of success and failure stands. */
  settle?: 'done' | 'failed'
  tell?: { how: 'alert' | 'toast'; text: string }
}

/** One send from the plugin's call to its end, whatever comes first. What isn't listed changes nothing. */
const STEPS: Record<State, Partial<Record<Event, Step>>> = {
  sending: {
    sent: { to: 'watching', settle: 'done' },
    refused: { to: 'over', settle: 'failed', tell: { how: 'alert', text: PRINT_TIMED_OUT } },
    late: { to: 'over', settle: 'failed', tell: { how: 'alert', text: PRINT_TIMED_OUT } },
    disconnected: { to: 'over', settle: 'failed', tell: { how: 'alert', text: DISCONNECTED } }
  },
  // A low-energy printer reports the data sent before the paper is out.
  watching: {
    disconnected: { to: 'over', tell: { how: 'toast', text: DISCONNECTED } },
    quiet: { to: 'over' }
  },
  over: {}
}

/** Names in the remote log. */
const LOGGED: Partial<Record<Event, string>> = {
  late: 'printSendTimeout',
  disconnected: 'printDisconnectDuringSend'
}

/** The way of one piece of printer data: how it goes out, and what is done when it can't. */
export interface Line {
  deviceType: 'printer' | 'usb'
  transmit: () => Promise<void>
  /** The printer dropped out while the data was being made. */
  isLost?: () => boolean
  /** Calls back when the printer drops out; returns the function that stops listening. */
  onDisconnect?: (lost: () => void) => () => void
  /** How long after success a disconnect still means that the ticket may be missing. */
  watchFor?: number
  forgetPrinter: () => void
}

/** Sends once; resolves when the printer has the data, rejects after the user has read why not. */
export function send(line: Line, attempt: Attempt): Promise<void> {
  return new Promise((resolve, reject) => {
    let state: State = 'sending'

    async function happen(event: Event, message?: string) {
      const step = STEPS[state][event]
      if (!step) return
      state = step.to
      clearTimeout(limit)
      if (state === 'watching') setTimeout(() => happen('quiet'), line.watchFor ?? 0)
      else stopListening?.()
      if (LOGGED[event])
        logPrint(LOGGED[event], {
          deviceType: line.deviceType,
          attemptId: attempt.id,
          stillCurrent: attempt.isNewest()
        })
      if (step.settle === 'done') resolve()
      if (step.tell) await tellPrintFailure(attempt, { ...step.tell, forgetPrinter: line.forgetPrinter })
      if (step.settle === 'failed') reject(new Error(message || step.tell?.text))
    }

    const limit = setTimeout(() => happen('late'), LIMITS.printing)
    const stopListening = line.onDisconnect?.(() => happen('disconnected'))
    if (line.isLost?.()) return void happen('disconnected')
    line.transmit().then(
      () => happen('sent'),
      (error: Error) => happen('refused', error.message || '打印失败')
    )
  })
}
