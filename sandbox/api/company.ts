import type { CompanyInfo } from '../../src/api/company.ts'
import type { ConfigEntry } from '../../src/api/replies.ts'
import { allRows, needs, ok, optionList, type Call, type Endpoints } from '../http.ts'
import { rightsOf, worksIn } from '../shop/people.ts'
import type { Shop } from '../shop/types.ts'

const settingsOf = ({ settings }: Shop) =>
  Object.entries(settings).map(([configKey, configValue]) => ({ configKey, configValue }))

const saveSettings = (shop: Shop, entries: ConfigEntry[]) => {
  for (const { configKey, configValue } of entries) shop.settings[configKey] = String(configValue ?? '')
}

const companyConfig = ({ shop }: { shop: Shop }) =>
  ok({ company: shop.company, companyConfigList: settingsOf(shop), actionAccessRuleList: [] })

/** People to choose from; with a right, only those who hold it. */
const staff = (call: Call) => {
  const { status, resourceEnName } = call.query
  const people = call.shop.users
    .filter((user) => !status || user.status === Number(status))
    .filter((user) => !resourceEnName || rightsOf(call.shop, user).includes(resourceEnName))
    .map((user) => ({ val: user.id, text: user.realName, status: user.status, cellphone: user.cellphone }))
  return optionList(people, call)
}

export const company: Endpoints = {
  '/admin/system/companyConfig/getCompanyConfigJson.ac': companyConfig,
  '/admin/system/companyConfig/saveCompanyConfig.ac': needs(
    'systemConfigEdit',
    ({ shop, body }: Call<{ company: string; companyConfig: string }>) => {
      Object.assign(shop.company, JSON.parse(body.company) as CompanyInfo)
      saveSettings(shop, JSON.parse(body.companyConfig) as ConfigEntry[])
      return companyConfig({ shop })
    }
  ),
  '/admin/system/companyConfig/saveCompanyConfigList.ac': needs(
    'systemConfigEdit',
    ({ shop, body }: Call<ConfigEntry[]>) => ok(saveSettings(shop, body))
  ),
  '/admin/system/companyConfig/getBarpayConfig.ac': () => ok({ isAppOpen: 1 }),
  '/admin/companyQrcode/getUserQrcodeShops.ac': ({ shop }: Call) => ok(shop.receiptCodes),

  '/admin/comstore/getByViewOtherComStore.ac': ({ shop, user }: Call) =>
    ok(shop.stores.filter(({ id }) => worksIn(user, id))),
  '/admin/pubuser/userSelectJSON.ac': staff,
  '/admin/pubuser/userSelectJSONFilterComStore.ac': staff,

  '/admin/inner/storehouse/allStorehouseJSON.ac': ({ shop, user, query }: Call) =>
    shop.warehouses
      // Without a filter it is the company's whole list; otherwise what this person may work with.
      .filter(({ storeId }) => !(query.filterComStore || query.resourceEnName) || worksIn(user, storeId))
      .map((warehouse) => ({
        ...warehouse,
        val: warehouse.id,
        text: warehouse.name,
        storeName: shop.stores.find(({ id }) => id === warehouse.storeId)?.storeName ?? '公共门店',
        administratorName: shop.users.find(({ id }) => id === warehouse.administratorId)?.realName
      })),
  '/admin/inner/finance/account/allAccount.ac': ({ shop, user, query }: Call) =>
    allRows(
      shop.accounts
        .filter(({ storeId }) => !query.filterComStore || worksIn(user, storeId))
        .map((account) => ({ ...account, val: account.id, text: account.name }))
    )
}
