import { getAllClientItems, type MemberCategory } from '@/api/members'
import { latest } from '@/core/base/latest'
import { listFrom } from './listFrom'
import { storeModule } from './typed'

const fresh = () => ({ clientItemData: [] as MemberCategory[] })
type State = ReturnType<typeof fresh>

/** A list that was asked for before a category was saved or deleted doesn't know of it. */
const newest = latest()

/** Member categories. */
export const clientItem = storeModule(fresh, {
  mutations: { getClientItem: (state: State, rows: MemberCategory[]) => void (state.clientItemData = rows) },
  actions: {
    async setClientItem({ commit }) {
      const isNewest = newest()
      const reply = await getAllClientItems()
      const rows = listFrom(reply, reply)
      if (rows && isNewest()) commit('getClientItem', rows)
    }
  }
})
