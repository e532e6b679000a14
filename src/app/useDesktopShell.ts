import { reactive } from 'vue'
import { confirmed, showText } from '@/core/base/messages'
import { isDesktopShell } from '@/core/base/platform'

/** How the page and the desktop shell that holds it talk to each other. Absent everywhere else. */
interface ShellChannel {
  send(message: string): void
  invoke<T>(message: string): Promise<T>
  on<T>(message: string, listener: (detail: T) => void): void
}
const channel = () => window.desktopShell as ShellChannel | undefined

const state = reactive({
  isFullScreen: false,
  isMaximized: true,
  version: 'N/A',
  /** Download of an update. */
  percentage: 0,
  progressStatus: '' as '' | 'success',
  updateDialogVisible: false
})

async function addScreenListener() {
  document.addEventListener('dragstart', (event) => {
    if (event.target instanceof HTMLImageElement) event.preventDefault()
  })
  channel()?.on<boolean>('window-maximized', (maximized) => void (state.isMaximized = maximized))
  channel()?.on<boolean>('window-full-screen-changed', (fullScreen) => {
    state.isFullScreen = fullScreen
    if (fullScreen) showText('按F11即可退出全屏模式')
  })
  state.isFullScreen = (await channel()?.invoke<boolean>('get-window-full-screen')) ?? false
}

async function getShellVersion() {
  try {
    state.version = (await channel()?.invoke<{ appVersion?: string }>('get-version-info'))?.appVersion || 'N/A'
  } catch (error) {
    console.error(error)
  }
}

async function closeWindow() {
  const leaves = await confirmed({
    title: '温馨提示',
    message: '是否退出软件？',
    confirmButtonText: '确定退出',
    cancelButtonText: '继续使用'
  })
  if (leaves) channel()?.send('window-close')
}

export const useDesktopShell = () => ({
  isDesktopShell: isDesktopShell(),
  state,
  addScreenListener,
  getShellVersion,
  minimize: () => channel()?.send('window-min'),
  maximize: () => channel()?.send('window-max'),
  closeWindow
})
