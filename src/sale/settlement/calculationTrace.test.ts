import { beforeEach, expect, test, vi, type MockInstance } from 'vitest'
import * as log from '@/core/base/log'
import {
  classifyCalcError,
  clearSubmitBlocked,
  getSlowestStep,
  logSubmitBlocked,
  measureCalcStep,
  salePromotionCalcLogEnd,
  type StepDurations
} from './calculationTrace'

let sent: MockInstance<typeof log.setLog>
beforeEach(() => void (sent = vi.spyOn(log, 'setLog').mockImplementation(() => {})))

test.each([
  [new Error('网络 timeout'), 'timeout'],
  [new Error('Network Error'), 'network'],
  [{ statusCode: 0 }, 'api'],
  ['x', 'unknown'],
  [undefined, 'unknown']
])('%o is a failure of kind %s', (error, kind) => {
  expect(classifyCalcError(error)).toBe(kind)
})

test('a failed run names the step that failed, or else the slowest', async () => {
  const run = { traceId: 3, source: 'retry' as const, begin: Date.now(), clientId: 8, cartList: [], retryCount: 1 }
  const fail = async (error: unknown) => {
    const durations: StepDurations = { getClientDetail: 300 }
    await measureCalcStep(durations, 'getOrderOffsetInfo', () => Promise.reject(error)).catch((failure) =>
      salePromotionCalcLogEnd({ ...run, durations }, { error: failure })
    )
    return sent.mock.lastCall![2]
  }
  expect(await fail(new Error('a'.repeat(200)))).toMatchObject({
    phase: 'end',
    status: 'failed',
    failStep: 'getOrderOffsetInfo',
    errorMsg: 'a'.repeat(120),
    stepDurations: { getClientDetail: 300 }
  })
  expect(await fail('x')).toMatchObject({ failStep: 'getClientDetail' })
  expect(getSlowestStep({ getClientDetail: 300, getOrderOffsetInfo: 300 })).toBe('getOrderOffsetInfo')
  expect(getSlowestStep({})).toBe('unknown')
})

test('a refused submission is recorded once, until the form was closed', () => {
  logSubmitBlocked(7, 'loading')
  logSubmitBlocked(7, 'loading')
  logSubmitBlocked(7, 'failed')
  expect(sent).toHaveBeenCalledTimes(2)
  clearSubmitBlocked(7)
  logSubmitBlocked(7, 'loading')
  expect(sent).toHaveBeenCalledTimes(3)
})
