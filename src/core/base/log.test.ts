import axios from 'axios'
import { beforeEach, expect, test, vi } from 'vitest'
import { refused } from './backend/reply'
import { logAbout, reportError, reportErrorsOutside, setAliLog, setErrorAliLog } from './log'

const addresses: string[] = []
let answered: Promise<unknown> | undefined
let timeout: number | undefined
// As the log store gets it, the query that the client builds included.
axios.defaults.adapter = async (config) => {
  addresses.push(axios.getUri(config))
  timeout = config.timeout
  await answered
  return { data: '', status: 200, statusText: '', headers: {}, config }
}
const record = async () => {
  await vi.waitFor(() => expect(addresses).toHaveLength(1))
  return new URL(addresses.pop()!)
}
beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2024, 2, 5, 8, 4, 9), toFake: ['Date'] })
  logAbout(() => undefined)
})

test('an error record says who, where and when; every value arrives as it was', async () => {
  setErrorAliLog()
  const before = await record()
  expect(before.pathname).toBe('/logstores/log_store_tracking/track')
  expect(Object.fromEntries(before.searchParams)).toMatchObject({
    APIVersion: '0.6.0',
    cid: '0',
    userId: '',
    type: 'componentError',
    app: 'retailAppRun',
    isIpad: 'false',
    device: navigator.userAgent,
    timestamp: '2024年03月05日 08:04:09'
  })
  expect(before.searchParams.has('params')).toBe(false)

  logAbout(() => ({ id: 7, cid: 1001 }))
  setErrorAliLog('rfid-sale', { errMsg: '50% & #1' })
  expect(Object.fromEntries((await record()).searchParams)).toMatchObject({
    cid: '1001',
    userId: '7',
    type: 'rfid-sale',
    params: '{"errMsg":"50% & #1"}'
  })
})

test('an event record', async () => {
  await setAliLog('ali_7930', { msg: 'a&b' })
  expect(Object.fromEntries((await record()).searchParams)).toMatchObject({
    userId: '0',
    cid: '0',
    shellVersion: 'N/A',
    topic: 'ali_7930',
    log: '{"msg":"a&b"}',
    timestamp: encodeURIComponent('2024年03月05日 08:04:09')
  })
})

test('errors that nobody caught, whatever was thrown', async () => {
  reportError(new Error('坏了'), 'render')
  const { searchParams } = await record()
  expect([searchParams.get('info'), searchParams.get('type')]).toEqual(['render', 'componentError'])
  expect(JSON.parse(searchParams.get('data')!)).toMatchObject({ onerror: 'is-onerror-event', msg: '坏了' })
  reportError(undefined)
  expect(JSON.parse((await record()).searchParams.get('data')!)).toMatchObject({ msg: null, error: null })
})

test('errors outside of components, each once; not what says nothing, nor how requests end', async () => {
  reportErrorsOutside()
  const happen = (type: string, what: object) => window.dispatchEvent(Object.assign(new Event(type), what))
  const inComponent = new Error('in a component')
  reportError(inComponent, 'setup function')
  await record()
  const late = new Error('late')
  const unanswered = Object.assign(new Error('Network Error'), { isAxiosError: true })
  const refusal = refused({ statusCode: 7, content: '会员13800000000已停用' })
  happen('error', { error: null, message: 'ResizeObserver loop completed with undelivered notifications.' })
  for (const reason of [undefined, 'cancel', unanswered, refusal, inComponent, late, late])
    happen('unhandledrejection', { reason })
  expect((await record()).searchParams.get('data')).toContain('late')
  // While the log store is out of reach, it isn't told: it is when the same happens again.
  const inTimer = new Error('in a timer')
  answered = Promise.reject(new Error('no network'))
  happen('error', { error: inTimer })
  await record()
  answered = undefined
  await vi.waitFor(() => {
    happen('error', { error: inTimer })
    expect(addresses).toHaveLength(1)
  })
  expect((await record()).searchParams.get('data')).toContain('in a timer')
})

test('a log store that never answers has two requests, for some seconds; the other records wait', async () => {
  let answer = () => {}
  answered = new Promise<void>((resolve) => (answer = resolve))
  for (const type of ['one', 'two', 'three']) setErrorAliLog(type)
  await vi.waitFor(() => expect(addresses).toHaveLength(2))
  expect(timeout).toBe(8000)
  answer()
  await vi.waitFor(() => expect(addresses).toHaveLength(3))
  expect(addresses.map((address) => new URL(address).searchParams.get('type'))).toEqual(['one', 'two', 'three'])
})
