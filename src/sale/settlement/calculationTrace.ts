import { setLog } from '@/core/base/log'
import { messageOf } from '@/core/base/text'
import { countCartSkus } from '@/core/trade/cart'
import type { CartLine } from '@/core/trade/types'
import { companyId } from '@/core/store/companySettings'

/* What the remote log learns of the calculations of offers: how long each step took, which one failed, who had to wait. */

const EVENT = 'ali_retail_sale_promotion_calc'

/** An error knows the step that it comes from; the first one to say so is right. */
export type StepError = Error & { stepName?: string }

const tag = (error: unknown, stepName: string) => {
  if (error && typeof error === 'object' && !(error as StepError).stepName) (error as StepError).stepName = stepName
  return error
}

export async function inStep<T>(stepName: string, work: () => Promise<T>): Promise<T> {
  try {
    return await work()
  } catch (error) {
    throw tag(error, stepName)
  }
}

/** Step names and the milliseconds that they took. */
export type StepDurations = Record<string, number>

export async function measureCalcStep<T>(durations: StepDurations, stepName: string, work: () => Promise<T>) {
  const begin = Date.now()
  try {
    return await inStep(stepName, work)
  } finally {
    durations[stepName] = Date.now() - begin
  }
}

export function classifyCalcError(error: unknown) {
  const message = messageOf(error)
  if (message.includes('timeout')) return 'timeout'
  if (message.includes('Network Error') || message.includes('网络')) return 'network'
  const isReply = error && typeof error === 'object' && ('response' in error || 'statusCode' in error)
  return isReply ? 'api' : 'unknown'
}

/** Of equally slow ones the last. */
export const getSlowestStep = (durations: StepDurations) =>
  Object.entries(durations).reduce((slowest, step) => (step[1] >= slowest[1] ? step : slowest), ['unknown', 0])[0]

function send(caller: string, record: () => object) {
  try {
    setLog(EVENT, '', record())
  } catch (error) {
    console.warn(`[${caller}]`, error)
  }
}

export interface CalculationRun {
  traceId: number
  source: 'toSalesForm' | 'retry'
  begin: number
  durations: StepDurations
  clientId: number | string
  cartList: CartLine[]
  retryCount: number
}

/** Once for each run that nothing has replaced. */
export function salePromotionCalcLogEnd(run: CalculationRun, failure?: { error: unknown }) {
  const { traceId, source, begin, durations, clientId, cartList, retryCount } = run
  send('salePromotionCalcLogEnd', () => ({
    phase: 'end',
    traceId,
    source,
    status: failure ? 'failed' : 'success',
    durationMs: Date.now() - begin,
    failStep: failure ? ((failure.error as StepError | undefined)?.stepName ?? getSlowestStep(durations)) : '',
    errorType: failure ? classifyCalcError(failure.error) : '',
    errorMsg: failure ? messageOf(failure.error).slice(0, 120) : '',
    ...(failure && { stepDurations: durations }),
    clientId,
    cartSkuCount: countCartSkus(cartList),
    retryCount,
    cid: companyId()
  }))
}

export type BlockedReason = 'loading' | 'failed'
const logged = new Set<string>()

/** A cashier who taps again and again is one record. */
export function logSubmitBlocked(traceId: number, blockedReason: BlockedReason) {
  const key = `${traceId}_${blockedReason}`
  if (logged.has(key)) return
  logged.add(key)
  send('logSubmitBlocked', () => ({ phase: 'submit_blocked', traceId, blockedReason }))
}

export function clearSubmitBlocked(traceId: number) {
  logged.delete(`${traceId}_loading`)
  logged.delete(`${traceId}_failed`)
}
