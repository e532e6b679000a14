import { setErrorAliLog } from '@/core/base/log'
import type { DeviceKind } from '../native'

export interface BluetoothFailure {
  /** The step that failed. */
  method: string
  message: unknown
  timestamp: string
  deviceType: DeviceKind | ''
}
/** Takes note of a failure that the user isn't bothered with. */
export type HandleError = (error: unknown, method: string, kind?: DeviceKind) => void

export const whatFailed = (error: unknown) => (error as Partial<Error> | null)?.message || error

/** Steps of scan guns and printers go to the remote log under one type. */
export const logStep = (step: object | string) => setErrorAliLog('blue-service', step)
