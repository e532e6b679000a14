import { uniqBy } from 'es-toolkit'
import { appStore } from '@/core/store'

/** Where new goods may have stock: each warehouse once, also where several shops use it. */
export const storehousesInUse = () =>
  uniqBy(
    appStore.state.storehouse.allStorehouseList
      .filter(({ status }) => status === 1)
      .map(({ id, val, name, text }) => ({ id: id ?? val, name: name ?? text })),
    ({ id }) => String(id)
  )
