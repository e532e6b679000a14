import { recordsIn } from '@/core/base/backend/records'
import { remoteJsonConfig } from '@/core/base/backend/remoteConfig'
import { ServerConfig } from '@/core/base/serverConfig'
import { keepText } from './keepText'
import { lastingModule } from './typed'

/* Server lines: named sets of settings laid over ServerConfig, from a remote file. The choice outlives sign-out. */

export interface ServerLine {
  /** The line's key; "common" until the user picks another. */
  lineEnName: string
  lineName: string
  configList: { configKey: string; configValue: unknown }[]
}
interface LinesFile {
  items?: (ServerLine | null)[] | null
  /** Set: lines are in use. */
  isShow?: number | boolean
}

const fresh = () => ({
  domainShow: 0 as number | boolean,
  domainList: [] as ServerLine[],
  currentService: {} as Partial<ServerLine>
})
type State = ReturnType<typeof fresh>

/** A line may set any field, but not what all records are made of. */
const NOT_FIELDS = ['__proto__', 'constructor', 'prototype']

function applyServerLine(state: State, lineEnName: string) {
  const line = state.domainList.find((listed) => listed.lineEnName === lineEnName) ?? state.domainList[0]
  if (!lineEnName || !line) return
  state.currentService = line
  keepText('lineEnName', line.lineEnName)
  for (const { configKey, configValue } of recordsIn(line.configList))
    if (!NOT_FIELDS.includes(configKey)) Object.assign(ServerConfig, { [configKey]: configValue })
}

export const serverDomain = lastingModule(fresh, {
  mutations: {
    SET_DOMAIN_LIST(state: State, { items, isShow }: LinesFile) {
      state.domainList = recordsIn(items)
      state.domainShow = isShow ?? 0
      if (isShow) applyServerLine(state, localStorage.getItem('lineEnName') || 'common')
    },
    changeCurrentService: applyServerLine
  },
  actions: {
    async GetDomainList({ commit }) {
      const file = (await remoteJsonConfig<LinesFile | null>('LINESERVICEJSON')) ?? {}
      // A page in place of the file says nothing about the lines.
      if (typeof file === 'object') commit('SET_DOMAIN_LIST', file)
    },
    changeCurrentService: async ({ commit }, lineEnName: string) => commit('changeCurrentService', lineEnName)
  }
})
