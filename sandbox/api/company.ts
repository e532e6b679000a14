/*
 * Answers for the company's own setup: its settings, receipt codes, shops, staff, warehouses and
 * accounts. Handlers read and change the shop object of the call, and those that change it are
 * wrapped in needs with the name of a right. Many lists come in two scopes, all or only what
 * belongs to shops where the user works, which worksIn decides. Settings are held as one object of
 * texts but travel as a list of key and value pairs.
 */
import type { CompanyInfo, SettlementAccount, StorehouseForm, UserQrcodeShop } from '../../src/api/company.ts'
import type { ConfigEntry } from '../../src/api/replies.ts'
import { allRows, needs, ok, optionList, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { refuse } from '../refusal.ts'
import { nextId } from '../shop/papers.ts'
import { rightsOf, worksIn } from '../shop/people.ts'
import { COMPANY } from '../shop/seed.ts'
import type { Shop, Warehouse } from '../shop/types.ts'
import { isUsed, removeRecord } from '../shop/usage.ts'

const settingsOf = ({ settings }: Shop) =>
  Object.entries(settings).map(([configKey, configValue]) => ({ configKey, configValue }))

/**
 * Only the keys in the list are touched. Values are kept as texts, so 1 becomes '1', and null or
 * undefined an empty one.
 */
const saveSettings = (shop: Shop, entries: ConfigEntry[]) => {
  for (const { configKey, configValue } of entries) shop.settings[configKey] = String(configValue ?? '')
}

/**
 * Asks for no more than the shop, so that saving can call it too and answer with the state after
 * the change.
 */
const companyConfig = ({ shop }: { shop: Shop }) =>
  ok({ company: shop.company as CompanyInfo, companyConfigList: settingsOf(shop) })

/** People to choose from; with a right, only those who hold it. */
const staff = (call: Call) => {
  // Both filters are optional. A status of '0' still filters, because as a text it isn't empty.
  const { status, resourceEnName } = call.query
  const people = call.shop.users
    .filter((user) => !status || user.status === Number(status))
    .filter((user) => !resourceEnName || rightsOf(call.shop, user).includes(resourceEnName))
    .map(({ id, realName, status: state, storeId }) => ({
      val: id,
      text: realName,
      status: state,
      storeId,
      storeName: call.shop.stores.find((store) => store.id === storeId)?.storeName
    }))
  return optionList(people, call)
}

/**
 * What triggers the narrowing to the user's shops differs: the full account list and the shop
 * selection do it only on filterComStore, the warehouse list also when a right is named, and the
 * account selection in every case.
 */
export const company: Endpoints = {
  '/admin/system/companyConfig/getCompanyConfigJson.ac': answers('getCompanyConfigJson', companyConfig),
  '/admin/system/companyConfig/saveCompanyConfig.ac': needs(
    'systemConfigEdit',
    answers('saveCompanyConfig', ({ shop, body }: Call<{ company: string; companyConfig: string }>) => {
      // Merges: company fields that weren't sent keep their values.
      Object.assign(shop.company, JSON.parse(body.company) as CompanyInfo)
      saveSettings(shop, JSON.parse(body.companyConfig) as ConfigEntry[])
      return companyConfig({ shop })
    })
  ),
  '/admin/system/companyConfig/saveCompanyConfigList.ac': needs(
    'systemConfigEdit',
    answers('saveCompanyConfigList', ({ shop, body }: Call<ConfigEntry[]>) => ok(saveSettings(shop, body)))
  ),
  '/admin/system/companyConfig/getBarpayConfig.ac': answers('getBarpayConfig', ({ shop }: Call) =>
    ok({ isAppOpen: shop.company.id === COMPANY ? 1 : 0 })
  ),
  '/admin/companyQrcode/getUserQrcodeShops.ac': answers('getUserQrcodeShops', ({ shop }: Call) => ok(shop.ticketCodes)),
  '/admin/companyQrcode/saveOrUpdateUserQrcodeShops.ac': needs(
    'printTemplateEdit',
    answers('saveUserQrcodeShops', ({ shop, body }: Call<{ qrcodeShops: string }>) => {
      // The description arrives under another name than the one it is held by, so it is taken out
      // of the rest and stored anew.
      for (const { qrCodedescrip, ...given } of JSON.parse(body.qrcodeShops) as UserQrcodeShop[]) {
        const entry = { ...given, description: qrCodedescrip ?? '' }
        // An entry without an id matches nothing and is added as a new one.
        const held = shop.ticketCodes.find(({ id }) => given.id && id === given.id)
        if (held) Object.assign(held, entry)
        else shop.ticketCodes.push({ ...entry, id: nextId(shop) })
      }
      // The whole list goes back, with the ids just given to new entries.
      return ok(shop.ticketCodes)
    })
  ),

  '/admin/comstore/getByViewOtherComStore.ac': answers('getByViewOtherComStore', ({ shop, user }: Call) =>
    ok(shop.stores.filter(({ id }) => worksIn(user, id)))
  ),
  '/admin/comstore/comStoreSelectListJSON.ac': answers('getComStoreSelectList', (call: Call) =>
    optionList(
      call.shop.stores
        .filter(({ id }) => !call.query.filterComStore || worksIn(call.user, id))
        .filter(({ status }) => !call.query.storeStatusList || Number(status) === 1)
        .map(({ id, storeName, status }) => ({ val: id, text: storeName, status: Number(status) })),
      call
    )
  ),
  '/admin/pubuser/userSelectJSON.ac': answers('getUserSelect', staff),
  '/admin/pubuser/userSelectJSONFilterComStore.ac': answers('getUserSelectFilterComStore', staff),

  '/admin/inner/storehouse/allStorehouseJSON.ac': answers('getAllStorehouse', ({ shop, user, query }: Call) =>
    shop.warehouses
      // Without a filter it is the company's whole list; otherwise what this person may work with.
      .filter(({ storeId }) => !(query.filterComStore || query.resourceEnName) || worksIn(user, storeId))
      .map((warehouse) => ({
        ...warehouse,
        val: warehouse.id,
        text: warehouse.name,
        storeName: shop.stores.find(({ id }) => id === warehouse.storeId)?.storeName ?? '公共门店',
        administratorName: shop.users.find(({ id }) => id === warehouse.administratorId)?.realName
      }))
  ),
  '/admin/inner/storehouse/storehouseAddorUpdate.ac': needs(
    'storehouseManEdit',
    answers('saveStorehouse', ({ shop, body }: Call<StorehouseForm>) => {
      // The form's storehouseName is held as name. The id is kept apart, so that saving can't
      // overwrite the one a row has.
      const { id, storehouseName: name, ...fields } = body
      const saved = { ...fields, name, storeId: Number(fields.storeId), status: Number(fields.status) }
      // Rows with the same id are the same warehouse in several shops and may share the name; the
      // id must be of the same type to be recognized.
      if (shop.warehouses.some((other) => other.name === name && other.id !== id)) refuse('仓库名称已存在')
      // Where several shops use it, each has a row of its own.
      const rows = shop.warehouses.filter((warehouse) => warehouse.id === id)
      // Prefers the row of the chosen shop. Failing that, the first row stands in, and its
      // different storeId shows the two checks below that the warehouse would change shops.
      const held = rows.find((row) => row.storeId === saved.storeId) ?? rows[0]
      // With rows for shops 1 and 2, saving for shop 2 updates that row, while saving for shop 3
      // falls back to the row of shop 1 and is refused.
      if (held && held.storeId !== saved.storeId && rows.length > 1) refuse('多个门店共用的仓库，不能更换门店')
      // A warehouse with a single row may still move to another shop, but only as long as nothing
      // refers to it.
      if (held && held.storeId !== saved.storeId && isUsed(shop, 'warehouses', held.id))
        refuse('仓库已有业务往来，不能更换门店')
      // Each refusal comes before this, so a rejected form leaves the row untouched. If no row has
      // the id, a new warehouse is added under a fresh one.
      if (held) Object.assign(held, saved)
      else shop.warehouses.push({ ...saved, id: nextId(shop) } satisfies Warehouse)
      return ok()
    })
  ),
  '/admin/inner/storehouse/storehouseDelete.ac': needs(
    'storehouseManEdit',
    answers('deleteStorehouse', ({ shop, body }: Call) => ok(removeRecord(shop, 'warehouses', body.id)))
  ),
  '/admin/inner/finance/account/allAccount.ac': answers('getAllAccount', ({ shop, user, query }: Call) =>
    allRows(
      shop.accounts
        .filter(({ storeId }) => !query.filterComStore || worksIn(user, storeId))
        .map((account) => ({ ...account, val: account.id, text: account.name }))
    )
  ),
  '/admin/inner/finance/account/switchAccountRetailPaymentMode.ac': needs(
    'retailPaymentModSwitch',
    answers(
      'switchAccountRetailPaymentMode',
      ({ shop, body }: Call<Pick<SettlementAccount, 'id' | 'settlementMethod'>>) => {
        // The id may come as a text, hence the conversion.
        const account = shop.accounts.find(({ id }) => id === Number(body.id)) ?? refuse('账户不存在')
        // Only the way of settling changes; other fields in the body are ignored.
        account.settlementMethod = body.settlementMethod
        return ok()
      }
    )
  ),
  '/admin/inner/finance/account/accountListSelectJSON.ac': answers('getAccountListSelect', (call: Call) =>
    optionList(
      call.shop.accounts
        .filter(({ storeId }) => worksIn(call.user, storeId))
        .map(({ id, name }) => ({ id, text: name })),
      call
    )
  )
}
