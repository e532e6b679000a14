import { remoteJsonConfig } from '@/core/base/backend/remoteConfig'
import { appStore } from '@/core/store'
import type { BleDeviceRecord } from '../native'
import type { HandleError } from './failures'

/** A model of scan gun that the till works with. */
export interface CompatibleScannerRule {
  /** Occurs in the name of every device of this model. */
  name: string
  /** The picker wants the name to be exactly this. */
  isNameEqual?: boolean
  /** The picker offers this model. */
  isUseForRetailApp?: boolean
  showName?: string
  /** People know the device by a piece of its name, not by the end of its address. */
  isSubstrName?: boolean
  substrStartIndex?: number
  /** How many characters, in spite of its name. */
  substrEndIndex?: number
  /** Where its codes come from. */
  serviceUuidForIOS: string
  characteristicsUuidForIOS: string
  serviceUuidForAndroid: string
  characteristicsUuidForAndroid: string
}

const LISTS = {
  scanner: {
    file: 'BLEDEVICESJSON',
    held: 'bluetooth/compatibleScanner',
    keep: 'bluetooth/SET_COMPATIBLE_DEVICES',
    method: 'getCompatibleScanner'
  },
  printer: {
    file: 'BLEPRINTERJSON',
    held: 'bluetooth/compatiblePrinter',
    keep: 'bluetooth/SET_COMPATIBLE_PRINTER',
    method: 'getCompatiblePrinter'
  }
} as const

/** The known models, fetched once a run. An empty list counts as not loaded. */
export async function loadCompatibleRules(kind: keyof typeof LISTS, handleError: HandleError) {
  const { file, held, keep, method } = LISTS[kind]
  if (!appStore.getters[held].length)
    try {
      const rules = await remoteJsonConfig(file)
      appStore.commit(keep, Array.isArray(rules) ? rules : [])
    } catch (error) {
      handleError(error, method, kind)
    }
  return appStore.getters[held]
}

export const scannerRules = () => appStore.getters['bluetooth/compatibleScanner'] as CompatibleScannerRule[]

export const getScannerDeviceInfo = (deviceName: string) =>
  scannerRules().find(({ name }) => deviceName.includes(name)) ?? null

/** The name that people read on a scan gun; of the connected one when none is given. */
export function getY6Name(device: BleDeviceRecord | null = appStore.getters['bluetooth/connectedScannerDevice']) {
  if (window.isPC) return '该设备已支持扫码枪'
  if (!device?.name) return ''
  const rule = getScannerDeviceInfo(device.name)
  const model = rule?.showName ?? ''
  if (rule?.isSubstrName) return model + device.name.slice(rule.substrStartIndex).slice(0, rule.substrEndIndex)
  return device.address ? `${model}_${device.address.replaceAll(':', '').toUpperCase().slice(-4)}` : model
}
