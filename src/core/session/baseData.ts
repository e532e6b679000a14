import { delay, filterAsync } from 'es-toolkit'
import { getBarpayConfig, getUserQrcodeShops } from '@/api/company'
import { SILENT } from '@/api/rows'
import { isRefusal, isUnanswered } from '@/core/base/backend/reply'
import { deleteAllRequestCache, readStored } from '@/core/base/kept/storage'
import { appStore } from '@/core/store'
import { companyId } from '@/core/store/companySettings'
import { loadShopQrCodes, saveShopQrCodes } from './shopQrCodes'

/* What screens choose from: warehouses, colours, people and the like. */

/** What the user calls it, and how it is loaded. With kept, lists that rarely change may come from a kept reply. */
type Load = [name: string, load: (kept: boolean) => Promise<unknown>]

const ACCOUNTS: Load = ['结算账户', (kept) => appStore.dispatch('account/setAccountList', kept)]

const LISTS: Load[] = [
  ['仓库', () => appStore.dispatch('storehouse/getAllStorehouseList')],
  ['颜色', () => appStore.dispatch('color/setColors')],
  ['尺码', () => appStore.dispatch('size/setSizes')],
  ['颜色组', (kept) => appStore.dispatch('color/setColorGroup', kept)],
  ['尺码组', (kept) => appStore.dispatch('size/setSizeGroup', kept)],
  ['品牌', (kept) => appStore.dispatch('bland/setBindList', kept)],
  ['材质', (kept) => appStore.dispatch('material/setMaterialList', kept)],
  ['单位', (kept) => appStore.dispatch('unit/setUnitList', kept)],
  ['款式', (kept) => appStore.dispatch('style/setStyleList', kept)],
  ['季节', (kept) => appStore.dispatch('season/setSeasonList', kept)],
  ['门店', () => appStore.dispatch('comStore/getAllComstoreList')],
  ['商品分类', () => appStore.dispatch('category/setCategoryList')],
  ACCOUNTS,
  ['销售员', () => appStore.dispatch('saler/setSalerList')],
  ['员工', () => appStore.dispatch('businessUser/setBusinessUserList')]
]

/**
 * Files of the content host, which may be out of reach while the backend answers. The till sells without them, and
 * whatever reads them follows when they come late. The switches say whether they have come.
 */
const FILES: Load[] = [
  ['地区', () => appStore.dispatch('area/getAllArea')],
  ['公司设置', () => appStore.dispatch('customConfig/setCustomConfig', companyId())],
  ['公司设置', () => appStore.dispatch('storehouse/getIsOpenAllStorehouse', companyId())]
]

/** Only a start needs these. */
const AT_START: Load[] = [
  ['会员分类', () => appStore.dispatch('clientItem/setClientItem')],
  ['扫码支付', () => getBarpayConfig().then(({ object }) => appStore.dispatch('lhpay/checkOpenqBarpay', object))]
]

const priceTypes = () => [
  appStore.dispatch('priceType/setPriceTypeList'),
  appStore.dispatch('priceType/setPriceSearchCustomPriceTypeList')
]

/** A list that hasn't come; without an answer if not even a proxy has sent one. */
export interface Missing {
  load: Load
  isUnanswered: boolean
}

/** After signing in, all side by side. Resolves with what is worth another try: a refusal is an answer too. */
export async function loadBaseData(loads = [...LISTS, ...AT_START]): Promise<Missing[]> {
  const failures = await Promise.all(
    loads.map((load) =>
      load[1](true).then(
        () => [],
        (failure: unknown) => (isRefusal(failure) ? [] : [{ load, isUnanswered: isUnanswered(failure) }])
      )
    )
  )
  // Price types never fail, and nobody waits for them.
  void priceTypes()
  return failures.flat()
}

/**
 * The register's accounts and the user's settings come along with the user's record, or don't. Whoever is refused all
 * accounts isn't told so twice.
 */
export function missingOfUser(missing: Missing[]): Missing[] {
  const { user, account } = appStore.state
  const mayHaveAccounts = account.accountList.length || missing.some(({ load }) => load === ACCOUNTS)
  const loads: Load[] = []
  if (!user.accountList.length && mayHaveAccounts)
    loads.push(['收款账户', () => appStore.dispatch('user/getDefaultAccount')])
  if (!user.userConfigs) loads.push(['个人设置', () => appStore.dispatch('user/getUserConfigs', SILENT)])
  // Without them tickets would have no codes until the next sign-in.
  if (!readStored('orderQRcode')) loads.push(['小票二维码', () => getUserQrcodeShops(SILENT).then(saveShopQrCodes)])
  return loads.map((load) => ({ load, isUnanswered: false }))
}

/** Nobody waits for the files. Those that haven't come are asked for again, after pauses that grow to an hour. */
export async function loadFiles(isWanted: () => boolean) {
  let missing = FILES
  for (let pause = 300_000; isWanted(); pause = Math.min(2 * pause, 3_600_000)) {
    missing = await filterAsync(missing, async ([, load]) => (await load(true).catch(() => false)) === false)
    if (!missing.length) return
    await delay(pause)
  }
}

/**
 * For the clear-cache commands: loads everything anew, one list after the other, and ends with the first failure. Each
 * list is named before it is asked for.
 */
export async function reloadBaseData(begin: (name: string) => void) {
  const steps: Load[] = [
    ...LISTS,
    ['价格类型', () => Promise.all(priceTypes())],
    ['小票二维码', loadShopQrCodes],
    ['销售员', () => appStore.dispatch('saler/setSaleSalerList', { resourceEnName: 'wholesaleOrderEdit' })],
    ...FILES
  ]
  try {
    for (const [name, load] of steps) {
      begin(name)
      await load(false)
    }
    deleteAllRequestCache()
  } catch (failure) {
    console.error(failure)
    throw failure
  }
}
