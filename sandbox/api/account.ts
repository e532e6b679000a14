/*
 * Answers requests about a shop's users, its line of trade and its WeChat shop from the shop
 * object that comes with each call. Reads pick and reshape fields, while writes change that same
 * object, so later calls see them. The endpoints that write are wrapped in needs with the name of
 * a right. User names and phone numbers share one check for duplicates, which serves both the
 * question beforehand and the saving itself.
 */
import type { IndustryInfo, PubUser } from '../../src/api/account.ts'
import type { Id } from '../../src/api/replies.ts'
import { INDUSTRIES } from '../content.ts'
import { needs, ok, rows, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { refuse } from '../refusal.ts'
import type { Shop } from '../shop/types.ts'

/** The backend's number for all industries that have none. */
const OTHER = 17
/**
 * Numbers follow the position in INDUSTRIES, from 1 on, so inserting a name shifts those after it;
 * only 其他 keeps its fixed number.
 */
export const industry = INDUSTRIES.map((name, index) => ({ id: name === '其他' ? OTHER : index + 1, name }))
const industryAttribute = ['批发', '零售', '批零兼营', '品牌连锁'].map((attribute, index) => ({
  id: index + 1,
  attribute
}))

/** Only these endpoints know of them. */
const wechatShops = new WeakMap<Shop, object>()

/**
 * A name is taken if another user has it as user name or as phone number. Ids are compared as
 * texts because requests may carry either form; without an id nobody is left out.
 */
const isTaken = ({ users }: Shop, userId: unknown, name: string) =>
  users.some(({ id, userName, cellphone }) => String(id) !== String(userId) && [userName, cellphone].includes(name))

export const account: Endpoints = {
  '/admin/pubuser/pubUserListJSONWithStore.ac': answers('getPubUserListWithStore', (call: Call) =>
    rows(
      call.shop.users
        .filter(({ realName }) => realName.includes(call.query.realName ?? ''))
        .map(({ realName, lastLoginTime }) => ({ realName, lastLoginTime })),
      call
    )
  ),
  '/admin/pubuser/pubUserGet.ac': needs(
    'userManView',
    answers('getPubUser', ({ shop, body }: Call) => {
      // The id has to arrive as text here, as the comparison is strict.
      const user = shop.users.find(({ id }) => String(id) === body.id) ?? refuse('账号不存在')
      // The shop and the roles are held on the user but go out as parts of their own. Password and
      // settings are set to undefined, which JSON leaves out.
      const { storeId, roles, ...known } = user
      return {
        ...ok(),
        user: { ...known, password: undefined, settings: undefined } as PubUser,
        storeUser: { userId: user.id, storeId },
        userRoles: roles.map((roleId) => ({ roleId }))
      }
    })
  ),
  '/admin/pubuser/userNameIsUnique.ac': answers(
    'checkUserNameUnique',
    ({ shop, body }: Call<{ userId: string; value: string }>) => ({
      isValid: !isTaken(shop, body.userId, body.value)
    })
  ),
  '/admin/pubuser/userUpdate.ac': needs(
    'myInfoEdit',
    answers('updateUser', ({ shop, body }: Call<{ user: string; storeUserJson: string; roles?: string[] }>) => {
      const { id, ...fields } = JSON.parse(body.user) as PubUser
      const { storeId } = JSON.parse(body.storeUserJson) as { storeId: number }
      // Unlike in the reading endpoint, the id comes out of parsed JSON and must be a number to
      // match.
      const user = shop.users.find((held) => held.id === id) ?? refuse('账号不存在')
      if (isTaken(shop, id, fields.userName)) refuse('账号名已存在')
      // Both checks come before this, so a refused update changes nothing. Fields that weren't
      // sent stay as they are, but roles are replaced: ['2', '3'] becomes [2, 3], and none sent
      // means none left.
      Object.assign(user, fields, { storeId, roles: (body.roles ?? []).map(Number) })
      return ok()
    })
  ),

  '/crmf/is/merchantCertificate/getIndustry.ac': answers('getIndustry', ({ shop: { trade } }: Call) =>
    ok({
      industry,
      industryAttribute,
      customizeIndustry: trade.customizeIndustry ? { name: trade.customizeIndustry } : undefined
    } satisfies IndustryInfo)
  ),
  '/crmf/is/merchantCertificate/getCertificateJSON.ac': answers(
    'getMerchantCertificate',
    ({
      shop: {
        trade: { industryId, industryAttributeId }
      }
    }: Call) =>
      ok({
        merchantVO: {
          industryId,
          industryAttributeId,
          industry: industry.find(({ id }) => id === industryId)?.name,
          industryAttribute: industryAttribute.find(({ id }) => id === industryAttributeId)?.attribute
        }
      })
  ),
  '/crmf/is/merchantCertificate/saveOrUpdateIndustryInfo.ac': needs(
    'systemConfigEdit',
    answers(
      'saveIndustryInfo',
      ({ shop, body: { industryId, industryAttributeId } }: Call<{ industryId?: Id; industryAttributeId?: Id }>) =>
        ok(Object.assign(shop.trade, { industryId, industryAttributeId }))
    )
  ),

  '/admin/shop/wechat/wechatShop/getWechatShopInfo.ac': answers('getWechatShopInfo', ({ shop }: Call) =>
    ok(wechatShops.get(shop) ?? {})
  ),
  '/admin/shop/wechat/wechatShop/saveWechatShopInfo.ac': needs(
    'systemConfigEdit',
    answers('saveWechatShopInfo', ({ shop, body }: Call<object>) => ok(wechatShops.set(shop, body) && body))
  )
}
