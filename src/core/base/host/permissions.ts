import { remoteJsonConfig } from '../backend/remoteConfig'
import { callInTime, LIMITS } from '../limits'
import { confirmed, showFail } from '../messages'
import { Platform } from '../platform'
import { ServerConfig } from '../serverConfig'

export const PERMISSION_TYPE = {
  CAMERA: { name: '相机', errorMsg: '请在设置中打开相机权限', key: 'CAMERA' },
  WRITE_EXTERNAL_STORAGE: { name: '存储', errorMsg: '请在设置中打开存储权限', key: 'WRITE_EXTERNAL_STORAGE' },
  ACCESS_COARSE_LOCATION: { name: '粗略定位', errorMsg: '请在设置中打开定位权限', key: 'ACCESS_COARSE_LOCATION' }
}
type Permission = (typeof PERMISSION_TYPE)[keyof typeof PERMISSION_TYPE]

const NEEDS_LOCATION = '为了获取附近蓝牙设备并使用蓝牙打印机或蓝牙扫码枪，请同意我们获取定位权限'
const { CAMERA, WRITE_EXTERNAL_STORAGE, ACCESS_COARSE_LOCATION } = PERMISSION_TYPE

const FEATURE_PERMISSIONS = {
  scan: {
    name: '扫码',
    permissions: [CAMERA, WRITE_EXTERNAL_STORAGE],
    askMsg: '为了能使用摄像头拍照或选择图片上传，请同意我们获取拍照和存储权限'
  },
  imagePicker: {
    name: '选择图片',
    permissions: [WRITE_EXTERNAL_STORAGE],
    askMsg: '为了能选择图片上传，请同意我们获取存储权限'
  },
  bleScan: { name: '蓝牙扫码', permissions: [ACCESS_COARSE_LOCATION], askMsg: NEEDS_LOCATION },
  bluetoothPrinter: { name: '蓝牙打印机', permissions: [ACCESS_COARSE_LOCATION], askMsg: NEEDS_LOCATION }
}

type Ask = (key: unknown, done: (status: { hasPermission: boolean }) => void, failed: () => void) => void
interface PermissionsPlugin {
  [key: string]: unknown
  checkPermission: Ask
  requestPermission: Ask
}
const permissionsPlugin = () => window.cordova?.plugins?.permissions as PermissionsPlugin | undefined

/** A request is answered by a person, who has all the time in the world. */
const ask = (plugin: PermissionsPlugin, { key }: Permission, question: 'check' | 'request', failure = '') => {
  const call = (done: (isGranted: boolean) => void, failed: () => void) =>
    plugin[`${question}Permission`](plugin[key] ?? key, ({ hasPermission }) => done(hasPermission), failed)
  return callInTime<boolean>(call, question === 'request' ? LIMITS.person : undefined).catch(() => {
    throw new Error(failure)
  })
}
/** A question that fails counts as a no. */
const isGranted = (plugin: PermissionsPlugin, permission: Permission, question: 'check' | 'request' = 'check') =>
  ask(plugin, permission, question).catch(() => false)

const explained = (message: string) =>
  confirmed({ title: '正在请求获取权限', message, confirmButtonText: '同意', cancelButtonText: '不同意' })

/** For files that the user keeps: the system itself asks the user. */
export async function requestStoragePermission() {
  const plugin = permissionsPlugin()
  if (!plugin || (await isGranted(plugin, WRITE_EXTERNAL_STORAGE))) return true
  return isGranted(plugin, WRITE_EXTERNAL_STORAGE, 'request')
}

/** The same with a reason, given before the system asks. Rejects with what stands in the way. */
export async function obtainStoragePermission(reason: string) {
  const plugin = permissionsPlugin()
  if (!plugin?.[WRITE_EXTERNAL_STORAGE.key]) return
  if (await ask(plugin, WRITE_EXTERNAL_STORAGE, 'check', '存储权限检查失败')) return
  if (!(await explained(reason))) throw new Error('用户拒绝存储权限')
  // A container that can't ask the user leaves it to the plugin that saves.
  if (!plugin.requestPermission) return
  if (!(await ask(plugin, WRITE_EXTERNAL_STORAGE, 'request', '存储权限申请失败'))) throw new Error('存储权限未开启')
}

/** Throws when a permission is missing. Tested only on the Android channels that the remote list names. */
async function checkPermissions(permissions: Permission[], isAsked: boolean) {
  const plugin = permissionsPlugin()
  const channel = ServerConfig.androidChannel
  if (!Platform.isAndroid() || !plugin || !permissions.length || !channel) return
  const channels = await remoteJsonConfig<string[]>('CHANNELJSON', isAsked).catch(() => {
    if (isAsked) showFail('获取渠道信息失败')
    return [] as string[]
  })
  if (!channels.includes(channel)) return
  const missing: string[] = []
  for (const permission of permissions) if (!(await isGranted(plugin, permission))) missing.push(permission.name)
  const names = missing.join('、')
  if (names) throw new Error(`未授权${names}权限，请在设置中打开${names}权限`)
}

export const PermissionService = {
  PERMISSION_TYPE,
  /** Resolves when the feature may go on; the native plugin then asks by itself. Rejects when the user declines. */
  async checkFeaturePermission(feature: keyof typeof FEATURE_PERMISSIONS) {
    const { permissions, askMsg } = FEATURE_PERMISSIONS[feature]
    try {
      // The remembered scan gun comes back by itself.
      await checkPermissions(permissions, feature !== 'bleScan')
    } catch (refusal) {
      if (await explained(askMsg)) return
      if (feature === 'bleScan') localStorage.setItem('notGrantedLocationPermission', 'true')
      throw refusal
    }
  }
}
