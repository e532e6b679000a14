import { clearMemory, deleteAllCookies } from '@/core/base/host/clearing'
import { openLink } from '@/core/base/host/links'
import { deleteAllRequestCache } from '@/core/base/kept/storage'
import { setAliLog, setErrorAliLog, setLog, umengOnEventWithLabel } from '@/core/base/log'
import { hideLoading, showAlert, toastShow } from '@/core/base/messages'
import { getDeviceInfo } from '@/core/base/platform'
import { initSysConfig } from '@/core/session/industryDefaults'
import { includeAuthority, toAuthorityRouter } from '@/core/store/rights'
import { playSound } from '@/devices/sound'

/** The small functions of the app as one record. New code imports them from where they stand. */
const Tools = {
  getObject: <T>(list: T[], member: keyof T, value: unknown) =>
    Array.isArray(list) ? list.find((element) => element[member] === value) : undefined,
  toastShow,
  showAlert,
  hideLoading,
  openLink,
  isDev: () => false,
  isProd: () => true,
  getDeviceInfo,
  umengOnEventWithLabel,
  deleteAllCookies,
  deleteAllRequestCache,
  clearMemory,
  includeAuthority,
  toAuthorityRouter,
  playSound,
  initSysConfig,
  setErrorAliLog,
  setAliLog,
  setLog
}
export default Tools
