import { ServerConfig, type KeyHandler, type ScanHandler } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import { decodeScan, filterScanKeys } from './decode'

/** The next key of a scanner gun comes within this time, in ms; guns built into terminals are slow. */
const burstGap = () => (window.isPC ? 30 : 500)
/** Shorter bursts are typed by hand. */
const SCAN_MINIMUM = 3

const noBurst = () => ({
  /** Names of the keys of this burst. */
  instantCode: [] as string[],
  lastTime: 0,
  nextTime: 0,
  lastCode: '',
  nextCode: ''
})

/**
 * Tells a scanner gun, which types fast and ends with Enter, from a person. Where codes arrive by Bluetooth or USB it
 * doesn't decode: it only keeps the Enter of a fast burst away from the page.
 */
export class KeyboardScanListener {
  isListening = false
  state = noBurst()
  /** Outlets for decoded codes and for key presses. */
  anotherMethod: ScanHandler = () => {}
  getKeydownEvent: KeyHandler = () => {}
  _boundKeyDown = (event: KeyboardEvent) => this.handleKeyDown(event)

  constructor(readonly decodes: boolean) {}

  startListening() {
    this.isListening = true
    window.addEventListener('keydown', this._boundKeyDown)
  }

  stopListening() {
    this.isListening = false
    window.removeEventListener('keydown', this._boundKeyDown)
  }

  isFocusInput() {
    return /^(INPUT|TEXTAREA)$/.test(document.activeElement?.tagName ?? '')
  }

  handleKeyDown(event: KeyboardEvent) {
    const { state, decodes } = this
    const isEnter = event.keyCode === 13
    const typing = this.isFocusInput()
    if (isEnter) {
      const keys = decodes ? filterScanKeys(state.instantCode) : state.instantCode
      if (keys.length >= SCAN_MINIMUM && !(decodes && typing)) {
        event.preventDefault()
        this.state = noBurst()
        if (decodes) this.parseQRCode(keys)
        return
      }
    }
    if (!typing || (isEnter && !decodes)) this.getKeydownEvent(event)

    state.nextCode = event.key
    // When it was pressed: a busy page handles keys late, and then many at once.
    state.nextTime = Math.round(event.timeStamp)
    const gap = state.lastTime && state.nextTime - state.lastTime
    if (gap > burstGap()) {
      console.info(`[扫码] 间隔 ${gap} 毫秒，舍弃 ${state.instantCode.length} 个按键`)
      state.instantCode = []
    }
    state.instantCode.push(event.key)
    state.lastCode = state.nextCode
    state.lastTime = state.nextTime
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
  listener.anotherMethod = (code) => ServerConfig.scannerCallbackFunction?.(code)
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
