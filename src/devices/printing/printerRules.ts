import { LIMITS } from '@/core/base/limits'
import { setErrorAliLog } from '@/core/base/log'
import { ServerConfig } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import { nativePlugins, type BleDeviceRecord } from '../native'

/** What may be done with a printer of this name; the first rule that matches decides. */
export interface CompatiblePrinterRule {
  name: string
  /** The printer's name equals the rule's; otherwise it contains it. */
  isNameEqual?: boolean
  isShow?: boolean
  isUseBle?: boolean
  isReadDeviceSn?: boolean
  isGetPrintCommandType?: boolean
}
type PrinterFlag = 'isReadDeviceSn' | 'isShow' | 'isUseBle' | 'isGetPrintCommandType'

export function checkBlePrinter(printerName: string | undefined, flag: PrinterFlag): boolean {
  if (!printerName) return false
  const rules = appStore.getters['bluetooth/compatiblePrinter'] as CompatiblePrinterRule[]
  const rule = rules.find(({ name, isNameEqual }) => (isNameEqual ? printerName === name : printerName.includes(name)))
  return Boolean(rule?.[flag])
}

/** The model text by which the label renderer knows the printer. */
export function getLabelPrinterModel({ modelNumber, deviceNumber, name }: BleDeviceRecord): string {
  const key = modelNumber || deviceNumber || name
  const platform = window.isIpad ? 'IOS' : 'Android'
  const rows = ServerConfig.labelPrinterTypeList as Record<string, string | boolean>[]
  const row = rows.find((candidate) => {
    const wanted = String(candidate[`nameFor${platform}`])
    return key && (candidate[`isNameEqualFor${platform}`] ? key === wanted : key.includes(wanted))
  })
  return String(row?.[`modelStrFor${platform}`] ?? '')
}

const ASK_VERSION = '1F 1A 1B 1D 03'
const ASK_LANGUAGE = '1F 1B 1A 1D 51'
const FIRST_VERSION_THAT_TELLS = '1.1.6.20240122_RC'
const LANGUAGES: Record<string, string> = { '00': 'tsc', '01': 'esc/pos', '02': 'cpcl' }

/** Whether the printer's answer (hexadecimal; byte 5 is the length of the version text after it) names this version or a later one. */
export function isFirmwareAtLeast(answer: string, minimum: string): boolean {
  const byte = (index: number) => parseInt(answer.slice(index * 2, index * 2 + 2), 16)
  const length = byte(5)
  if (!length) return false
  const version = Array.from({ length }, (_, index) => String.fromCharCode(byte(6 + index))).join('')
  const wanted = minimum.split('.').map(Number)
  for (const [index, part] of version.split('.').map(Number).entries()) {
    if (part < wanted[index]!) return false
    if (part > wanted[index]!) return true
  }
  return true
}

/** Asks the connected printer for its command language and keeps it for the render requests. Always resolves, within 3 s. */
export function getPrintCommandType(printerName?: string): Promise<void> {
  ServerConfig.printCommandType = ''
  return new Promise((resolve) => {
    const plugin = nativePlugins().BluetoothDevice
    if (!plugin?.sendCmd || !checkBlePrinter(printerName, 'isGetPrintCommandType')) return resolve()
    setErrorAliLog('blue-service', `getPrintCommandType-${printerName}`)
    const limit = setTimeout(resolve, LIMITS.printerLanguage)
    const end = () => {
      clearTimeout(limit)
      resolve()
    }
    const keepLanguage = (answer: string) => {
      if (answer) ServerConfig.printCommandType = LANGUAGES[answer.slice(-2)] ?? ''
      end()
    }
    const ask = (command: string, answered: (answer: string) => void) => {
      try {
        plugin.sendCmd!(answered, end, command)
      } catch {
        end()
      }
    }
    ask(ASK_VERSION, (answer) =>
      isFirmwareAtLeast(answer, FIRST_VERSION_THAT_TELLS) ? ask(ASK_LANGUAGE, keepLanguage) : end()
    )
  })
}
