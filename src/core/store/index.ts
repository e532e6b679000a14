import type { ConfigEntry } from '@/api/replies'
import { logAbout } from '@/core/base/log'
import { account } from './account'
import { area } from './area'
import { bland, material, season, style, unit } from './attributes'
import { bluetooth } from './bluetooth'
import { businessUser } from './businessUser'
import { category } from './category'
import { clientItem } from './clientItem'
import { codeless } from './codeless'
import { color, size } from './colorsAndSizes'
import { settingIn } from './companyConfigKeys'
import { comStore } from './comStore'
import { customConfig } from './customConfig'
import { dirty } from './dirty'
import { lhpay } from './lhpay'
import { nav } from './nav'
import { priceType } from './priceType'
import { qrcode } from './qrcode'
import { saler } from './saler'
import { serverDomain } from './serverDomain'
import { keepSnapshot } from './snapshot'
import { storehouse } from './storehouse'
import { typedStore } from './typed'
import { user } from './user'

interface Settings {
  user: { companyConfigList: ConfigEntry[] | null }
}

const modules = {
  user,
  nav,
  bland,
  material,
  unit,
  style,
  season,
  color,
  size,
  dirty,
  storehouse,
  comStore,
  area,
  codeless,
  qrcode,
  category,
  account,
  saler,
  clientItem,
  lhpay,
  customConfig,
  businessUser,
  serverDomain,
  bluetooth,
  priceType
}

/** Everything that outlives a page. */
export const appStore = typedStore(modules, {
  clientRepeatableName: ({ user: { companyConfigList } }: Settings) =>
    settingIn(companyConfigList, 'clientRepeatableName'),
  retailPriceText: ({ user: { companyConfigList } }: Settings) => settingIn(companyConfigList, 'retailPriceCustomName')
})

/** Sign-out: each module goes back to its initial state, in this order, unless it is there to stay. */
export function resetStore() {
  for (const [name, { actions }] of Object.entries(modules))
    if ('reset' in actions) void appStore.dispatch(`${name}/reset` as 'user/reset')
}

/** The first request already goes where the last run's went: another host doesn't know the login. */
function resumeServerLine() {
  const { domainShow: isShow, domainList: items } = appStore.state.serverDomain
  if (isShow) appStore.commit('serverDomain/SET_DOMAIN_LIST', { items, isShow })
}
const restored = keepSnapshot(appStore)
resumeServerLine()
/** Resolves when the state of the last run is back: at once, unless it had to go to the database. */
export const stateRestored = restored.then(resumeServerLine)

logAbout(() => appStore.state.user.userLoginInfo?.userVO)
