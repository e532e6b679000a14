import { setErrorAliLog } from '@/core/base/log'
import { companyId } from '@/core/store/companySettings'

export const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error))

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
