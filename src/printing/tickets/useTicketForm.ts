import { cloneDeep, isEqual, pick } from 'es-toolkit'
import { getUserQrcodeShops, saveUserQrcodeShops, type UserQrcodeShop } from '@/api/company'
import {
  getOnePrintTemplateMobile,
  getPrintConfigs,
  savePrintTemplateMobile,
  type ReceiptColumn,
  type ReceiptTemplate
} from '@/api/printing'
import { yesTo } from '@/core/base/backend/answer'
import { recordsIn } from '@/core/base/backend/records'
import { accepted } from '@/core/base/backend/reply'
import { Constants } from '@/core/base/constants'
import { readStored, Storage } from '@/core/base/kept/storage'
import { showFail } from '@/core/base/messages'
import { ServerConfig } from '@/core/base/serverConfig'
import { fromJson } from '@/core/base/text'
import { foldQrcodeEntries, loadShopQrCodes, saveShopQrCodes, type ShopQrcodeRecord } from '@/core/session/shopQrCodes'
import { appStore } from '@/core/store'
import { useRetailCashierConfig, type RetailCashierConfig } from '@/core/store/cashierConfig'
import { useSettingsForm } from '@/widgets/useSettingsForm'
import { qrcodeEntries, qrSettingsOf, type QrSettings } from './ticketCodes'
import { ticketFormOf, ticketTemplateOf, type TicketForm } from './ticketTemplate'

interface TicketSettings {
  columnList: ReceiptColumn[]
  template: TicketForm
  qrcodes: QrSettings
  cashierConfig: RetailCashierConfig
}

const { saleOrder } = Constants.OrderType
const { getRetailCashierConfig, onSaveUserConfig } = useRetailCashierConfig()

/** The server's address without the path of its business API. */
export const serverRoot = () => ServerConfig.webServer.replace(/\/is$/, '')

async function loadColumns() {
  const configs = await getPrintConfigs()
  // A gateway's page is no file: a new template would be saved without columns.
  if (configs && typeof configs === 'object') return recordsIn(configs[`mobilePrintTemplate.${saleOrder}`])
  showFail('获取打印配置失败')
  throw new Error('no print configuration')
}

async function loadReceiptTemplate(columns: ReceiptColumn[]) {
  const { object } = accepted(await getOnePrintTemplateMobile(saleOrder))
  return ticketFormOf(columns, object)
}

async function loadQrSettings() {
  const stored = () => readStored<ShopQrcodeRecord[]>('orderQRcode')
  if (!stored()) await loadShopQrCodes()
  return qrSettingsOf(stored())
}

async function loadCashierConfig() {
  // Defaults must not be saved over a record that hasn't arrived.
  if (!appStore.state.user.userConfigs) await appStore.dispatch('user/getUserConfigs')
  if (!appStore.state.user.userConfigs) throw new Error('no user settings')
  return getRetailCashierConfig()
}

/** How tickets look: their template, their QR codes, and whether a sale prints one at once. */
export function useTicketForm() {
  /** The cashier's settings as they were loaded, or saved last. */
  let openedConfig: RetailCashierConfig
  /** What was sent last and nobody has answered: it may be stored, and is known by ids and a version by now. */
  const unanswered: { template?: ReceiptTemplate; qrcodes?: boolean } = {}

  async function load(): Promise<TicketSettings> {
    const [columnList, qrcodes, cashierConfig] = await Promise.all([
      loadColumns(),
      loadQrSettings(),
      loadCashierConfig()
    ])
    openedConfig = cashierConfig
    return { columnList, qrcodes, cashierConfig, template: await loadReceiptTemplate(columnList) }
  }

  /** Another's template isn't taken for it: that is for the backend to refuse. */
  async function followTemplate({ columnList, template }: TicketSettings, sent: ReceiptTemplate) {
    const stored = await loadReceiptTemplate(columnList)
    const known = pick(stored, ['id', 'optimisticLockVersion'])
    if (isEqual(stored, { ...ticketFormOf(columnList, sent), ...known })) Object.assign(template, known)
  }

  /** This save and the next say what the backend has against it, if anything. */
  async function saveReceiptTemplate(settings: TicketSettings) {
    const { columnList, template } = settings
    if (unanswered.template) await followTemplate(settings, unanswered.template)
    unanswered.template = ticketTemplateOf(template, columnList)
    const { statusCode, content } = await savePrintTemplateMobile(unanswered.template)
    unanswered.template = undefined
    if (statusCode !== 1) return content || '保存打印数据失败'
    // The next save replaces what this one has made of it.
    await loadReceiptTemplate(columnList).then(
      (stored) => (settings.template = stored),
      () => void form.load(load)
    )
    return undefined
  }

  async function saveQrCodes(settings: TicketSettings) {
    const { qrcodes } = settings
    if (!qrcodes.codes) return '保存失败请到管理端app添加二维码'
    // A new code would be there twice.
    if (unanswered.qrcodes) saveShopQrCodes(await getUserQrcodeShops())
    const stored = fromJson<UserQrcodeShop[]>(Storage.localStorage.get('mulQrcodeData')) ?? []
    const entries = qrcodeEntries(qrcodes, stored, serverRoot())
    unanswered.qrcodes = true
    const { statusCode, object } = await saveUserQrcodeShops({ qrcodeShops: JSON.stringify(entries), type: 1 })
    unanswered.qrcodes = false
    if (statusCode !== 1) return '保存失败！'
    foldQrcodeEntries(recordsIn(object))
    settings.qrcodes = await loadQrSettings()
    return undefined
  }

  /** Nobody waits for it, so only a failure is worth a word of its own. The next save sends again what was refused. */
  async function saveCashierConfig({ cashierConfig }: TicketSettings) {
    const before = openedConfig
    openedConfig = cloneDeep(cashierConfig)
    if (!(await yesTo(onSaveUserConfig(cashierConfig, before), '开单立即打印保存失败'))) openedConfig = before
  }

  async function saveAll(settings: TicketSettings) {
    void saveCashierConfig(settings)
    const faults: string[] = []
    const saves = [saveReceiptTemplate(settings), saveQrCodes(settings)].map((save) =>
      save.then((fault) => void (fault && faults.push(fault)))
    )
    await Promise.allSettled(saves)
    // A request that fails has told so itself.
    if (!faults.length) await Promise.all(saves)
    return { statusCode: faults.length ? 0 : 1, content: faults[0] }
  }

  const form = useSettingsForm<TicketSettings>({
    send: saveAll,
    saved: () => {},
    successText: '保存成功'
  })
  return { form, load: () => form.load(load) }
}
