import type { CompanyInfo } from './company'
import type { ReceiptTemplate } from './printing'
import type { ConfigEntry, Id, ServerReply } from './replies'
import { as, get, post, write, type Extra } from './rows'

/** Who is signed in, where, and what they may do. */
export interface UserLoginInfo {
  userVO?: { id: Id; cid: Id; realName?: string; cellphone?: string }
  comStoreVO?: { id: Id; storeName?: string }
  companyVO?: CompanyInfo
  paramMap?: {
    /** 3: may work with other shops' warehouses and accounts. */
    spendableStorehouseAndAccount?: { viewOtherComStore?: number }
    /** What the company has beside the till; 5: members' points. */
    ownAppIds?: Id[]
  }
  /** Access rights. */
  accessResource?: string[]
}

/** Passwords travel as their digest. */
export interface Credentials {
  userName: string
  password: string
}

/** An SMS code is asked for with the solved captcha once the backend has asked for one. */
export interface SmsRequest {
  smsType: 1
  cellphone: string
  verifyCode: string
  /** International prefix. */
  pre?: string
  appKey?: string
  scene?: string
  sessionId?: string
  sig?: string
  token?: string
}

export interface Industry {
  id: Id
  name: string
}

export interface SignUpForm {
  password: string
  comName: string
  realName: string
  channelCode: 'retailPC' | 'iOSRetailApp' | 'androidRetailApp'
  industryAttributeId?: Id
  industryId?: Id
  industry?: string
  customizeIndustry?: string
}

export const submitLogin = post<
  ServerReply<{ encryptVerifiedPhone?: string }>,
  Credentials,
  { skipLoginSecondVerify?: boolean } | void
>('/admin/login.ac?auto=true', as.bodyQuery)
export const loginOut = get('/admin/loginOutJSON.ac', as.none, { mayLackSession: true })
export const getSmsForLoginSecondVerify = post('/admin/getSmsForLoginSecondVerify.ac')
export const loginSecondVerify = post<ServerReply, { smsCode: string }>('/admin/loginSecondVerify.ac', as.body)

export const getSmsByM = post<ServerReply, SmsRequest>('/getSmsByM.ac', as.plainForm)
// The backend's path ends like this.
export const validateSmsCode = post<ServerReply, { smsCode: string; cellphone: string }>(
  '/validateSmsCode.ac.ac',
  as.plainForm
)
export const getCommonIndustry = post<ServerReply<{ industry?: Industry[] }>>(
  '/crmf/is/merchantCertificate/getCommonIndustry.ac?state=1',
  as.none,
  { base: 'cloudServer' }
)
export const submitRegister = post<ServerReply<{ cellphone: string; companyVO: CompanyInfo }>, SignUpForm>(
  '/register.ac',
  as.plainForm
)

const USER_INFO = '/admin/pubuser/getUserInfo.ac'
export const getUserInfo = get<ServerReply<UserLoginInfo>>(USER_INFO)
/** Only asks whether the backend answers, so it makes no noise, whatever comes. */
export const knock = get(USER_INFO, as.none, { ignoreError: true, muteNetworkError: true, mayLackSession: true })
export const getUserAccMenu = post('/admin/pubmenu/userAccMenu.ac')
export const refreshAccRecource = post('/admin/pubresource/refreshAccRecource.ac')

export const queryUserConfigs = post<ServerReply<ConfigEntry[]>, { device: number }>(
  '/admin/pubuser/getUserConfigs.ac',
  as.body
)
/** The choice of a label template brings that template along, to be stored with it. */
export const saveUserConfig = write<ServerReply, ConfigEntry & { printTemplateMobileVO?: Partial<ReceiptTemplate> }>(
  '/admin/pubuser/saveOrUpdateUserConfigNew.ac',
  as.body
)
const userConfig = post<ServerReply<ConfigEntry>, ConfigEntry>('/admin/pubuser/getUserConfig.ac', as.body)
export const getUserConfig = (configKey: string, silence?: Extra) => userConfig({ configKey, device: 2 }, silence)
/** Writes any value as JSON text, a text with its quotes. */
export const saveUserConfigValue = (configKey: string, value: unknown, device = 2) =>
  saveUserConfig({ configKey, configValue: JSON.stringify(value), device })
