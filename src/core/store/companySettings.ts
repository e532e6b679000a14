import { dayjs } from '@/core/base/time'
import { entryIn, settingIn, type CompanyConfigKey } from './companyConfigKeys'
import { appStore } from './index'

/** Whose shop it is; 0 while nobody is signed in. */
export const companyId = () => appStore.state.user.userLoginInfo?.userVO?.cid ?? 0

const configs = () => appStore.state.user.companyConfigList

/** A setting of the company as it is now; a computed that asks follows it. */
export const companySetting = <K extends CompanyConfigKey>(key: K) => settingIn(configs(), key)

/** The settings that prices depend on, as getSkuPrice takes them. */
export const priceSettings = () => ({
  skuPrice: companySetting('differentSkuPrice'),
  isClientItemPriceEnabled: companySetting('clientItemPriceStatus'),
  isClientApplyPriceEnabled: companySetting('clientApplyPriceStatus')
})

/** Transfers go below zero only where the company has said so. */
export const transferMayGoNegative = () => Number(entryIn(configs(), 'saleNegativeStore')) === 1

/** The shop is no older than this day: whatever it has, it has got since. */
export const hasBegunSince = (day: Date | undefined) =>
  !dayjs(appStore.state.user.companyInfo?.createTime ?? 0).isBefore(day, 'day')

const CURRENT_STOCK_SINCE = new Date(2022, 8, 5).getTime()

/** The stock figure that is shown and checked; "" for the plain one. Older companies count what is available. */
export function stockBasis() {
  if (!companySetting('woutOrWinStore')) return ''
  const createTime = appStore.state.user.companyInfo?.createTime
  return (
    companySetting('storedNumberJudgeWay') ||
    (createTime && createTime < CURRENT_STOCK_SINCE ? 'availableNumber' : 'currentNumber')
  )
}
