import { ServerConfig, type KeyHandler, type ScanHandler } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import { decodeScan, filterScanKeys } from './decode'
import { fateIn, focusedField } from './fields'
import { isOfWord, keyOf, pressAfterWord } from './inputMethod'
import { GUN, IN_ONE_GO, justTyped, PATIENCE, TRIGGER } from './justTyped'
import { isBarCode, pace } from './looks'
import { areCodesHeld, areCodesTaken, deliverCode, rememberTyped } from './receivers'
import { SCAN_MINIMUM, scannedKeys } from './scannedKeys'

const isShift = (event: KeyboardEvent) => /^(Shift|CapsLock)/.test(keyOf(event))
/** What a gun presses on the way to Enter. */
const isOfCode = (event: KeyboardEvent) => filterScanKeys([keyOf(event)]).length > 0 || isShift(event)
const isEnter = (event: KeyboardEvent) => event.keyCode === 13 || (isOfWord(event) && keyOf(event) === 'Enter')
const isOfGun = (event: KeyboardEvent) => isOfCode(event) || isEnter(event)
/** Corrections, words that are being put together, and whatever an on-screen keyboard types. */
function isWriting(event: KeyboardEvent) {
  if (isOfWord(event) && isOfGun(event)) return false
  const { key, keyCode, isComposing } = event
  return (isComposing && !isShift(event)) || keyCode === 229 || /^(Backspace|Delete|Tab|Arrow.*)$/.test(key)
}
/** Held keys and commands; and in a field, keys that do something to it. Terminals have a trigger, which may be held. */
const isOfKeyboard = (event: KeyboardEvent) =>
  event.repeat || event.ctrlKey || event.altKey || event.metaKey || (focusedField() !== undefined && !isOfGun(event))

/**
 * The one place that tells a scanner, which ends with Enter, from a person: for the whole page, before anybody else sees
 * a key. Where codes arrive by Bluetooth or USB it doesn't decode: it only keeps the Enter of a fast burst away from the
 * page.
 */
export class KeyboardScanListener {
  isListening = false
  /** Outlets for decoded codes and for key presses. */
  anotherMethod: ScanHandler = () => {}
  getKeydownEvent: KeyHandler = () => {}
  _boundKeyDown = (event: KeyboardEvent) => this.handleKeyDown(event)
  private readonly boundPassOn = (event: KeyboardEvent) => this.passOn(event)
  private readonly typed: ReturnType<typeof justTyped>
  /** The Enter that is for the focused element at most. */
  private swallowed?: KeyboardEvent

  /** The keys so far that may be a code's, for whoever looks at the window's listener. */
  get state() {
    const run = this.typed.run().map(({ event }) => event)
    const { key = '', timeStamp: time = 0 } = run[run.length - 1] ?? {}
    return { instantCode: run.map((event) => event.key), lastCode: key, nextCode: key, lastTime: time, nextTime: time }
  }

  constructor(readonly decodes: boolean) {
    // Where only a scanner has keys, keypads can wait until it has pressed the last one.
    const patience = decodes && !window.isPC ? IN_ONE_GO : PATIENCE
    this.typed = justTyped((event) => this.getKeydownEvent(event), rememberTyped, patience)
  }

  startListening() {
    this.isListening = true
    window.addEventListener('keydown', this._boundKeyDown, true)
    window.addEventListener('keydown', this.boundPassOn)
    this.typed.listen()
  }

  stopListening() {
    this.isListening = false
    window.removeEventListener('keydown', this._boundKeyDown, true)
    window.removeEventListener('keydown', this.boundPassOn)
    this.typed.ignore()
  }

  isFocusInput() {
    return /^(INPUT|TEXTAREA)$/.test(document.activeElement?.tagName ?? '')
  }

  handleKeyDown(event: KeyboardEvent) {
    if (this.endsTwice(event)) {
      event.stopImmediatePropagation()
      return this.swallow(event)
    }
    const isByHand = (isWriting(event) && this.typed.since(event) > GUN) || (window.isPC && isOfKeyboard(event))
    if (this.decodes && isByHand) return this.typed.begin()
    if (isEnter(event)) {
      if (isOfWord(event) && event.isComposing && this.scanned(event)) {
        event.stopImmediatePropagation()
        return pressAfterWord(event)
      }
      if (this.decodes) this.endCode(event)
      else this.endBurst(event)
      return this.typed.begin()
    }
    const { gap, field } = this.typed.add(event)
    // The rest of a code presses no button.
    if (event.key === ' ' && gap <= GUN && !field) event.preventDefault()
  }

  /** Some scanners end with Enter and a line feed, which is another. */
  private endsTwice({ keyCode, timeStamp }: KeyboardEvent) {
    if (keyCode !== 13 || !this.swallowed || this.typed.run().length) return false
    // Terminals have no keyboard.
    const soon = this.decodes && !window.isPC ? IN_ONE_GO : TRIGGER
    return timeStamp - this.swallowed.timeStamp <= soon
  }

  /** Whoever gets keys is about to go: those that may still be a gun's were for them. */
  tellTyped() {
    this.typed.tell()
  }

  /** The code that this Enter ends, unless it stays as typed. */
  private scanned(event: KeyboardEvent) {
    const code = scannedKeys(this.typed.run(), this.typed.since(event))
    const fate = areCodesHeld() ? 'leaves' : fateIn(code?.[0]!.field)
    return code && fate !== 'stays' ? { code, fate, field: code[0]!.field } : undefined
  }

  /** It goes where it belongs. */
  private endCode(event: KeyboardEvent) {
    const scanned = this.scanned(event)
    if (!scanned) return
    const { code, fate, field } = scanned
    const keys = code.map(({ event }) => keyOf(event))
    // Its Enter may start the search.
    if (field && (fate === 'fills' || (fate === 'searches' && !areCodesTaken())))
      return void this.typed.takeBack(code, decodeScan(keys))
    const isChanged = this.typed.takeBack(code)
    event.stopImmediatePropagation()
    this.swallow(event)
    // Whoever gets it may put it into the same field: not before that has its old text back.
    if (isChanged) setTimeout(() => this.parseQRCode(keys))
    else this.parseQRCode(keys)
  }

  /** Where others decode, fields keep what is typed. But no bar code is an amount. */
  private endBurst(event: KeyboardEvent) {
    const run = this.typed.run()
    if (run.length < SCAN_MINIMUM) return
    // The last digit of an amount, right before its Enter.
    if (pace(run) > PATIENCE) this.typed.tell()
    this.typed.takeBack(isBarCode(run) ? run.filter(({ field }) => !field) : [])
    this.swallow(event)
  }

  private swallow(event: KeyboardEvent) {
    event.preventDefault()
    this.swallowed = event
  }

  /** What isn't typed into a field is for whoever is in charge of keys. */
  private passOn(event: KeyboardEvent) {
    const isForPage = !this.isFocusInput() || (event.keyCode === 13 && !this.decodes)
    if (!isForPage || event === this.swallowed) return
    if (isOfCode(event)) return this.typed.pressed(event)
    this.typed.tell()
    this.getKeydownEvent(event)
  }

  parseQRCode(keys: string[]) {
    const code = decodeScan(keys)
    // Customers' payment codes are among them: the length is all that may be told.
    console.info(`[扫码] ${keys.length} 个按键，${code.length} 个字符`)
    this.anotherMethod(code)
  }
}

const install = (decodes: boolean) => void (window.scannerListener ??= new KeyboardScanListener(decodes))
/** For PCs, where scanner guns are keyboards. */
export const createScannerListener = () => install(true)
export const createPlainScannerListener = () => install(false)

/** From now on codes and key presses go to whoever is in charge of them. */
export function startScannerListener() {
  const listener = window.scannerListener!
  listener.anotherMethod = deliverCode
  listener.getKeydownEvent = (event) => ServerConfig.getKeydownEventFunction?.(event)
  listener.startListening()
}

/** For terminals whose built-in scanner types like a keyboard. */
export function enableKeyboardScanner() {
  window.scannerListener?.stopListening()
  window.scannerListener = undefined
  createScannerListener()
  startScannerListener()
  appStore.commit('bluetooth/UPDATE_SCANNER_CONNECTION', true)
}
