import { getAllClientItems } from '@/api/members'
import { listModule } from './listModule'

/** Member categories. */
export const clientItem = listModule(
  'clientItemData',
  'getClientItem',
  'setClientItem',
  () => getAllClientItems(),
  (reply) => reply
)
