/*
 * Gives a browser page the Cordova container that the till calls, as an iPad or an Android tablet
 * according to the user agent. Device calls ask moodOf or answerFor, so the desk decides how they
 * end, and prints and stored values go to the desk as well. Listeners for "deviceready" wait until
 * the desk's first state and the page's load have both come, because no mood can be read earlier.
 * Codes and the back key from the desk go first to an open camera view, and otherwise on to the
 * scanners or the page.
 */
import type { nativePlugins } from '../../src/devices/native.ts'
import { DEVICES } from '../desk/devices.ts'
import { FileTransfer, ImagePicker, imageTools, resolveLocalFileSystemURL } from './album.ts'
import { BluetoothDevice, scanByGun } from './bluetooth.ts'
import { answerFor, deskKnown, moodOf } from './conduct.ts'
import { nativeToast, showDialog } from './dialogs.ts'
import { onDesk, tellDesk } from './line.ts'

/* The container of the tablet and the iPad, as far as the till calls it. Its devices stand on the desk. */

type Done<T = void> = (result: T) => void
type Failed = (error?: unknown) => void

const isIpad = /iPad/.test(navigator.userAgent)
/**
 * The 'load' event doesn't come again for a page that is already complete, hence the look at
 * readyState.
 */
const ready = Promise.all([
  deskKnown,
  new Promise((resolve) => (document.readyState === 'complete' ? resolve(null) : addEventListener('load', resolve)))
])

/** Who listens late for "deviceready" hears of it all the same. */
const listen = document.addEventListener.bind(document) as typeof document.addEventListener
document.addEventListener = ((type: string, listener: EventListener, options?: object) => {
  // The event is never dispatched: each listener hangs on the promise and runs once, however late
  // it is added. Other types go to `listen`, which was bound before this replacement and so
  // doesn't call itself.
  if (type === 'deviceready') void ready.then(() => listener(new Event(type)))
  else listen(type, listener, options)
}) as typeof document.addEventListener

const usbPlugin = {
  // A printer that is off is missing from the list; that is no failure.
  usbDeviceList: (done: Done<object[]>) => done(moodOf('usbPrinter') === 'off' ? [] : [DEVICES.usbPrinter]),
  openUsbDevice: (done: Done, failed: Failed) => answerFor('usbPrinter', done, failed),
  sendData(done: Done, failed: Failed, content: string) {
    // The till hears neither `done` nor `failed`, as with a printer that loses its power in the
    // middle of a job.
    if (moodOf('usbPrinter') === 'vanishes') return void tellDesk('switch', { usbPrinter: 'off' })
    answerFor(
      'usbPrinter',
      () => {
        void tellDesk('print', { printer: DEVICES.usbPrinter.productName, content })
        done()
      },
      failed
    )
  }
}

/** What ends the camera's view: the code that it waits for, or nothing when it is left. */
let seen: ((code?: string) => void) | undefined
const LanheQrcodeScan = {
  dialogScan(done: Done<{ cancelled?: boolean; text?: string }>, failed: Failed) {
    if (moodOf('camera') === 'off') return failed(20)
    const close = showDialog('相机', '在演示台（/sandbox/）点一个条码，就像把它放到镜头前。', '取消', () => seen?.())
    // Clears itself before `done`, which may start the next scan at once; clearing afterwards
    // would wipe out that scan's own function. Without a text, as from the cancel button or the
    // back key, the result is `cancelled`.
    seen = (text) => {
      seen = undefined
      close()
      done(text ? { text } : { cancelled: true })
    }
  }
}

/** Rights of the device that can be refused at the desk; others are granted. */
const RIGHTS: Record<string, 'location' | 'camera'> = { ACCESS_COARSE_LOCATION: 'location', CAMERA: 'camera' }
/**
 * Serves both checking and requesting: no prompt appears, so a right that is off stays refused
 * until the desk changes it.
 */
const askPermission = (key: string, done: Done<{ hasPermission: boolean }>) =>
  done({ hasPermission: !RIGHTS[key] || moodOf(RIGHTS[key]) !== 'off' })

/**
 * `Required` makes it a type error to lack a plugin that nativePlugins names, except for the two
 * left out; the Record part lets further ones in.
 */
const plugins: Required<Omit<ReturnType<typeof nativePlugins>, 'bluetoothPrinter' | 'Analytics'>> &
  Record<string, unknown> = {
  BluetoothDevice,
  usbPlugin,
  LanheQrcodeScan,
  CashDrawer: { open: () => void tellDesk('openDrawer') },
  imageTools,
  permissions: { checkPermission: askPermission, requestPermission: askPermission },
  DeviceInformation: { start: (told: Done<object>) => told({ serialNumber: 'SANDBOX0001', model: 'Till-10' }) },
  AppUpdate: {
    getMetaData: (done: Done<string>) => done('Umeng-Channel'),
    getAppVersion: (done: Done<string>) => done('1.70.2'),
    getServerVerInfo: (done: Done<object>, failed: Failed, address: string) =>
      answerFor(
        'updates',
        () =>
          fetch(address)
            .then((reply) => reply.json())
            .then(done, failed),
        failed
      ),
    startUpdate: () => nativeToast.show('演示环境不会更新', 'long')
  }
}

const recall = (key: string) => tellDesk('recall', { key }) as Promise<string>
/**
 * Without a value JSON.stringify leaves the field out, so the desk gets the key alone. Removing is
 * done this way.
 */
const remember = (key: string, value?: string) => tellDesk('remember', { key, value })

Object.assign(window, {
  cordova: {
    platformId: isIpad ? 'ios' : 'android',
    plugins,
    file: { applicationDirectory: '', externalRootDirectory: 'file:///storage/emulated/0/' }
  },
  device: { model: isIpad ? 'iPad' : 'Till-10', platform: isIpad ? 'iOS' : 'Android', version: isIpad ? '15.6' : '11' },
  ImagePicker,
  FileTransfer,
  resolveLocalFileSystemURL,
  plugins: {
    toast: nativeToast,
    scanner: { singleShoot: (done: Done) => done() }
  },
  ...(isIpad
    ? {
        Keychain: {
          // Keychain takes callbacks where secureStore returns promises; both keep their values at
          // the desk.
          get: (done: Done<string>, failed: Failed, key: string) => void recall(key).then(done, failed),
          set: (done: Done, failed: Failed, key: string, value: string) =>
            void remember(key, value).then(() => done(), failed),
          remove: (done: Done, failed: Failed, key: string) => void remember(key).then(() => done(), failed)
        }
      }
    : { secureStore: { get: recall, set: remember, remove: remember } }),
  Media: class extends Audio {
    constructor(file: string) {
      // Turns 'www/beep.mp3' into './beep.mp3', a path relative to the page.
      super(file.replace('www/', './'))
    }
    /**
     * Audio elements have pause but no stop, so the inherited method gets a second name. It leaves
     * the position where it is.
     */
    stop = this.pause
    release() {}
  }
})
Object.assign(navigator, {
  notification: {
    alert: (message: string, closed: Done | undefined, title: string, label: string) =>
      void showDialog(title, message, label, closed)
  },
  app: { exitApp: () => nativeToast.show('应用已退出', 'long') }
})

// The camera's view takes the key for itself.
onDesk('back', () => (seen ? seen() : document.dispatchEvent(new Event('backbutton'))))
onDesk('scan', (code) => {
  // An open camera view takes the code alone; neither the gun nor the USB scanner's event sees it.
  if (seen) return seen(code)
  // Without a scan gun the code comes from the scanner at the USB port.
  if (!scanByGun(code)) document.dispatchEvent(Object.assign(new Event('scanner.scanCode'), { value: code }))
})
