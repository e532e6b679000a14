import { getByViewOtherComStore } from '@/api/company'
import { listModule } from './listModule'

/** The shops whose data this user may see. */
export const comStore = listModule(
  'allComstore',
  'SET_ALL_COMSTORE_LIST',
  'getAllComstoreList',
  () => getByViewOtherComStore(),
  (reply) => reply?.object
)
