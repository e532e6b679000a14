import { h, ref } from 'vue'
import { confirmed, showFail, showText } from '../messages'
import { inContainer } from '../platform'
import { dayjs } from '../time'

/** Native plugins by the name the app calls them, and where the container puts them on the window. */
const NATIVE_PATHS: Record<string, string> = {
  toast: 'plugins.toast',
  datePicker: 'datePicker',
  barcodeScanner: 'cordova.plugins.barcodeScanner',
  ImagePicker: 'ImagePicker',
  cameraService: 'navigator.camera',
  clipboard: 'cordova.plugins.clipboard',
  contacts: 'navigator.contacts',
  socialsharing: 'plugins.socialsharing',
  wechat: 'Wechat',
  qqShare: 'YCQQ',
  scanner: 'plugins.scanner'
}

async function pickDate({ date = new Date() }: { date?: Date } = {}, picked?: (date: Date) => void) {
  const [{ DatePicker }] = await Promise.all([import('vant/es/date-picker'), import('vant/es/date-picker/style')])
  const day = ref(dayjs(date).format('YYYY-MM-DD').split('-'))
  const message = () =>
    h(DatePicker, { modelValue: day.value, showToolbar: false, 'onUpdate:modelValue': (to) => void (day.value = to) })
  if (await confirmed({ title: '选择日期', message })) picked?.(dayjs(day.value.join('-')).toDate())
}

/** What a plain browser does instead. */
const BROWSER: Record<string, (...args: never[]) => void> = {
  'toast.show': (message: string) => showText(message),
  'toast.hide': () => {},
  'datePicker.show': pickDate,
  'clipboard.copy': (text: string) => void navigator.clipboard?.writeText(text)
}

type NativeFunction = (...args: unknown[]) => unknown

/** Finds a native function by its path on the window, bound to the object that holds it. */
export function nativeFunction(path: string): NativeFunction | undefined {
  const steps = path.split('.')
  const name = steps.pop()!
  // eslint-disable-next-line typescript/no-explicit-any
  const holder = steps.reduce<any>((at, step) => at?.[step], window)
  return typeof holder?.[name] === 'function' ? holder[name].bind(holder) : undefined
}

interface PluginCall {
  /** Runs the callback if the call couldn't be made; suppress keeps the notice about it off the screen. */
  error(callback?: (() => void) | null, suppress?: boolean): void
}
type PluginEntry = (method?: string, ...args: unknown[]) => PluginCall

const callPlugin =
  (entry: string): PluginEntry =>
  (method, ...args) => {
    const call = inContainer()
      ? nativeFunction(method ? `${NATIVE_PATHS[entry]}.${method}` : NATIVE_PATHS[entry]!)
      : (BROWSER[`${entry}.${method}`] as NativeFunction | undefined)
    call?.(...args)
    const notice = call ? undefined : setTimeout(() => showFail('此功能需要下载岚禾进销存App才能使用'))
    return {
      error(callback, suppress) {
        if (suppress) clearTimeout(notice)
        if (!call) callback?.()
      }
    }
  }

/** The one way to the container's plugins that have a plain call: pluginProxy.scanner('singleShoot', …). */
export const pluginProxy: Partial<Record<string, PluginEntry>> = Object.fromEntries(
  Object.keys(NATIVE_PATHS).map((entry) => [entry, callPlugin(entry)])
)
window.pluginProxy = pluginProxy
