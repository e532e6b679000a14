import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import * as messages from '@/core/base/messages'
import { startAttempt } from './attempts'
import { DISCONNECTED, send, PRINT_TIMED_OUT } from './sending'

vi.mock('@/core/base/log')
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

type Happening = [ms: number, what: 'sent' | 'refused' | 'disconnected' | 'newer job']

test.each<[name: string, happenings: Happening[], outcome: string, told: string]>([
  ['the data goes out', [[100, 'sent']], 'done', ''],
  ['the plugin refuses it', [[100, 'refused']], 'failed', `alert ${PRINT_TIMED_OUT}`],
  ['nothing answers', [], 'failed', `alert ${PRINT_TIMED_OUT}`],
  ['an answer after the limit changes nothing', [[10_100, 'sent']], 'failed', `alert ${PRINT_TIMED_OUT}`],
  [
    'the printer drops out, and its plugin then says so too',
    [
      [100, 'disconnected'],
      [200, 'refused']
    ],
    'failed',
    `alert ${DISCONNECTED}`
  ],
  [
    'it drops out while the paper may still be moving',
    [
      [100, 'sent'],
      [1100, 'disconnected']
    ],
    'done',
    `toast ${DISCONNECTED}`
  ],
  [
    'it is switched off later',
    [
      [100, 'sent'],
      [2100, 'disconnected']
    ],
    'done',
    ''
  ],
  [
    'a job that is no longer the newest fails in passing, and leaves the printer to the newer one',
    [
      [100, 'newer job'],
      [200, 'refused']
    ],
    'failed',
    `toast ${PRINT_TIMED_OUT}, printer kept`
  ]
])('%s', async (_, happenings, outcome, told) => {
  const words: string[] = []
  const firstLine = (text?: string) => text!.split('\n')[0]
  vi.spyOn(messages, 'showFail').mockImplementation((text) => void words.push(`toast ${firstLine(text)}`))
  vi.spyOn(messages, 'showAlert').mockImplementation((text, read) => {
    words.push(`alert ${firstLine(text)}`)
    read?.()
  })
  const forgetPrinter = vi.fn()
  let lose = () => {}
  const after = (what: Happening[1]) => {
    const found = happenings.find(([, happening]) => happening === what)
    return new Promise<void>((resolve) => found && setTimeout(resolve, found[0]))
  }
  void after('disconnected').then(() => lose())
  void after('newer job').then(() => startAttempt({}))

  const ending = send(
    {
      deviceType: 'printer',
      transmit: () =>
        Promise.race([after('sent'), after('refused').then(() => Promise.reject(new Error('out of paper')))]),
      onDisconnect: (lost) => {
        lose = lost
        return () => (lose = () => {})
      },
      watchFor: 1500,
      forgetPrinter
    },
    startAttempt({})
  ).then(
    () => 'done',
    () => 'failed'
  )
  await vi.runAllTimersAsync()
  expect(await ending).toBe(outcome)
  expect(words.join() + (words.length && !forgetPrinter.mock.calls.length ? ', printer kept' : '')).toBe(told)
})
