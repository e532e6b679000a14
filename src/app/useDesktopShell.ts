import axios from 'axios'
import { reactive } from 'vue'
import { inTime, LIMITS } from '@/core/base/limits'
import { deployment } from '@/core/base/deployment'
import { confirmed, showAlert, showText } from '@/core/base/messages'
import { isDesktopShell } from '@/core/base/platform'
import { desktopShell } from '@/devices/desktopShell'
import { nativePlugins } from '@/devices/native'
import { isDevelopmentBuild, versionFile, type VersionInfo } from './updates/appUpdate'

const state = reactive({
  isFullScreen: false,
  isMaximized: true,
  version: 'N/A',
  /** An update has been started, and hasn't failed. */
  updating: false,
  percentage: '0',
  progressStatus: '' as '' | 'success',
  updateDialogVisible: false
})

function addScreenListener() {
  desktopShell()?.on<boolean>('window-maximized', (maximized) => void (state.isMaximized = maximized))
  desktopShell()?.on<boolean>('window-full-screen-changed', (fullScreen) => {
    state.isFullScreen = fullScreen
    if (fullScreen) showText('按F11即可退出全屏模式')
  })
  desktopShell()
    ?.invoke<boolean>('get-window-full-screen')
    .then((fullScreen) => (state.isFullScreen = fullScreen), console.error)
}

async function getShellVersion() {
  try {
    const asked = desktopShell()?.invoke<{ appVersion?: string }>('get-version-info')
    state.version = (await inTime(Promise.resolve(asked)))?.appVersion || 'N/A'
  } catch (error) {
    console.error(error)
  }
}

const UPDATE_DEFAULT_LINES = ['检测到新版本可用', '点击立即更新开始下载新版本', '更新完成后将自动重启应用']

async function offerUpdate() {
  try {
    const file = isDevelopmentBuild() ? deployment.desktopUpdateFileDev : deployment.desktopUpdateFile
    const strict = { responseType: 'json', transitional: { silentJSONParsing: false } } as const
    const { data } = await axios.get<VersionInfo>(versionFile(file), strict)
    const updateContent = data.updateContent ?? UPDATE_DEFAULT_LINES
    const compulsoryUpadteContent = data.compulsoryUpadteContent ?? updateContent
    const needCompulsoryUpadte = data.needCompulsoryUpadte ?? false
    window.changeCheckVersionVisible?.({ needCompulsoryUpadte, updateContent, compulsoryUpadteContent }, true)
  } catch (error) {
    console.warn(error)
  }
}

let silence: ReturnType<typeof setTimeout>
/** The till is covered as long as there is news of the update: one that never begins, or stands still, has failed. */
function awaitNews() {
  isFailureTold = false
  clearTimeout(silence)
  silence = setTimeout(updateFailed, LIMITS.update)
}

/** The shell tells how far it is; a tablet's host covers the till itself once it begins. */
function startUpdate() {
  state.updating = true
  awaitNews()
  if (!isDesktopShell()) return nativePlugins().AppUpdate?.startUpdate()
  Object.assign(state, { percentage: '0', progressStatus: '', updateDialogVisible: true })
  desktopShell()?.toDownloadUpdate()
}

let isFailureTold = false
/** The update can be started again. Checks may fail all day, every two minutes: one notice says it all. */
function updateFailed() {
  clearTimeout(silence)
  Object.assign(state, { updating: false, updateDialogVisible: false })
  if (!isFailureTold) void confirmed({ title: '提示', message: '更新失败' })
  isFailureTold = true
}

function updateDownloaded() {
  clearTimeout(silence)
  Object.assign(state, { progressStatus: 'success', updateDialogVisible: false })
  const install = () => {
    awaitNews()
    desktopShell()?.confirmUpdate()
  }
  showAlert('下载完成，点击确定前往安装', install, '提示')
}

/** Steps of an update, as the shell numbers them. */
const STEP = { failed: -1, available: 1, downloading: 3, downloaded: 4 }

/** Looks for an update every two minutes, until there is one. */
function addUpdateListener() {
  const check = () => desktopShell()?.toCheckUpdate()
  const timer = setInterval(check, 120_000)
  desktopShell()?.on<{ state: number; msg?: { percent?: number } }>('elecUpdate', ({ state: step, msg }) => {
    if (step === STEP.failed) updateFailed()
    if (step === STEP.available) {
      clearInterval(timer)
      void offerUpdate()
    }
    if (step === STEP.downloading) {
      if (state.updating) awaitNews()
      state.percentage = Number(msg?.percent ?? 0).toFixed(1)
    }
    if (step === STEP.downloaded) updateDownloaded()
  })
  check()
}

export const useDesktopShell = () => ({
  isDesktopShell: isDesktopShell(),
  state,
  addScreenListener,
  addUpdateListener,
  getShellVersion,
  startUpdate,
  minimize: () => desktopShell()?.send('window-min'),
  maximize: () => desktopShell()?.send('window-max'),
  closeWindow: () => desktopShell()?.send('window-close')
})
