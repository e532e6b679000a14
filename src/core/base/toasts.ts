import { allowMultipleToast, showLoadingToast, showToast, type ToastOptions } from 'vant'
import 'vant/es/toast/style'

/* What is said in passing. Each message has a place of its own, so that all can be read; the same again only stays longer. */

allowMultipleToast()

type Place = 'middle' | 'top' | 'bottom'
const PLACES: Place[] = ['middle', 'top', 'bottom']

interface Toast {
  message: string
  place: Place
  type?: ToastOptions['type']
  /** The toast stays until it is closed. */
  isLasting: boolean
  stay(duration: number): void
  say(message: string): void
  close(): void
}
/** The toasts on show, the oldest first. */
let standing: Toast[] = []

let isMiddleTaken = () => false
/** A mask says in the middle what is going on. */
export const keepMiddleFree = (isTaken: () => boolean) => void (isMiddleTaken = isTaken)

function placeFor(wanted?: Place) {
  const places = isMiddleTaken() ? PLACES.slice(1) : PLACES
  const isFree = (place: Place) => !standing.some((toast) => toast.place === place)
  if (wanted && places.includes(wanted) && isFree(wanted)) return wanted
  const free = places.find(isFree)
  if (free) return free
  // The oldest has been read by now.
  const oldest = standing.find(({ isLasting, place }) => !isLasting && places.includes(place))
  oldest?.close()
  return oldest?.place ?? 'bottom'
}

interface Saying {
  message: string
  type?: ToastOptions['type']
  /** In ms; 0: until it is closed. */
  duration: number
  place?: Place
  onClose?: () => void
}

function open({ message, type, duration, place: wanted, onClose }: Saying): Toast {
  const place = placeFor(wanted)
  let timer: ReturnType<typeof setTimeout> | undefined
  const left = () => {
    clearTimeout(timer)
    if (!standing.includes(toast)) return
    standing = standing.filter((one) => one !== toast)
    onClose?.()
  }
  const options: ToastOptions = { message, position: place, duration: 0, wordBreak: 'break-word', onClose: left }
  const shown = type === 'loading' ? showLoadingToast(options) : showToast({ ...options, type })
  const toast: Toast = {
    message,
    place,
    type,
    isLasting: !duration,
    stay(time) {
      clearTimeout(timer)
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
  const { message, type, duration } = saying
  const same = standing.find((toast) => toast.message === message && toast.type === type && !toast.isLasting)
  if (!same) return open(saying).close
  same.stay(duration)
  return () => {}
}

/** A spinner that stays until the returned function is called. */
export const sayUntilClosed = (message: string) => open({ message, type: 'loading', duration: 0 }).close

/** For what succeeds many times in a row: each message takes the place of the one before. */
export function successTicker(duration = 2000) {
  let toast: Toast | undefined
  return (message: string) => {
    toast?.say(message)
    toast?.stay(duration)
    toast ??= open({ message, type: 'success', duration, onClose: () => (toast = undefined) })
  }
}
