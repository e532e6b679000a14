import { closeDialog, closeToast, showDialog, showLoadingToast, type DialogOptions } from 'vant'
import { h, shallowRef, watch } from 'vue'
import 'vant/es/dialog/style'
import { callInTime, LIMITS } from './limits'
import { DialogBackStack } from './pages/dialogStack'
import { holdFocus, releaseFocus } from './input/maskedFocus'
import { inContainer, Platform } from './platform'
import { afterDoubleTap } from './input/secondTap'
import { sayInPassing, sayUntilClosed } from './toasts'

interface NativeDialogs {
  alert(message: string | undefined, closed: (() => void) | undefined, title: string, label: string): void
}

interface Mask {
  /** What is scanned meanwhile is looked up beside the work. */
  letsScansThrough?: boolean
}
const masks = shallowRef<Mask[]>([])
/** What is scanned now has to wait, as taps have to: see devices/scanner/receivers.ts. */
export const areScansMasked = () => masks.value.some(({ letsScansThrough }) => !letsScansThrough)

const show = (message: string, type?: 'fail' | 'success', duration = 2000) => sayInPassing({ message, type, duration })

/** Something went wrong, or the user can't do this. */
export const showFail = (message: string, duration?: number): void => void show(message, 'fail', duration)
/** The same; returns the function that takes it back. Nobody sees it if that happens at once. */
export const showFailForNow = (message: string) => show(message, 'fail')
export const showSuccess = (message: string, duration?: number): void => void show(message, 'success', duration)
export const showText = (message: string, duration?: number): void => void show(message, undefined, duration)
export const showTextForNow = (message: string, duration?: number) => show(message, undefined, duration)
export { successTicker } from './toasts'

/** A short message in the container's own toast, which has a place to choose, or where all others stand. */
export function toastShow(
  message: string,
  duration: 'short' | 'long' = 'long',
  position: 'top' | 'center' | 'bottom' = 'bottom'
) {
  const native = inContainer() && window.plugins?.toast
  if (native) void callInTime<void>(native.hide, LIMITS.toast).finally(() => native.show(message, duration, position))
  else sayInPassing({ message, duration: duration === 'long' ? 3000 : 2000 })
}

/** Closes the widget kit's toasts, masks included. Work that shows its own mask closes it itself: see whileBusy. */
export const hideLoading = () => closeToast(true)

/** Something saves, loads or submits: taps and keys for what lies below go nowhere. */
export const isMasked = () => masks.value.length > 0

/** Blocks taps, keys and scans, shows a spinner, and is gone when the returned function is called. */
export function showMask(message = '', duration = 0, mask: Mask = {}) {
  if (!isMasked()) holdFocus()
  const mine = { ...mask }
  masks.value = [...masks.value, mine]
  let open = true
  // The back button is a tap too. What lies below keeps its buttons in sight.
  const place = DialogBackStack.addDialogHandler(() => open, undefined, null)
  const toast = showLoadingToast({ message, forbidClick: true, duration, className: 'mask', onClose: () => close() })
  const close = () => {
    if (!open) return
    open = false
    DialogBackStack.closeDialog(place)
    masks.value = masks.value.filter((one) => one !== mine)
    if (!isMasked()) releaseFocus()
    toast.close()
  }
  return close
}

/** A spinner that leaves the screen usable; it is gone when the returned function is called. */
export const showSpinner = sayUntilClosed

/** For work that is mostly quick: then nothing shows. */
const later = (show: (message: string) => () => void) => (delay: number, message: string) => {
  let close = () => {}
  const timer = setTimeout(() => (close = show(message)), delay)
  return () => {
    clearTimeout(timer)
    close()
  }
}
export const showSpinnerAfter = later(showSpinner)
/** Nobody's next tap comes sooner than a tenth of a second. */
export const showMaskSoon = (message: string) => later(showMask)(100, message)

/** Blocks taps, keys and scans for as long as the work runs, whatever becomes of it. */
export async function whileBusy<T>(message: string, work: () => Promise<T>, mask?: Mask): Promise<T> {
  const close = showMask(message, 0, mask)
  try {
    return await work()
  } finally {
    close()
  }
}

export interface Question extends DialogOptions {
  /** Yes deletes something, or does what can't be taken back: its button warns. */
  danger?: boolean
  /** Going back is a yes: no would lose something. */
  backAgrees?: boolean
  /**
   * What it speaks of still stands: the sale is at the till, nobody knows yet whether the phone pays. Once a change of
   * what this reads makes it false, the question goes, unanswered.
   */
  holds?: () => boolean
}

/** back: the question was left without an answer. */
export type Answer = 'yes' | 'no' | 'back'

let lastAnswer: Promise<unknown> = Promise.resolve()
/** Questions that nobody has answered yet, on show or waiting for it. */
const open = new Set<{ leave: () => void }>()
/** All questions are left without an answer: whoever was asked is signed out. What is only told stays. */
export const leaveQuestions = () => open.forEach((question) => question.leave())

let isOnShow = false
/** Something has yet to be answered or read, and lies over all else. */
export const isAsking = () => isOnShow

/** Browsers balance no text that breaks inside: each part is one of its own. */
const inParts = (message: Question['message']) =>
  typeof message === 'string' && message.includes('\n')
    ? () =>
        h(
          'div',
          message.split('\n').map((part) => h('div', part))
        )
    : message

/**
 * Shows a dialog with two answers, and tells which was given. The kit has only one: the next waits until this one is
 * answered, so that no question gets lost. Enter is no answer: scanner guns end with it.
 */
export function asked({ danger, backAgrees: _none, holds = () => true, ...options }: Question): Promise<Answer> {
  let isLeft = false
  const question = { leave: () => void (isLeft = true) }
  if (options.showCancelButton !== false) open.add(question)
  const stopWatching = watch(holds, (isStill) => isStill || question.leave(), { flush: 'sync', immediate: true })
  const answer = lastAnswer.then(
    () =>
      new Promise<Answer>((resolve) => {
        if (isLeft) return resolve('back')
        let isOpen = true
        const place = DialogBackStack.addDialogHandler(() => {
          if (isOpen) closeDialog()
          isOpen = false
          resolve('back')
        })
        const settle = (given: Answer) => {
          stopWatching()
          resolve(given)
          isOpen = false
          DialogBackStack.closeDialog(place)
        }
        question.leave = () => {
          closeDialog()
          settle('back')
        }
        const more = {
          className: danger ? 'question question--danger' : 'question',
          keyboardEnabled: false,
          onClosed: () => settle('back')
        }
        isOnShow = true
        showDialog({ showCancelButton: true, ...options, message: inParts(options.message), ...more }).then(
          () => settle('yes'),
          () => settle('no')
        )
      })
  )
  lastAnswer = answer.then(() => {
    isOnShow = false
    stopWatching()
    open.delete(question)
  })
  return answer
}

/** One message, one button; the callback runs after it was pressed. */
export function showAlert(message?: string, callback?: () => void, title?: string, label = '确定') {
  const native = inContainer() && (window.navigator as { notification?: NativeDialogs }).notification
  if (native) {
    if (Platform.isAndroid() && !message) [message, title] = [title, '提示']
    afterDoubleTap(() => native.alert(message, callback, title ?? '提示', label))
  } else void told({ title: title ?? '', message, confirmButtonText: label }).then(() => callback?.())
}
const told = (what: Question) => asked({ ...what, showCancelButton: false, closeOnPopstate: false })

/** For as long as what it speaks of stands. The container's own messages can't be taken back: this is none of them. */
export const showAlertWhile = (message: string, holds: Question['holds']) =>
  void told({ message, confirmButtonText: '确定', holds })

/** True when the user agrees. Going back is a no. */
export async function confirmed(options: Question) {
  const answer = await asked(options)
  return answer === 'yes' || (answer === 'back' && Boolean(options.backAgrees))
}

/** Whether a form may go although something in it isn't saved: 修改会员. What is new can be kept as a draft. */
export async function mayLeaveUnsaved(what: string, keepDraft?: () => void) {
  // It is being saved: no mask stops the browser's back key.
  if (isMasked()) return false
  const stays = await confirmed({
    title: '温馨提示',
    message: `当前${what}信息未保存，是否确认退出？`,
    confirmButtonText: keepDraft ? '保存草稿' : '返回保存',
    cancelButtonText: '继续退出',
    backAgrees: true
  })
  if (stays) keepDraft?.()
  return !stays || Boolean(keepDraft)
}
