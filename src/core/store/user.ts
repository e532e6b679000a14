import type { CompanyConfig, CompanyInfo, SettlementAccount, StorehouseOption } from '@/api/company'
import type { ConfigEntry } from '@/api/replies'
import type { UserLoginInfo } from '@/api/session'
import { Storage } from '@/core/base/storage'
import { storeModule } from './typed'

/* Who is signed in, and what the company and this user have set. */

/** Texts about this device, kept as plain text; old versions stored a missing one as "null". */
const plainText = (text?: string | null) => (!text || text === 'null' ? '' : text)

const fresh = () => ({
  userLoginInfo: null as UserLoginInfo | null,
  companyInfo: null as CompanyInfo | null,
  companyConfigList: null as ConfigEntry[] | null,
  /** This user's settings of this app. */
  userConfigs: null as ConfigEntry[] | null,
  /** Empty records where the user has none. */
  defaultConfig: {
    account: {} as Partial<SettlementAccount>,
    storeHouse: {} as Partial<StorehouseOption>
  },
  /** Settlement accounts that the register offers, in the backend's order. */
  accountList: [] as SettlementAccount[],
  ticketPrinterName: null as string | null,
  labelPrinterName: null as string | null,
  lhRetailSn: plainText(localStorage.getItem('lhRetailSn')),
  deviceModel: plainText(localStorage.getItem('deviceModel'))
})
type State = ReturnType<typeof fresh>

export const user = storeModule(fresh, {
  mutations: {
    SET_USER_LOGIN_INFO: (state: State, info: UserLoginInfo) => void (state.userLoginInfo = info),
    SET_COMPANY_CONFIG(state: State, { company, companyConfigList }: CompanyConfig) {
      state.companyInfo = company
      state.companyConfigList = companyConfigList
    },
    SET_DEFAULT_STOREHOUSE(state: State, storeHouse?: StorehouseOption) {
      state.defaultConfig.storeHouse = storeHouse ?? {}
      Storage.localStorage.set('defaultConfigUser', state.defaultConfig)
    },
    SET_DEFAULT_ACCOUNT(state: State, account?: SettlementAccount) {
      state.defaultConfig.account = account ?? {}
      Storage.localStorage.set('defaultConfigUser', state.defaultConfig)
    },
    SET_ACCOUNT_LIST: (state: State, list: SettlementAccount[]) => void (state.accountList = list),
    SET_USER_CONFIGS: (state: State, list: ConfigEntry[]) => void (state.userConfigs = list),
    UPDATE_USER_CONFIGS(state: State, entry: ConfigEntry) {
      const configs = state.userConfigs ?? []
      const listed = configs.findIndex(({ configKey }) => configKey === entry.configKey)
      state.userConfigs =
        listed < 0
          ? [...configs, entry]
          : configs.map((config, index) => (index === listed ? { ...config, ...entry } : config))
    },
    SET_TICKET_PRINTER_NAME(state: State, name: string) {
      state.ticketPrinterName = name
      Storage.localStorage.set('ticketPrinterName', name)
    },
    SET_LABEL_PRINTER_NAME(state: State, name: string) {
      state.labelPrinterName = name
      Storage.localStorage.set('labelPrinterName', name)
    },
    SET_REtailSN(state: State, sn?: string | null) {
      state.lhRetailSn = plainText(sn)
      localStorage.setItem('lhRetailSn', state.lhRetailSn)
    },
    SET_DEVICE_MODEL(state: State, model?: string | null) {
      state.deviceModel = plainText(model)
      localStorage.setItem('deviceModel', state.deviceModel)
    }
  }
})
