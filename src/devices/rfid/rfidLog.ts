import { setErrorAliLog } from '@/core/base/log'
import { messageOf } from '@/core/base/text'
import { companyId } from '@/core/store/companySettings'

/** Records what became of a step; an error is cut to what tells it from others. */
export const rfidLog =
  (type: string) =>
  (action: string, { errMsg, ...fields }: Record<string, unknown> = {}) =>
    setErrorAliLog(type, {
      action,
      cid: companyId(),
      ...fields,
      ...(errMsg === undefined ? {} : { errMsg: messageOf(errMsg).slice(0, 200) })
    })
export type RfidLog = ReturnType<typeof rfidLog>
