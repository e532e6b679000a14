import { minBy } from 'es-toolkit'
import { allowMultipleToast, showLoadingToast, showToast, type ToastOptions } from 'vant'
import 'vant/es/toast/style'

/*
 * What is said in passing: a line each, below each other at the top of the page, over all else. The same again only stays
 * longer.
 */

allowMultipleToast()

const MOST = 3

interface Toast {
  message: string
  /** The toast stays until it is closed. */
  isLasting: boolean
  /** When it ends by itself. */
  until: number
  stay(duration: number): void
  say(message: string): void
  close(): void
}
/** The toasts on show, the oldest first. */
let standing: Toast[] = []

const lines = document.createElement('div')
lines.className = 'said'
/** Beside the menu and below the window's own bar, wherever these end just now. Before the app stands there is no page. */
function onPage() {
  const page = document.querySelector('main') ?? document.body
  if (lines.parentNode !== page) page.append(lines)
  return lines
}

interface Saying {
  message: string
  type?: ToastOptions['type']
  /** In ms; 0: until it is closed. */
  duration: number
  onClose?: () => void
}

function open({ message, type, duration, onClose }: Saying): Toast {
  // What was to be read for longer matters more.
  if (standing.length >= MOST) minBy(standing, ({ until }) => until)?.close()
  let timer: ReturnType<typeof setTimeout> | undefined
  const left = () => {
    clearTimeout(timer)
    if (!standing.includes(toast)) return
    standing = standing.filter((one) => one !== toast)
    onClose?.()
  }
  const options: ToastOptions = { message, teleport: onPage(), duration: 0, wordBreak: 'break-word', onClose: left }
  const shown = type === 'loading' ? showLoadingToast(options) : showToast({ ...options, type })
  const toast: Toast = {
    message,
    isLasting: !duration,
    until: Infinity,
    stay(time) {
      clearTimeout(timer)
      toast.until = Date.now() + time
      timer = setTimeout(toast.close, time)
    },
    say: (text) => void (shown.message = toast.message = text),
    close() {
      left()
      shown.close()
    }
  }
  standing = [...standing, toast]
  if (duration) toast.stay(duration)
  return toast
}

/** Returns the function that takes it back: nothing of it is seen if that happens at once. */
export function sayInPassing(saying: Saying) {
  const { message, duration } = saying
  const same = standing.find((toast) => toast.message === message && !toast.isLasting)
  if (!same) return open(saying).close
  same.stay(duration)
  return () => {}
}

/** A spinner that stays until the returned function is called. */
export const sayUntilClosed = (message: string) => open({ message, type: 'loading', duration: 0 }).close

/**
 * For what succeeds many times in a row: each message takes the place of the one before. Returns the function that takes
 * it back.
 */
export function successTicker(duration = 2000) {
  let toast: Toast | undefined
  return (message: string) => {
    toast?.say(message)
    toast?.stay(duration)
    toast ??= open({ message, type: 'success', duration, onClose: () => (toast = undefined) })
    return toast.close
  }
}
