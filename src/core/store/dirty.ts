import { routeNames, type RouteName } from '@/core/base/pages/routes'
import { storeModule } from './typed'

/* Pages that have yet to load, since the layout was set up or something has changed. A page that shows with its name here loads and takes it out. */

const fresh = () => ({ refreshRouteList: routeNames() })
type State = ReturnType<typeof fresh>

export const dirty = storeModule(fresh, {
  mutations: {
    /** Something has changed that this page will show. */
    ADD_REFRESH_ROUTE(state: State, name: RouteName) {
      if (!state.refreshRouteList.includes(name)) state.refreshRouteList = [...state.refreshRouteList, name]
    },
    REMOVE_REFRESH_ROUTE(state: State, name: RouteName) {
      state.refreshRouteList = state.refreshRouteList.filter((listed) => listed !== name)
    }
  }
})
