/*
 * Logs people in and out, and answers what a signed-in user asks about themselves. A right
 * password signs the user in at once or, for those with SMS login, leaves a session that waits for
 * its code; the second step finds the user through that session and signs them in again without
 * the wait. The other endpoints get the shop and user of a finished login, and the settings they
 * read and write live on the user.
 */
import type { CompanyInfo } from '../../src/api/company.ts'
import type { Credentials } from '../../src/api/session.ts'
import type { ReceiptTemplate } from '../../src/api/printing.ts'
import type { ConfigEntry } from '../../src/api/replies.ts'
import { ok, type Call, type Endpoints, type OpenCall, type OpenEndpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { refuse } from '../refusal.ts'
import { saveReceiptTemplate } from '../printers/templates.ts'
import { rightsOf } from '../shop/people.ts'
import { signUp, SMS_CODE } from './signUp.ts'

/** The person of a login that still waits for its SMS code. */
const waiting = ({ session }: OpenCall) => (session?.awaitsCode && session) || refuse('登录已超时，请重新登录')

export const openSession: OpenEndpoints = {
  ...signUp,
  '/admin/login.ac': answers('submitLogin', ({ companies, query, body, signIn }: OpenCall<Credentials>) => {
    // Users of the visit's companies are searched together, so the name or phone decides which
    // company is entered; the first match wins.
    const users = companies.flatMap((company) => company.users)
    const user = users.find(({ userName, cellphone }) => [userName, cellphone].includes(body.userName))
    if (!user || user.password !== body.password) refuse('帐号或密码错误')
    if (user.status !== 1) refuse('账号已停用，请联系贵公司负责人')
    const awaitsCode = user.smsLogin && query.skipLoginSecondVerify !== 'true'
    // Must come before the refusal below: the second step finds its user through this session.
    signIn(user, awaitsCode)
    // The phone is masked to its first three and last four digits: 13812345678 becomes
    // 138****5678.
    if (awaitsCode)
      refuse('请进行短信验证', 1800, { encryptVerifiedPhone: user.cellphone.replace(/^(...).*(....)$/, '$1****$2') })
    return ok()
  }),
  '/admin/getSmsForLoginSecondVerify.ac': answers('getSmsForLoginSecondVerify', (call: OpenCall) => {
    waiting(call)
    return ok()
  }),
  '/admin/loginSecondVerify.ac': answers('loginSecondVerify', (call: OpenCall<{ smsCode: string }>) => {
    const { user } = waiting(call)
    if (call.body.smsCode !== SMS_CODE) refuse('验证码错误')
    // Without the second argument the session no longer waits.
    call.signIn(user)
    return ok()
  }),
  '/admin/loginOutJSON.ac': answers('loginOut', ({ signOut }: OpenCall) => ok(signOut()))
}

export const session: Endpoints = {
  '/admin/pubuser/getUserInfo.ac': answers('getUserInfo', ({ shop, user }: Call) => {
    const { id, realName, cellphone, storeId, allStores } = user
    // A user whose store isn't found is shown under id 0.
    const store = shop.stores.find((row) => row.id === storeId)
    return ok({
      userVO: { id, cid: shop.company.id, realName, cellphone },
      comStoreVO: { id: store?.id ?? 0, storeName: store?.storeName ?? '公共门店' },
      companyVO: shop.company as CompanyInfo,
      paramMap: { spendableStorehouseAndAccount: { viewOtherComStore: allStores ? 3 : 2 }, ownAppIds: [1, 5] },
      accessResource: rightsOf(shop, user)
    })
  }),
  '/admin/pubmenu/userAccMenu.ac': answers('getUserAccMenu', () => ok([])),
  '/admin/pubresource/refreshAccRecource.ac': answers('refreshAccRecource', () => ok()),

  '/admin/pubuser/getUserConfigs.ac': answers('queryUserConfigs', ({ user }: Call) => ok(Object.values(user.settings))),
  '/admin/pubuser/getUserConfig.ac': answers('getUserConfig', ({ user, body }: Call<ConfigEntry>) =>
    ok(user.settings[body.configKey])
  ),
  '/admin/pubuser/saveOrUpdateUserConfigNew.ac': answers(
    'saveUserConfig',
    ({ shop, user, body }: Call<ConfigEntry & { printTemplateMobileVO?: ReceiptTemplate }>) => {
      const { configKey, configValue, device, printTemplateMobileVO } = body
      // Whoever takes a label template of the company's own into use says which.
      if (printTemplateMobileVO) saveReceiptTemplate(shop, printTemplateMobileVO)
      // Replaces the whole entry, device included. Only null and undefined become empty text; 0 is
      // kept as '0'.
      const entry = (user.settings[configKey] = { configKey, configValue: String(configValue ?? ''), device })
      return { ...ok(entry), content: '保存成功' }
    }
  )
}
