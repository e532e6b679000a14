import { NUMBER } from '@/core/base/input/selectText'
import { ServerConfig, type KeyHandler, type ScanHandler } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import { decodeScan, filterScanKeys } from './decode'
import { fateIn, focusedField, type TextField } from './fields'
import { justTyped } from './justTyped'
import { areCodesHeld, areCodesTaken, deliverCode } from './receivers'

/** The next key of a scanner gun comes within this time, in ms; guns built into terminals are slow. */
const GUN = 30
const burstGap = () => (window.isPC ? GUN : 500)
/** Shorter bursts are typed by hand. */
const SCAN_MINIMUM = 3
/** Nobody types a letter into a number, or as many digits; an amount in full has a point. */
const NO_NUMBER = /[a-z]|^[^.]{8,}$/i
/** Nor a whole bar code into the register's search, which would keep the piece from the cart. */
const BAR_CODE = /^\d{12,}$/

const noBurst = () => ({
  /** Names of the keys of this burst. */
  instantCode: [] as string[],
  lastTime: 0,
  nextTime: 0,
  lastCode: '',
  nextCode: '',
  /** The field that the burst began in. */
  field: undefined as TextField | undefined,
  /** What that held. */
  text: '',
  /** A keypad has used its keys. */
  isTyped: false
})

const isCharacter = ({ key }: KeyboardEvent) => filterScanKeys([key]).length > 0
/** What a gun presses on the way to Enter. */
const isOfCode = (event: KeyboardEvent) => isCharacter(event) || ['Shift', 'CapsLock'].includes(event.key)
/** Held keys, commands and words that are being put together; and in a field, keys that do something to it. */
const isByHand = (event: KeyboardEvent, field?: TextField) =>
  event.repeat ||
  event.ctrlKey ||
  event.altKey ||
  event.metaKey ||
  event.isComposing ||
  event.keyCode === 229 ||
  (field !== undefined && !isOfCode(event) && event.key !== 'Enter')

/**
 * The one place that tells a scanner gun, which types fast and ends with Enter, from a person: for the whole page,
 * before anybody else sees a key. Where codes arrive by Bluetooth or USB it doesn't decode: it only keeps the Enter of a
 * fast burst away from the page.
 */
export class KeyboardScanListener {
  isListening = false
  state = noBurst()
  /** Outlets for decoded codes and for key presses. */
  anotherMethod: ScanHandler = () => {}
  getKeydownEvent: KeyHandler = () => {}
  _boundKeyDown = (event: KeyboardEvent) => this.handleKeyDown(event)
  private readonly boundPassOn = (event: KeyboardEvent) => this.passOn(event)
  private readonly typed = justTyped((event) => this.press(event), 2 * GUN)
  /** The Enter that is for the focused element at most. */
  private swallowed?: KeyboardEvent

  constructor(readonly decodes: boolean) {}

  startListening() {
    this.isListening = true
    window.addEventListener('keydown', this._boundKeyDown, true)
    window.addEventListener('keydown', this.boundPassOn)
    if (window.isPC) this.typed.listen()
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
    if (window.isPC && isByHand(event, focusedField())) return this.begin()
    // When it was pressed: a busy page handles keys late, and then many at once.
    const time = Math.round(event.timeStamp)
    const gap = this.state.lastTime && time - this.state.lastTime
    const isPrompt = gap <= burstGap()
    if (event.keyCode === 13) {
      if (this.endsCode(event, isPrompt)) return
      // Whoever answers it knows what was typed before.
      this.typed.tell()
    }

    if (!isPrompt) console.info(`[扫码] 间隔 ${gap} 毫秒，舍弃 ${this.state.instantCode.length} 个按键`)
    if (!isPrompt || !this.state.instantCode.length) this.begin()
    const { state } = this
    state.nextCode = state.lastCode = event.key
    state.nextTime = state.lastTime = time
    state.instantCode.push(event.key)
    if (window.isPC && isCharacter(event)) this.expectText(event)
  }

  /** Whoever gets keys is about to go: those that may still be a gun's were for them. */
  tellTyped() {
    this.typed.tell()
  }

  private begin() {
    this.typed.begin()
    this.state = noBurst()
    this.state.field = focusedField()
    this.state.text = this.state.field?.value ?? ''
  }

  /** On terminals a scanner is as slow as a person: what it has typed into a number or a search is told by its look. */
  private isSurelyCode(keys: string[]) {
    const { field, text } = this.state
    if (window.isPC || !field) return false
    const isSearch = field.type === 'search' && areCodesTaken()
    const look = field.matches(NUMBER) ? NO_NUMBER : isSearch && BAR_CODE
    if (!look || !look.test(keys.join(''))) return false
    field.value = text
    field.dispatchEvent(new InputEvent('input', { bubbles: true }))
    return true
  }

  private expectText(event: KeyboardEvent) {
    const field = focusedField()
    if (field && fateIn(this.state.field) !== 'stays') this.typed.into(field)
    // The rest of a code presses no button.
    if (!field && event.key === ' ' && this.state.instantCode.length > 1) event.preventDefault()
  }

  /** Whether this Enter has ended a code; if so, the code is where it belongs. */
  private endsCode(event: KeyboardEvent, isPrompt: boolean) {
    const { state, decodes } = this
    const keys = decodes ? filterScanKeys(state.instantCode) : state.instantCode
    if (keys.length < SCAN_MINIMUM) return false
    if (decodes) {
      // A late Enter ends what was typed into no field. Elsewhere it's a person's, who has typed all of it.
      if (!isPrompt && (state.field || state.isTyped || focusedField())) return false
      const fate = this.isSurelyCode(keys) || areCodesHeld() ? 'leaves' : fateIn(state.field)
      if (fate === 'stays') return false
      if (state.field && (fate === 'fills' || (fate === 'searches' && !areCodesTaken()))) {
        // The code's Enter may start the search.
        this.typed.takeBack()
        this.typed.fill(state.field, decodeScan(keys))
        this.begin()
        return true
      }
      event.stopImmediatePropagation()
    }
    event.preventDefault()
    this.typed.takeBack()
    this.swallowed = event
    this.begin()
    if (decodes) this.parseQRCode(keys)
    return true
  }

  /** What isn't typed into a field is for whoever is in charge of keys. */
  private passOn(event: KeyboardEvent) {
    const isForPage = !this.isFocusInput() || (event.keyCode === 13 && !this.decodes)
    if (!isForPage || event === this.swallowed) return
    if (isOfCode(event)) return this.typed.pressed(event)
    this.typed.tell()
    this.press(event)
  }

  private press(event: KeyboardEvent) {
    this.getKeydownEvent(event)
    if (event.defaultPrevented) this.state.isTyped = true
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
