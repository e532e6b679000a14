/*
 * All that the till keeps in local storage, and how long. Older versions and other programs on the device know these
 * names: they stay, misspelt or not.
 */

type Lifetime =
  /** As long as the device stands here: what it is, and what its users have chosen or seen, mostly by user id. */
  | 'device'
  /** Until the sign-out. */
  | 'login'
  /** Until it is done: drafts, carts, payments. Not even a power cut undoes it, see onDisk.ts. */
  | 'work'
  /** The same, but a sign-out ends it, too: nothing in it says whose it is. */
  | 'loginWork'
type Table = Record<string, Lifetime>

/** Keys that the storage layer admits. */
export const LAYER_KEYS = {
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
  myDraftOnly: 'device',
  mainDataVisible: 'device',
  priceVisible: 'device',
  mergeStore: 'device',
  noUseGiftBalance: 'device',
  refundButtonConfig: 'device',
  orderSourceTerminal: 'device',
  displayType: 'device',
  memberQrCodeHide: 'device',
  reportQrCodeHide: 'device',
  zeroNumber: 'device',
  existsBarcode: 'device',
  basicTemplateTip: 'device',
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
} satisfies Table

/** Keys that are read and written past the storage layer. */
const OTHER_KEYS = {
  backupSaleOrder: 'work',
  heldCouponChoices: 'work',
  addGoodsDraft: 'work',
  saleAddGoodsDraft: 'work',
  /** What a login's end has kept from being saved about existing goods. */
  changedGoods: 'work',
  /** Unsaved records of whoever is signed in, offered once. */
  copyClientDetail: 'loginWork',
  /** Ids of the users who have closed a tip. */
  isDeleteTips: 'device',
  isAccountTips: 'device',
  isSourcePort: 'device',
  homeScanStockViewPrefs: 'device',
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
} satisfies Table

/** What has a key for each single record, so that two windows never write over each other: how those keys begin. */
const RECORDS = {
  /** Sent to be booked, and not answered for yet. */
  'sent:': 'work',
  /** A running sale or document beside the one under the key that is named there: see unfinished.ts. */
  'beside:': 'work',
  /** A window that is open. */
  'till-window-': 'device',
  /** A list of scanners or printers that the till knows, as the content host sent it last. */
  'content:': 'device'
} satisfies Table
export type RecordKey = `${keyof typeof RECORDS}${string}`

export type StoredKey = keyof typeof LAYER_KEYS | keyof typeof OTHER_KEYS | RecordKey

type Work<Keys> = { [Key in keyof Keys]: Keys[Key] extends 'work' | 'loginWork' ? Key : never }[keyof Keys]
/** Whatever keeps drafts takes no other key. */
export type WorkKey = Work<typeof LAYER_KEYS & typeof OTHER_KEYS>

const LIFETIMES: Table = { ...LAYER_KEYS, ...OTHER_KEYS }
/** Nothing for what isn't listed: kept replies, and what older versions have left. */
const lifetimeOf = (key: string) =>
  LIFETIMES[key] ?? Object.entries(RECORDS).find(([beginning]) => key.startsWith(beginning))?.[1]

/** Whether sign-out leaves it alone. */
export const outlivesLogin = (key: string) => ['device', 'work'].includes(lifetimeOf(key) ?? '')
export const outlivesPowerCut = (key: string) => ['work', 'loginWork'].includes(lifetimeOf(key) ?? '')
