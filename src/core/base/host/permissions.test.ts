import { showDialog } from 'vant'
import { beforeEach, expect, test, vi } from 'vitest'
import { remoteJsonConfig } from '../backend/remoteConfig'
import { ServerConfig } from '../serverConfig'
import { PermissionService } from './permissions'

vi.mock('vant', async (original) => ({ ...(await original<object>()), showDialog: vi.fn() }))
vi.mock('../backend/remoteConfig', () => ({ remoteJsonConfig: vi.fn() }))

const tablet = (granted: string[]) =>
  vi.stubGlobal('cordova', {
    platformId: 'android',
    plugins: {
      permissions: {
        checkPermission: (key: string, done: (status: object) => void) => done({ hasPermission: granted.includes(key) })
      }
    }
  })

beforeEach(() => {
  ServerConfig.androidChannel = 'shop'
  vi.mocked(remoteJsonConfig).mockResolvedValue(['shop'])
  vi.mocked(showDialog).mockReset().mockRejectedValue('cancel')
})

test.each<[string, () => void]>([
  ['in a browser', () => {}],
  ['with everything granted', () => tablet(['CAMERA', 'WRITE_EXTERNAL_STORAGE'])],
  [
    'on a channel that is not listed',
    () => {
      tablet([])
      ServerConfig.androidChannel = 'other'
    }
  ],
  [
    'when the list of channels is out of reach',
    () => {
      tablet([])
      vi.mocked(remoteJsonConfig).mockRejectedValue(new Error())
    }
  ]
])('%s nothing is asked', async (_, arrange) => {
  arrange()
  await PermissionService.checkFeaturePermission('scan')
  expect(showDialog).not.toHaveBeenCalled()
})

test('missing permissions are asked for; who declines goes no further', async () => {
  tablet([])
  await expect(PermissionService.checkFeaturePermission('scan')).rejects.toThrow(
    '未授权相机、存储权限，请在设置中打开相机、存储权限'
  )
  expect(localStorage.notGrantedLocationPermission).toBeUndefined()
  await expect(PermissionService.checkFeaturePermission('bleScan')).rejects.toThrow('未授权粗略定位权限')
  expect(localStorage.notGrantedLocationPermission).toBe('true')

  vi.mocked(showDialog).mockResolvedValue('confirm')
  await PermissionService.checkFeaturePermission('scan')
})
