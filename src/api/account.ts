import type { Listed, Id, NameCheck, ReplyWith, RowsPage, ServerReply } from './replies'
import { as, post, write } from './rows'
import type { Industry } from './session'

/** An account. It goes back whole, with the fields that only the backend knows. */
export interface PubUser {
  id: Id
  userName: string
  realName?: string
  cellphone?: string
  telephone?: string
}

export interface IndustryInfo {
  industry: Listed<Industry>
  industryAttribute: Listed<{ id: Id; attribute: string }>
  /** In the company's own words. */
  customizeIndustry?: { name: string }
}

const USER = '/admin/pubuser/'
const WECHAT_SHOP = '/admin/shop/wechat/wechatShop/'
const CERTIFICATE = '/crmf/is/merchantCertificate/'

export const getPubUser = post<
  ReplyWith<{ user: PubUser; storeUser: object; userRoles: Listed<{ roleId?: Id }> }>,
  { id: Id }
>(`${USER}pubUserGet.ac`, as.form)
export const checkUserNameUnique = post<NameCheck, { userId: Id; value: string }>(`${USER}userNameIsUnique.ac`, as.form)
/** The account and its shop as JSON texts, and the ids of its roles. */
export const updateUser = write<ServerReply, { user: string; storeUserJson: string; roles: Id[] }>(
  `${USER}userUpdate.ac`,
  as.bracketForm
)
export const getPubUserListWithStore = post<
  RowsPage<{ realName: string; lastLoginTime?: number }>,
  { pageNo: number; realName?: string }
>(`${USER}pubUserListJSONWithStore.ac`, as.query)

export const getWechatShopInfo = post<ServerReply<object>>(`${WECHAT_SHOP}getWechatShopInfo.ac`)
export const saveWechatShopInfo = write<ServerReply<object>, object>(`${WECHAT_SHOP}saveWechatShopInfo.ac`, as.body)

export const getIndustry = post<ServerReply<IndustryInfo>>(`${CERTIFICATE}getIndustry.ac`, as.none, {
  base: 'cloudServer'
})
export const saveIndustryInfo = write<
  ServerReply<object>,
  { companyName: string; industryId?: Id; industryAttributeId?: Id; customizeIndustry?: string }
>(`${CERTIFICATE}saveOrUpdateIndustryInfo.ac`, as.body, { base: 'cloudServer' })
