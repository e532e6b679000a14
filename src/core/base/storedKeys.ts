/*
 * All that the till keeps in local storage, and how long. Older versions and other programs on the device know these
 * names: they stay, misspelt or not.
 */

type Lifetime =
  /** As long as the device stands here, whoever signs in. */
  | 'device'
  /** What its user has chosen or seen. Mostly a record by user id. */
  | 'user'
  /** Work that even a power cut must not undo, until it is done: drafts, carts, payments. See onDisk.ts. */
  | 'work'
  /** Until the sign-out. */
  | 'login'

const table = <Key extends string>(keys: Record<Key, Lifetime>) => keys

/** Keys that the storage layer admits. */
export const LAYER_KEYS = table({
  loginUserInfo: 'login',
  lastAccount: 'device',
  loginUserNameCache: 'device',
  splashScreen: 'device',
  adLastTime: 'device',
  defaultConfigUser: 'login',
  userCancelUpdateForNoNeedUpdate: 'login',
  orderQRcode: 'login',
  mulQrcodeData: 'login',
  lHAutoPrinted: 'device',
  localPrintPointIndex: 'device',
  ticketPrinterName: 'device',
  labelPrinterName: 'device',
  myDraftOnly: 'user',
  mainDataVisible: 'user',
  priceVisible: 'device',
  mergeStore: 'device',
  noUseGiftBalance: 'user',
  refundButtonConfig: 'user',
  orderSourceTerminal: 'user',
  displayType: 'user',
  memberQrCodeHide: 'user',
  reportQrCodeHide: 'user',
  zeroNumber: 'user',
  existsBarcode: 'user',
  basicTemplateTip: 'user',
  purchaseDraftOrder: 'work',
  inventoryDraftOrder: 'work',
  transferDraftOrder: 'work',
  orderRefundDraftOrder: 'work',
  rfidDebugConfig: 'device',
  /** Of one company, whose id it holds. */
  rfidOpenApi: 'device',
  // Sales that the tag system hasn't heard of yet, and the list that lets them be reported.
  rfidReportRetryQueue: 'work',
  rfidWhitelistCache: 'device',
  // Only older versions use these.
  tms_goback_refresh: 'login',
  isShowBonusTips: 'login',
  saleConfirmPopupExpire: 'device',
  saleNewFunctionTipHide: 'device',
  cashRegister: 'device',
  goodsPageNewFunction: 'device'
})

/** Keys that are read and written past the storage layer. */
const OTHER_KEYS = table({
  backupSaleOrder: 'work',
  heldCouponChoices: 'work',
  addGoodsDraft: 'work',
  saleAddGoodsDraft: 'work',
  /** What a login's end has kept from being saved about existing goods. */
  changedGoods: 'work',
  /** Unsaved records of whoever is signed in, offered once. */
  copyClientDetail: 'login',
  /** Ids of the users who have closed a tip. */
  isDeleteTips: 'user',
  isAccountTips: 'user',
  isSourcePort: 'user',
  homeScanStockViewPrefs: 'user',
  cancleShowScanTable: 'device',
  scanType: 'login',
  clientBalanceVerify_qrcodeExpanded: 'login',
  clientBalanceChangePwd_qrcodeExpanded: 'login',
  refreshBalance: 'login',
  memberCodeObj: 'login',
  lineEnName: 'login',
  privacyAgree: 'login',
  notGrantedLocationPermission: 'login',
  appVersion: 'device',
  /** Names in the credential store that it can't write any more. */
  outdatedCredentials: 'device',
  lhRetailSn: 'device',
  /** Pieces with tags that were sold here just now. */
  soldTags: 'work',
  /** When what is also in the database was written last. */
  diskStamp: 'device',
  /** A window asks which others are open: see windows.ts. */
  windowCall: 'device',
  deviceModel: 'login',
  bluetoothScanner: 'device',
  /** The store, and marks that it or the login stands in the browser's database. */
  retailStore: 'login',
  retailStore_in_idb: 'login',
  retail_loginUserInfo_in_idb: 'login'
})

/** What has a key for each single record, so that two windows never write over each other: how those keys begin. */
const RECORDS = table({
  /** Sent to be booked, and not answered for yet. */
  'sent:': 'work',
  /** A running sale or document beside the one under the key that is named there: see unfinished.ts. */
  'beside:': 'work',
  /** A window that is open. */
  'till-window-': 'device'
})
export type RecordKey = `${keyof typeof RECORDS}${string}`

export type StoredKey = keyof typeof LAYER_KEYS | keyof typeof OTHER_KEYS | RecordKey

const LIFETIMES: Record<string, Lifetime> = { ...LAYER_KEYS, ...OTHER_KEYS }
const RECORD_LIFETIMES: [beginning: string, Lifetime][] = Object.entries(RECORDS)
/** Nothing for what isn't listed: kept replies, and what older versions have left. */
const lifetimeOf = (key: string) =>
  LIFETIMES[key] ?? RECORD_LIFETIMES.find(([beginning]) => key.startsWith(beginning))?.[1]

/** Whether sign-out leaves it alone. */
export const outlivesLogin = (key: string) => ![undefined, 'login'].includes(lifetimeOf(key))
export const outlivesPowerCut = (key: StoredKey) => lifetimeOf(key) === 'work'
