import type { SettlementMethod } from '@/core/trade/paymentKinds'
import type { Listed, ConfigEntry, Id, ListOption, OptionListPage, RowsPage, SearchQuery, ServerReply } from './replies'
import { as, cachedGet, cachedPost, get, post, write } from './rows'

/** The company record. Saves send it back whole, with the fields that only the backend knows. */
export interface CompanyInfo {
  comName?: string
  phone?: string
  address?: string
  logo?: string
  /** In milliseconds; decides defaults of older companies. */
  createTime?: number
}

export interface CompanyConfig {
  company: CompanyInfo
  companyConfigList: Listed<ConfigEntry>
}

export interface BarpayConfig {
  /** 1: the company has opened scan pay. */
  isAppOpen?: number
}

/** A QR code at the foot of the ticket, with the settings of its kind. */
export interface UserQrcodeShop {
  /** None for a new code. */
  id?: Id | null
  /** 1 for the user's own, "shop" for everybody's. */
  type: number | string
  qrcodeText?: string | null
  /** The caption, as it comes and as it is sent. */
  description?: string
  qrCodedescrip?: string | null
  slogan?: string
  /** 1 on, 2 off, as are the next two. */
  enable?: number
  orderEnable?: number
  shopPostEnable?: number
  imgUrl?: string | null
  isColumn?: boolean | number
  androidDelayMillisecond?: number
  iosDelayMillisecond?: number
}

export interface MerchantCertificate {
  industry?: string
  industryId?: Id
  industryAttribute?: string
  industryAttributeId?: Id
}

export interface Shop {
  id: Id
  storeName: string
  /** 1 while it is open. */
  status?: number | boolean
  phone?: string
  address?: string
}

/** A warehouse: id and shop together tell it apart. */
export interface StorehouseOption {
  val: Id
  text: string
  /** 0 for a warehouse that all shops share. */
  storeId: Id
  storeName?: string
  /** 1 while it is in use. */
  status?: number
  /** In lists over several shops: shop id, "-", warehouse id. */
  onlyKey?: string
  id?: Id
  name?: string
  administratorId?: Id
  administratorName?: string
  showOrder?: number
  remark?: string
}

export interface StorehouseQuery {
  /** 1: those that documents may use; 2: those offered in list filters. */
  filterComStore?: 1 | 2
  /** 1: over all shops. */
  multiStore?: 1
  /** Only warehouses that the user may use under this access right. */
  resourceEnName?: string
  page?: number
  status?: 1
  showDisable?: 1
}

/** A warehouse as it is saved: the fields of the list, with its name under another one. */
export interface StorehouseForm extends Partial<Omit<StorehouseOption, 'name' | 'status'>> {
  storehouseName: string
  /** A text here. */
  status: string
}

export interface SettlementAccount {
  id: Id
  name: string
  settlementMethod: SettlementMethod
  /** 0 or absent for an account that all shops share. */
  storeId?: Id | null
  imgUrl?: string
  /** Id and name again, for lists to choose from. */
  val?: Id
  text?: string
}

export interface AccountQuery {
  retailDisplayState?: 1
  retailSort?: boolean
  filterComStore?: 1
  queryImages?: boolean
}

export interface StaffQuery extends SearchQuery {
  /** The whole list at once. */
  queryAll?: boolean
  isSearchParam?: 0 | 1
  /** 1: only people in service. */
  status?: 1
  /** Only holders of this access right. */
  resourceEnName?: string
}

export const getCompanyConfigJson = post<ServerReply<CompanyConfig>>(
  '/admin/system/companyConfig/getCompanyConfigJson.ac'
)
/** Both as JSON text: the whole company record and the settings to write; other settings stay. */
interface CompanyForm {
  company: string
  companyConfig: string
}
const SAVE_COMPANY = '/admin/system/companyConfig/saveCompanyConfig.ac'
export const saveCompanyConfig = write<ServerReply<CompanyConfig>, CompanyForm>(SAVE_COMPANY, as.plainForm)
/** The same for the account page and new companies, whose forms name their charset. */
export const saveCompanyRecord = write<ServerReply<CompanyConfig>, CompanyForm>(SAVE_COMPANY, as.form)
export const saveCompanyConfigList = write<ServerReply, ConfigEntry[]>(
  '/admin/system/companyConfig/saveCompanyConfigList.ac',
  as.body
)
export const getBarpayConfig = cachedPost<ServerReply<BarpayConfig>>('/admin/system/companyConfig/getBarpayConfig.ac')

export const getUserQrcodeShops = post<ServerReply<UserQrcodeShop[]>>(
  '/admin/companyQrcode/getUserQrcodeShops.ac?isAllType=1'
)
/** The records as JSON text. */
export const saveUserQrcodeShops = write<ServerReply<UserQrcodeShop[]>, { qrcodeShops: string; type: 1 }>(
  '/admin/companyQrcode/saveOrUpdateUserQrcodeShops.ac',
  as.plainForm
)
export const getMerchantCertificate = post<ServerReply<{ merchantVO?: MerchantCertificate }>, { companyName: string }>(
  '/crmf/is/merchantCertificate/getCertificateJSON.ac',
  as.query,
  { base: 'cloudServer' }
)

export const getComStoreSelectList = post<
  OptionListPage<ListOption>,
  { filterComStore?: 1; 'storeStatusList[0]'?: 1 },
  SearchQuery
>('/admin/comstore/comStoreSelectListJSON.ac', as.queryPlainForm)
export const getByViewOtherComStore = post<ServerReply<Shop[]>>('/admin/comstore/getByViewOtherComStore.ac')

export interface StaffOption extends ListOption {
  /** Missing or 0 for people of all shops. */
  storeId?: Id
  storeName?: string
}
export const getUserSelect = get<OptionListPage<StaffOption>, StaffQuery>('/admin/pubuser/userSelectJSON.ac', as.query)
/** Salespeople. */
export const getUserSelectFilterComStore = post<OptionListPage<StaffOption>, StaffQuery>(
  '/admin/pubuser/userSelectJSONFilterComStore.ac',
  as.queryBody
)

export const getAllStorehouse = post<StorehouseOption[], StorehouseQuery>(
  '/admin/inner/storehouse/allStorehouseJSON.ac',
  as.queryBody
)
export const saveStorehouse = write<ServerReply, StorehouseForm>(
  '/admin/inner/storehouse/storehouseAddorUpdate.ac',
  as.body
)
export const deleteStorehouse = write<ServerReply, { id: Id }>(
  '/admin/inner/storehouse/storehouseDelete.ac',
  as.plainForm
)

export const getAllAccount = cachedGet<RowsPage<SettlementAccount>, AccountQuery>(
  '/admin/inner/finance/account/allAccount.ac',
  as.query
)
export const switchAccountRetailPaymentMode = write<ServerReply, { id: Id; settlementMethod: SettlementMethod }>(
  '/admin/inner/finance/account/switchAccountRetailPaymentMode.ac',
  as.body
)
export const getAccountListSelect = get<OptionListPage<{ id: Id; text: string }>, SearchQuery>(
  '/admin/inner/finance/account/accountListSelectJSON.ac',
  as.query
)
