import {
  getCurrentInstance,
  getCurrentScope,
  onActivated,
  onScopeDispose,
  shallowRef,
  toValue,
  triggerRef,
  watch,
  type MaybeRefOrGetter
} from 'vue'
import { on } from '@/core/base/events'
import { endNumber } from '@/core/base/input/endNumber'
import { rememberTypedAhead, typeAhead } from '@/core/base/input/typedAhead'
import { areScansMasked, isAsking, isMasked, showText } from '@/core/base/messages'
import { isPageLeft } from '@/core/base/pages/leftPages'
import { pageOnShow, pageOpening } from '@/core/base/pages/navigation'
import { ServerConfig, type KeyHandler } from '@/core/base/serverConfig'
import { isPaymentCode } from '@/core/base/text'
import { playSound } from '../sound'

/*
 * Who gets scanned codes, and who gets key presses: of the pages and popups that want them, the one on top of the page
 * on show. A page in the background keeps its place, and so do its popups. One line in the setup of a component is all:
 *
 *   useScanGun((code) => search(code))                       // a page
 *   useScanGun((code) => add(code), () => props.visible)     // a popup, while it is open
 *   useScanGun(noCodes('请先关闭充值'), () => props.visible)   // none meanwhile: the cashier is told what to do instead
 *
 * A mask stops scans as it stops taps. Who scans while something is saved, loaded or submitted, or while a page opens,
 * means what comes after it: the codes wait, and go to whoever is in charge then.
 */

interface Receiver<Handler, Terms = unknown> {
  handler: Handler
  /** Null until its page is back. */
  page: typeof pageOnShow.value | null
  terms: Terms
}

function receivers<Handler, Terms = void>() {
  const waiting = shallowRef<Receiver<Handler, Terms>[]>([])
  const leave = (handler: Handler) => void (waiting.value = waiting.value.filter((one) => one.handler !== handler))
  const enter = (receiver: Receiver<Handler, Terms>) => {
    if (!waiting.value.some(({ handler }) => handler === receiver.handler)) waiting.value = [...waiting.value, receiver]
  }

  return {
    inCharge: () => waiting.value.filter(({ page }) => page === undefined || page === pageOnShow.value).pop(),
    /** Returns the function that gives it up; the end of the component does so too. */
    register(handler: Handler, wanted = () => true, terms: Terms) {
      // A slow reply may open a popup when the user has long gone on to another page.
      const receiver: Receiver<Handler, Terms> = { handler, page: pageOnShow.value, terms }
      // Or bring a part of the page that they have left: the sale form.
      if (isPageLeft(getCurrentInstance())) {
        receiver.page = null
        onActivated(() => {
          receiver.page = pageOnShow.value
          triggerRef(waiting)
        })
      }
      const stopWatching = watch(wanted, (now) => (now ? enter(receiver) : leave(handler)), { immediate: true })
      const release = () => {
        stopWatching()
        leave(handler)
      }
      if (getCurrentScope()) onScopeDispose(release)
      return release
    }
  }
}

// ---- Codes

/** isLate: it was scanned before, while the till had something else to do. */
type CodeHandler = (code: string, isLate?: boolean) => unknown

interface ScanTerms {
  /** True for a code that has to wait, false for one that never does, whatever lies over the screen. */
  waits?: (code: string) => boolean | undefined
  /**
   * Asked about each code that waits; the answer tells afterwards whether it is for this screen after all. What is
   * scanned while a form is saved isn't for its fields, should that fail.
   */
  isMeantLater?: () => () => boolean
  /** What to do with a code that wasn't. */
  instead?: string
  /** A number that is being typed goes on: without a field, its digits would be for the keypad of amounts. */
  keepsNumber?: boolean
}

/** Screens whose fields take codes. */
export const FORM: ScanTerms = { isMeantLater: () => () => false, instead: '请先保存或关闭，再重新扫码' }
/** Screens that answer even while something of theirs is saved: whatever comes after it, nobody means that. */
export const AT_ONCE: ScanTerms = { waits: () => false }

interface WaitingCode {
  code: string
  over?: Receiver<CodeHandler, ScanTerms>
  isMeant: () => boolean
}

const scanners = receivers<CodeHandler, ScanTerms>()
const early = shallowRef<WaitingCode[]>([])

const areAllHeld = () => Boolean(pageOpening.value) || areScansMasked()
const hasToWait = (code: string) => scanners.inCharge()?.terms.waits?.(code) ?? areAllHeld()

/** Says that nobody takes these codes. A payment code is never shown. */
export function tellNotTaken(codes: string[], instead: string) {
  const named = codes.filter((code) => !isPaymentCode(code))
  const what = named.length ? `条码 ${named.join('、')} ` : '付款码'
  showText(`${what}未处理，${instead}`, 4000)
  playSound(true)
}

const refusing = new WeakSet<CodeHandler>()
/** For screens that take none: the cashier is told what to do instead. */
export function noCodes(instead: MaybeRefOrGetter<string>): CodeHandler {
  const refuse = (code: string) => tellNotTaken([code], toValue(instead))
  refusing.add(refuse)
  return refuse
}
const refuseHere = (code: string) => tellNotTaken([code], '请打开收银台再扫码')

function take(scanned: string) {
  const code = scanned.trim()
  const over = scanners.inCharge()
  if (!over?.terms.keepsNumber) endNumber()
  if (!early.value.length && !hasToWait(code)) return (over?.handler ?? refuseHere)(code)
  // By then the customer may owe something else.
  if (isPaymentCode(code)) return tellNotTaken([code], '请稍后重新扫描')
  early.value = [...early.value, { code, over, isMeant: over?.terms.isMeantLater?.() ?? (() => true) }]
}

/** What follows the work may still open a page or a popup, or go on with more work. */
const handOutSoon = () => setTimeout(handOut)
function handOut() {
  const notMeant: string[] = []
  while (early.value.length && !hasToWait(early.value[0]!.code)) {
    const [{ code, over, isMeant }, ...others] = early.value as [WaitingCode]
    early.value = others
    const receiver = scanners.inCharge()
    if (receiver && receiver === over && !isMeant()) notMeant.push(code)
    else (receiver?.handler ?? refuseHere)(code, true)
  }
  if (notMeant.length) tellNotTaken(notMeant, scanners.inCharge()?.terms.instead ?? '请重新扫码')
}
watch(
  () => Boolean(early.value[0]) && !hasToWait(early.value[0]!.code),
  (mayGo) => void (mayGo && handOutSoon()),
  { flush: 'sync' }
)
// Codes that came early were for somebody who has gone.
on('signedOut', () => void (early.value = []))

watch(
  () => Boolean(scanners.inCharge()) || areAllHeld() || early.value.length > 0,
  (isWanted) => void (ServerConfig.scannerCallbackFunction = isWanted ? take : null),
  { flush: 'sync' }
)

/** For whatever reads codes. */
export const deliverCode = (code: string) => (ServerConfig.scannerCallbackFunction ?? refuseHere)(code)

export const useScanGun = (handler: CodeHandler, wanted?: () => boolean, terms: ScanTerms = {}) =>
  scanners.register(handler, wanted, terms)
export const registerScannerCallback = useScanGun

/** The next code is for what comes after the present work, and for no field. */
export const areCodesHeld = () => early.value.length > 0 || areAllHeld()

/** Somebody does something with the next code. */
export function areCodesTaken() {
  const receiver = scanners.inCharge()
  return areCodesHeld() || Boolean(receiver && !refusing.has(receiver.handler))
}

// ---- Keys

interface KeyTerms {
  /** For what comes after the present work: a mask doesn't stop it. */
  isAhead?: boolean
  /** What keys change here, as it is now: a function that puts it back. A slow scanner is only known by its Enter. */
  remember?: () => () => void
}

/**
 * Who reads a question or waits for a mask to go doesn't mean what lies below it, and the Enter that ends a search on a
 * tablet settles no sale. The cash drawer opens all the same.
 */
const isMeant = ({ key, target }: KeyboardEvent, { isAhead }: KeyTerms) =>
  key === 'End' ||
  !(isAsking() || (isMasked() && !isAhead) || (target instanceof Element && target.matches('input, textarea')))
/** An Enter that is held down is one: the next would pay what the first has only opened. */
const isHeld = ({ key, repeat }: KeyboardEvent) => key === 'Enter' && repeat
const passOn =
  ({ handler, terms }: Receiver<KeyHandler, KeyTerms>) =>
  (event: KeyboardEvent) => {
    if (!isMeant(event, terms)) return
    if (isHeld(event)) event.preventDefault()
    else handler(event)
  }
const keyboards = receivers<KeyHandler, KeyTerms>()
watch(
  () => keyboards.inCharge(),
  (receiver) => void (ServerConfig.getKeydownEventFunction = receiver ? passOn(receiver) : null),
  { flush: 'sync' }
)
export const useKeydownHandler = (handler: KeyHandler, wanted?: () => boolean, terms: KeyTerms = {}) =>
  keyboards.register(handler, wanted, terms)
export const rememberTyped = () => keyboards.inCharge()?.terms.remember?.()
/** While a field that says `autofocus` is still to come: it gets what is typed until then. */
export const useTypeAhead = (isComing: () => boolean) =>
  // A function of its own for each: who registers the same one twice is there once.
  keyboards.register((event) => typeAhead(event), isComing, { isAhead: true, remember: rememberTypedAhead })
