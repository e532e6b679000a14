import { getPubUserListWithStore } from '@/api/account'
import {
  getCompanyConfigJson,
  type CompanyConfig,
  type CompanyInfo,
  type SettlementAccount,
  type StorehouseOption
} from '@/api/company'
import type { ConfigEntry } from '@/api/replies'
import type { Extra } from '@/api/rows'
import { getUserInfo, queryUserConfigs, type UserLoginInfo } from '@/api/session'
import { recordsIn } from '@/core/base/backend/records'
import { isSuccess, refused } from '@/core/base/backend/reply'
import { SETTLEMENT_METHOD } from '@/core/base/constants'
import { emit } from '@/core/base/events'
import { readStored } from '@/core/base/kept/storage'
import { latest } from '@/core/base/latest'
import { setLog } from '@/core/base/log'
import { isRfidWhitelisted, refreshRfidWhitelist } from '@/core/base/rfidWhitelist'
import { ServerConfig } from '@/core/base/serverConfig'
import { plainText } from '@/core/base/text'
import { timeText } from '@/core/base/time'
import { retailAccounts } from './account'
import { unlessRefused } from './unlessRefused'
import { keepText } from './keepText'
import { persistLoginUserInfo } from './loginRecord'
import { storeModule } from './typed'
import { withUnsaved } from './unsavedSettings'

/* Who is signed in, and what the company and this user have set. */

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

const keepDefaults = ({ defaultConfig }: State) => keepText('defaultConfigUser', JSON.stringify(defaultConfig))

const LAST_LOGIN = '账号沐柜星登录时间'
/** Nobody but the log waits for this, so it fails in silence. */
async function logLastLogin(realName?: string) {
  const { rows } = await getPubUserListWithStore({ pageNo: 1, realName }, { ignoreError: true, muteNetworkError: true })
  for (const person of rows ?? [])
    if (person.realName === realName && person.lastLoginTime) {
      const time = timeText(person.lastLoginTime)
      setLog('ali_7930', LAST_LOGIN, { msg: LAST_LOGIN, time })
    }
}

/** A list that was asked for before a setting was saved doesn't know of it. */
const newestConfigs = latest()

/** For work that nobody waits for: who is concerned has been told of its failure. */
const inBackground = (work: Promise<unknown>) => void work.catch(() => {})

export const user = storeModule(fresh, {
  mutations: {
    SET_USER_LOGIN_INFO(state: State, info: UserLoginInfo) {
      state.userLoginInfo = info
      ServerConfig.rfidDeviceEnabled = isRfidWhitelisted(info.userVO?.cid)
      persistLoginUserInfo(info)
    },
    SET_COMPANY_CONFIG(state: State, { company, companyConfigList }: CompanyConfig) {
      state.companyInfo = company
      state.companyConfigList = recordsIn(companyConfigList)
    },
    SET_DEFAULT_STOREHOUSE(state: State, storeHouse?: StorehouseOption) {
      state.defaultConfig.storeHouse = storeHouse ?? {}
      keepDefaults(state)
    },
    SET_DEFAULT_ACCOUNT(state: State, account?: SettlementAccount) {
      state.defaultConfig.account = account ?? {}
      keepDefaults(state)
    },
    SET_ACCOUNT_LIST: (state: State, list: SettlementAccount[]) => void (state.accountList = list),
    SET_USER_CONFIGS: (state: State, list: ConfigEntry[]) => void (state.userConfigs = list),
    /** A setting that has been saved. Before the list has been loaded there is nothing to add it to. */
    UPDATE_USER_CONFIGS(state: State, entry: ConfigEntry) {
      const configs = state.userConfigs
      const listed = configs?.find(({ configKey }) => configKey === entry.configKey)
      state.userConfigs = listed
        ? configs!.map((config) => (config === listed ? { ...config, ...entry } : config))
        : configs && [...configs, entry]
    },
    SET_TICKET_PRINTER_NAME(state: State, name: string) {
      state.ticketPrinterName = name
      keepText('ticketPrinterName', JSON.stringify(name))
    },
    SET_LABEL_PRINTER_NAME(state: State, name: string) {
      state.labelPrinterName = name
      keepText('labelPrinterName', JSON.stringify(name))
    },
    SET_REtailSN(state: State, sn?: string | null) {
      state.lhRetailSn = plainText(sn)
      keepText('lhRetailSn', state.lhRetailSn)
    },
    SET_DEVICE_MODEL(state: State, model?: string | null) {
      state.deviceModel = plainText(model)
      keepText('deviceModel', state.deviceModel)
    }
  },
  actions: {
    /**
     * Loads who is signed in, then their defaults and settings. What has been loaded until it fails stays.
     */
    async GetUserLoginInfo({ commit, dispatch }) {
      // First, so that the login can't end between the reply and the store.
      await refreshRfidWhitelist()
      const reply = await getUserInfo()
      const info = isSuccess(reply) && reply.object
      if (!info) throw refused(reply)
      commit('SET_USER_LOGIN_INFO', info)
      emit('loginSet')
      commit('SET_TICKET_PRINTER_NAME', readStored<string>('ticketPrinterName') ?? '')
      commit('SET_LABEL_PRINTER_NAME', readStored<string>('labelPrinterName') ?? '')
      inBackground(logLastLogin(info.userVO?.realName))
      inBackground(dispatch('getDefaultAccount'))
      await dispatch('getUserConfigs')
      inBackground(dispatch('GetCompanyConfigJson'))
      return info
    },
    async GetCompanyConfigJson({ commit }, silence?: Extra) {
      const reply = await unlessRefused(getCompanyConfigJson(silence))
      if (reply?.statusCode !== 1 || !reply.object) return undefined
      commit('SET_COMPANY_CONFIG', reply.object)
      return reply.object
    },
    /** The register's accounts; the first that takes cash is the default. */
    async getDefaultAccount({ commit }) {
      const accounts = recordsIn((await unlessRefused(retailAccounts(false)))?.rows)
      if (!accounts.length) return
      commit('SET_ACCOUNT_LIST', accounts)
      commit(
        'SET_DEFAULT_ACCOUNT',
        accounts.find(({ settlementMethod }) => settlementMethod === SETTLEMENT_METHOD.CASH)
      )
    },
    async getUserConfigs({ commit }, silence?: Extra) {
      const isNewest = newestConfigs()
      const reply = await unlessRefused(queryUserConfigs({ device: 2 }, silence))
      if (reply?.statusCode === 1 && isNewest()) commit('SET_USER_CONFIGS', withUnsaved(recordsIn(reply.object)))
      return reply
    },
    updateUserConfig: async ({ commit }, entry: ConfigEntry) => commit('UPDATE_USER_CONFIGS', entry)
  }
})
