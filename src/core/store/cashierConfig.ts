import { isEqual, isPlainObject, pickBy } from 'es-toolkit'
import type { Id } from '@/api/replies'
import { SILENT, type Extra } from '@/api/rows'
import { isSuccess } from '@/core/base/backend/reply'
import { isSameId } from '@/core/base/ids'
import { Storage } from '@/core/base/kept/storage'
import { showText } from '@/core/base/messages'
import type { WipeZeroSettings } from '@/core/trade/wipeZero'
import { appStore } from './index'
import { includeAuthority } from './rights'
import { changeUserSetting, currentUserId, userSetting } from './userSettings'

/** How this user wants the register. Switches are 1 or 0. */
export interface RetailCashierConfig extends WipeZeroSettings {
  /** In the goods panel: stock figures, and the entry for goods without a code. */
  showGoodsSku: number
  showCodeless: number
  filterZeroStockGoods: number
  /** Where a typed search looks: article number, barcode, name. */
  dimensions: ('number' | 'code' | 'name')[]
  /** The amount due is rounded at settlement, to whole yuan or tenths. */
  enableWipeZero: number
  /** The account that settlement starts with; "" for none, and the one for cash as long as nobody has chosen. */
  defaultAccountId?: Id
  /** The cashier confirms that the money has been received. */
  showSalePopup: number
  payVoiceBroadcast: number
  /** After a sale: ask about the ticket, print it, or neither. */
  showPrintPopup: 'tip' | 'auto' | 'off'
  /** Carried along; the register takes these two from the company's settings. */
  orderDefaultClient: string
  orderIndividualTraveler: number
  /** 0 to 1. */
  mediaVolume: number
  goodsNameLines: number
}

const KEY = 'retailCashierConfig'

/** The account that settlement starts with, once the accounts are there. */
export const defaultAccountOf = ({ defaultAccountId: chosen }: Pick<RetailCashierConfig, 'defaultAccountId'>) =>
  appStore.state.user.accountList.find(({ id, name }) =>
    chosen === undefined ? name === '现金' : isSameId(id, chosen)
  )

const defaults = (): RetailCashierConfig => ({
  showGoodsSku: 1,
  showCodeless: 1,
  filterZeroStockGoods: 0,
  dimensions: ['number', 'code', 'name'],
  enableWipeZero: 0,
  // Without the accounts nobody knows: "" would be saved as the user's choice.
  defaultAccountId: appStore.state.user.accountList.length ? (defaultAccountOf({})?.id ?? '') : undefined,
  showSalePopup: 1,
  payVoiceBroadcast: 1,
  showPrintPopup: 'tip',
  orderDefaultClient: 'anonymous',
  orderIndividualTraveler: 1,
  mediaVolume: 1,
  goodsNameLines: 1
})

/** Older versions kept this choice on the device. It counts for records that don't know the newer one. */
const usedToPrint = () => Storage.localStorage.get('lHAutoPrinted') && includeAuthority('wholesaleOrderPrint')

/** What is stored, if anything, with its defaults filled in. */
function withDefaults(stored: Partial<RetailCashierConfig> | undefined): RetailCashierConfig {
  if (!isPlainObject(stored) || !Object.keys(stored).length) return defaults()
  return {
    ...defaults(),
    ...pickBy(stored, (value) => value !== null),
    goodsNameLines: stored.goodsNameLines === 2 ? 2 : 1,
    showPrintPopup: stored.showPrintPopup ?? (usedToPrint() ? 'auto' : 'tip')
  }
}
const getRetailCashierConfig = () => withDefaults(userSetting(KEY))

/** Sent without an answer: nobody knows what is stored of these. */
const unsure = new Set<string>()

/** Only what differs from how it was opened here is changed. */
async function onSaveUserConfig(record: RetailCashierConfig, opened = getRetailCashierConfig(), silence?: Extra) {
  const { id: userId, cid } = appStore.state.user.userLoginInfo?.userVO ?? {}
  const changes = pickBy(record, (value, field) => unsure.has(field) || !isEqual(value, opened[field]))
  const sent = Object.keys(changes)
  sent.forEach((field) => unsure.add(field))
  const reply = await changeUserSetting<Partial<RetailCashierConfig>>(
    { cid, configKey: KEY, userId, device: 2 },
    (stored) => ({ ...withDefaults(stored), ...changes }),
    silence
  )
  sent.forEach((field) => unsure.delete(field))
  return reply
}

export const CHOICE_NOT_SAVED = '您选择的收银设置未能保存，可在设置-收银设置中修改'

/** Chosen in a popup of a sale, which goes on meanwhile: a failure mustn't sound as if it were the sale's. */
async function saveBesideSale(record: RetailCashierConfig) {
  const user = currentUserId()
  const isSaved = await onSaveUserConfig(record, undefined, SILENT).then(isSuccess, () => false)
  if (!isSaved && user === currentUserId()) showText(CHOICE_NOT_SAVED)
}

export const useRetailCashierConfig = () => ({ getRetailCashierConfig, onSaveUserConfig, saveBesideSale })
