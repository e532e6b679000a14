import { storeModule } from './typed'

/* The side menu and its tip. Sign-out leaves both as they are: resetting does nothing. */

const fresh = () => ({
  /** The menu is folded away. */
  sidebar: false,
  /** The tip that points to the account page shows. */
  showPopover: false
})
type State = ReturnType<typeof fresh>

export const nav = storeModule(fresh, {
  mutations: {
    RESET_STATE: () => {},
    SET_SIDEBAR: (state: State) => void (state.sidebar = !state.sidebar),
    SET_ISSHOW: (state: State, shown: boolean) => void (state.showPopover = shown)
  },
  actions: {
    setSideBarShow: async ({ commit }) => commit('SET_SIDEBAR'),
    setAccountTip: async ({ commit }, shown: boolean) => commit('SET_ISSHOW', shown)
  }
})
