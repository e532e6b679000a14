import { showFail, showText } from '@/core/base/messages'
import { type AssistantCommand, callAssistant, isScanOpened } from './assistant'
import type { RfidLog } from './rfidLog'

const NOT_INSTALLED = '未检测到石雀扫描助手，请先安装'
const NOT_CONNECTED = '石雀扫描助手未连接，请检查设备连接状态'
const NO_DOOR = '防盗门状态切换失败，仍继续扫描（请检查助手是否已配置防盗门）'

/** An assistant that has just done something needn't be asked whether it can. */
const STILL_READY = 3000
let lastSuccess = -Infinity
export async function tellAssistant(command: AssistantCommand, timeout?: number) {
  const result = await callAssistant(command, undefined, { timeout })
  if (result.ok) lastSuccess = Date.now()
  return result
}

/** What the assistant and its door have to do around a round. The cashier hears what they can't. */
export const assistantSteps = (mode: 'sale' | 'refund', log: RfidLog) => ({
  async isReady() {
    if (Date.now() - lastSuccess < STILL_READY) return true
    const { ok, raw, errKind = 'disconnected', errMsg } = await tellAssistant('status')
    if (ok && isScanOpened(raw)) return true
    log('check-fail', { ok: false, errKind, errMsg })
    showFail(errKind === 'not_reachable' ? NOT_INSTALLED : NOT_CONNECTED, 3000)
    return false
  },

  async prepareDoor() {
    const pathKey = mode === 'refund' ? 'doorunreg' : 'doorreg'
    const { ok, errKind = '', errMsg: msg = '' } = await tellAssistant(pathKey)
    log('door-prepare', { ok, pathKey, mode, errKind, msg })
    if (!ok) showText(NO_DOOR, 2500)
  },

  /** The goods may pass. False when the door hasn't been told. */
  async openDoor({ afterStop, notifyFail }: { afterStop: boolean; notifyFail: boolean }) {
    const finished = await tellAssistant('scanfinish', 6000)
    log('scanfinish', { ok: finished.ok, errKind: finished.errKind, afterStop, msg: finished.errMsg })
    if (finished.ok) return true
    const { ok, errKind, errMsg: msg } = await tellAssistant('senddoor', 6000)
    log('senddoor', { ok, reason: 'finish-fallback', errKind, msg })
    if (!ok && notifyFail) showFail('防盗门同步未完成，请检查扫描助手与防盗门配置', 3000)
    return ok
  }
})
