import { reactive } from 'vue'
import { version } from '../../../package.json'
import { deployment } from './deployment'

export type ScanHandler = (code: string) => void
export type KeyHandler = (event: KeyboardEvent) => void

/** Headers that carry the session: the backend sets them in its replies, and they go back with every request. */
const sessionHeaders = () => ({
  aLogin: null,
  lh_sys: null,
  lh_uid: null,
  lh_cid: null,
  isLoginId: null,
  loginDeviceInfo: null,
  lh_wwx_agentid: null,
  lh_wwx_corpid: null,
  lh_wwx_userid: null,
  LHSessionSID: null,
  JXSessionSID: null,
  TMSSessionSID: null,
  TMSAnonSID: null,
  tmsALogin: null,
  'distribution-mid': null,
  salerId: null,
  _ati: null
})

/**
 * Where the services are, what this device is doing, and who gets its scans. Lives as long as the page.
 * A server line (see the store module serverDomain) can overwrite any field.
 */
export const ServerConfig = reactive({
  webServer: `${deployment.webHost}/is`,
  cloudServer: deployment.cloudHost,
  tmsServer: `${deployment.webHost}/tms`,
  cdnServer: deployment.contentHost,
  imgServer: deployment.pictureHost,
  picServer: deployment.siteHost,
  appVersion: version,
  currencySymbol: '￥',
  httpTimeout: 30000,
  commonConfig: {} as { startAppRule?: StartAppRule[] },
  /** Android distribution channel, lhRetailSn the device's serial number: both known once the device has started. */
  androidChannel: '',
  lhRetailSn: '',
  deviceready: false,
  executeOnlyOnce: false,
  isConnectScanner: {
    usb: false,
    bluethooth: false,
    connecting: false,
    resetBluetoothNum: 0,
    isReset: false,
    closeing: false
  },
  /** Who gets scanned codes and key presses now. Filled by devices/scanner, never by a screen itself. */
  scannerCallbackFunction: null as ScanHandler | null,
  getKeydownEventFunction: null as KeyHandler | null,
  /** The sound that plays now. */
  playSound: null as unknown,
  printDevice: { bluetooth: {}, usb: {} as { deviceId?: string }, printer: {} } as Record<
    string,
    Record<string, unknown>
  >,
  printCommandType: '',
  usbPrinterParams: {} as Record<string, unknown>,
  labelPrinterTypeList: [] as unknown[],
  bleDevicesList: [] as unknown[],
  rfidDeviceEnabled: false,
  rfidOpenApi: {
    apiPath: '',
    consumePath: '/b2cOrderSave.ac',
    returnPath: '/drpCredirSave.ac',
    reportCodesPath: '/reportCodes.ac',
    loginPath: '',
    token: '',
    thirdNumPrefix: 'D',
    sourceType: 'BJ',
    base: '',
    appKey: '',
    userKey: '',
    pswd: '',
    shopCode: 'CK01',
    whCode: 'CK01',
    isCode: ''
  },
  rfidWhitelistUrl: {
    dev: `${deployment.contentHost}/dms/dev/rfidWhitelist.json`,
    prod: `${deployment.contentHost}/dms/prod/rfidWhitelist.json`
  },
  headerConfig: sessionHeaders() as Record<string, string | null>
})

/** How an address is handed to another app on the device. */
export interface StartAppRule {
  containsString: string
  appType?: string
  component?: string[] | string
  uri?: string
}

export type ServerBase = 'webServer' | 'cloudServer' | 'tmsServer' | 'cdnServer' | 'picServer'

/** Forgets the session that the headers carried. */
export const clearSessionHeaders = () => void Object.assign(ServerConfig.headerConfig, sessionHeaders())
