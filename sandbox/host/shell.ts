/*
 * Puts a simulated desktop shell on the window, with its window states, updates and file
 * downloads. What the shell has to say goes through `tell` to the listener that `on` has filed
 * under the message's name. The `update` parameter of the address steers the path from check to
 * download, while the progress of file downloads is worked out from the clock whenever it is asked
 * for.
 */
import type { DesktopShell, ShellDownload } from '../../src/devices/desktopShell.ts'
import { showDialog } from './dialogs.ts'

/*
 * The desktop shell around the PC's page. With &update=1 in the address it finds a newer version, with &update=fails
 * the first download of that one breaks off, with update=silent none begins.
 */

const update = new URLSearchParams(location.search).get('update')
let breaksOff = update === 'fails'

/**
 * Holds one listener for a message: a later `on` replaces the earlier one, and a message without a
 * listener is dropped.
 */
const listeners = new Map<string, (detail: never) => void>()
const tell = (message: string, detail: unknown) => listeners.get(message)?.(detail as never)

let maximized = true
let fullScreen = false
addEventListener('keydown', (event) => {
  if (event.key !== 'F11') return
  event.preventDefault()
  tell('window-full-screen-changed', (fullScreen = !fullScreen))
})

function downloadUpdate() {
  if (update === 'silent') return
  let percent = 0
  const timer = setInterval(() => {
    percent += 7.3
    // The percentage grows by 7.3 every 200 ms. A download that breaks off ends at the sixth step,
    // 43.8, with -1; a good one reports 3 until the fourteenth step, 102.2, gives 4.
    const state = breaksOff && percent > 40 ? -1 : percent < 100 ? 3 : 4
    tell('elecUpdate', { state, msg: { percent } })
    if (state === 3) return
    // Cleared at the first end, so the next attempt goes through.
    breaksOff = false
    clearInterval(timer)
  }, 200)
}

/** Every file takes two seconds. */
const DOWNLOAD_TIME = 2000
const downloads = new Map<string, ShellDownload & { begun: number }>()
function progressOf(id: string) {
  const { begun, ...task } = downloads.get(id)!
  // Half a second after the start this is 0.25, so the task is 'running' at 25 percent. A status
  // that has been set, such as 'canceled', goes before the one from the clock.
  const part = Math.min(1, (Date.now() - begun) / DOWNLOAD_TIME)
  return {
    ...task,
    status: task.status || (part < 1 ? 'running' : 'completed'),
    percent: Math.floor(part * 100),
    receivedBytes: Math.floor(part * task.totalBytes!)
  }
}

const shell: DesktopShell = {
  send(message) {
    if (message === 'window-max') tell('window-maximized', (maximized = !maximized))
    if (message === 'window-close') location.replace('about:blank')
  },
  invoke: async <T>(message: string) => (message === 'get-version-info' ? { appVersion: '3.2.0' } : fullScreen) as T,
  on: (message, listener) => void listeners.set(message, listener),

  toCheckUpdate: () => void (update && setTimeout(tell, 500, 'elecUpdate', { state: 1 })),
  toDownloadUpdate: downloadUpdate,
  confirmUpdate: () =>
    void showDialog('桌面端', '演示环境不会更新。', '知道了', () => location.assign('/?device=shell')),

  async startDownload({ url, fileName = 'download' }) {
    // Fetches the whole file just to learn its size; the content isn't kept.
    const { size } = await (await fetch(url)).blob()
    // Entries are never removed from the map, so its size gives a fresh id.
    const id = String(downloads.size + 1)
    const savePath = `C:\\Users\\till\\Downloads\\${fileName}`
    downloads.set(id, { id, url, fileName, savePath, status: '', totalBytes: size, begun: Date.now() })
    return { ok: true, id }
  },
  getDownloadStatus: async (id) => ({ ok: true, task: progressOf(id) }),
  async cancelDownload(id) {
    downloads.get(id)!.status = 'canceled'
    return { ok: true }
  }
}
Object.assign(window, { desktopShell: shell })
