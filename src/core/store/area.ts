import { getAllArea, type Area } from '@/api/content'
import { listFrom } from './listFrom'
import { lastingModule } from './typed'

/* The country's provinces, cities and districts: the same for every company, so sign-out leaves them. */

const fresh = () => ({ allAreaList: [] as Area[], provinceList: [] as Area[] })
type State = ReturnType<typeof fresh>

export const area = lastingModule(fresh, {
  mutations: {
    SET_AREA_LIST: (state: State, list: Area[]) => void (state.allAreaList = list),
    SET_PROVINCE_LIST: (state: State, list: Area[]) => void (state.provinceList = list)
  },
  actions: {
    async getAllArea({ commit }) {
      const reply = await getAllArea()
      const areas = listFrom(reply, reply)
      if (!areas) return
      commit('SET_AREA_LIST', areas)
      commit(
        'SET_PROVINCE_LIST',
        areas.filter(({ pid }) => String(pid) === '0')
      )
    }
  }
})
