import axios, { AxiosError, AxiosHeaders, type InternalAxiosRequestConfig } from 'axios'
import { showDialog } from 'vant'
import { beforeEach, expect, test, vi } from 'vitest'
import { version } from '../../../../package.json'
import { on } from '../events'
import { ServerConfig } from '../serverConfig'
import { sayInPassing } from '../toasts'

vi.mock('vant', async (original) => ({ ...(await original<object>()), showDialog: vi.fn() }))
vi.mock('../toasts', async (original) => ({ ...(await original<object>()), sayInPassing: vi.fn() }))

interface Answer {
  status?: number
  data?: unknown
  headers?: Record<string, string>
}
let requests: InternalAxiosRequestConfig[]
let logs: URLSearchParams[]
let answer: (request: InternalAxiosRequestConfig) => Answer | Promise<Answer>

// The wire: everything above it is the real client. The client is made when the module loads.
axios.defaults.adapter = async (config) => {
  if (config.url!.includes('/logstores/')) {
    logs.push(new URL(config.url!).searchParams)
    return { data: '', status: 200, statusText: '', headers: {}, config }
  }
  requests.push(config)
  const { status = 200, data = { statusCode: 1 }, headers = {} } = await answer(config)
  const response = { data, status, statusText: '', headers: new AxiosHeaders(headers), config }
  if (status >= 300) throw new AxiosError(`status ${status}`, 'ERR_BAD_RESPONSE', config, {}, response)
  return response
}
const { endHeaderSession, httpRequest } = await import('./request')

const URL_A = 'http://shop/a.ac'
const NO_RIGHT = '您的权限不足或者操作错误，请联系顾问处理！'
const toasts = () => vi.mocked(sayInPassing).mock.calls.map(([{ message }]) => message)
const lastSent = () => requests.at(-1)!

beforeEach(() => {
  requests = []
  logs = []
  answer = () => ({})
  endHeaderSession()
  vi.mocked(sayInPassing).mockReset()
  vi.mocked(showDialog).mockReset()
})

test.each<[status: number, body: unknown, text: string]>([
  [500, { statusCode: 5 }, '服务器开了个小差'],
  [500, { statusCode: 5, content: '库存不足' }, '库存不足'],
  [500, { statusCode: 0 }, NO_RIGHT],
  [403, { statusCode: 2 }, '操作出错'],
  [403, { statusCode: 2, content: '单据已作废' }, '单据已作废'],
  [403, { statusCode: 1401 }, NO_RIGHT],
  [403, { statusCode: 1500, content: '请先结账' }, '请先结账'],
  [404, { statusCode: 5, content: '库存不足' }, '当前网络不可用！(404)'],
  [404, { statusCode: 0, content: '找不到' }, '找不到'],
  [502, '<html>Bad Gateway</html>', NO_RIGHT],
  [500, null, NO_RIGHT]
])('status %i with %j is told as "%s"', async (status, data, text) => {
  answer = () => ({ status, data })
  await expect(httpRequest({ url: URL_A })).rejects.toMatchObject({ response: { status, data } })
  expect(toasts()).toEqual([text])
  expect(logs.map((log) => [log.get('status'), log.get('url')])).toEqual([[String(status), URL_A]])
})

test('a reply without success is the business of the caller, whatever it says', async () => {
  answer = () => ({ data: { statusCode: 1403, content: '请登录' } })
  await expect(httpRequest({ url: URL_A })).resolves.toEqual({ statusCode: 1403, content: '请登录' })
  expect([toasts(), logs, vi.mocked(showDialog).mock.calls]).toEqual([[], [], []])
})

test.each<[failure: AxiosError, text: string, type: string]>([
  [new AxiosError('Network Error', 'ERR_NETWORK', undefined, {}), '网络错误，请检查网络后重试', 'resp-error'],
  [new AxiosError('timeout exceeded'), '当前网络不可用！', 'resp-error-timeout'],
  [new AxiosError('Invalid URL'), 'Invalid URL', 'resp-error-timeout'],
  [new AxiosError(), NO_RIGHT, 'resp-error-timeout']
])('without a reply: %s', async (failure, text, type) => {
  answer = () => Promise.reject(failure)
  await expect(httpRequest({ url: URL_A, ignoreError: true })).rejects.toBe(failure)
  await expect(httpRequest({ url: URL_A, muteNetworkError: true })).rejects.toBe(failure)
  expect(toasts()).toEqual([text])
  expect(logs.map((log) => log.get('type'))).toEqual([type, type])
})

test('ignoreError silences refusals, but not the report', async () => {
  answer = () => ({ status: 500, data: { statusCode: 5 } })
  await expect(httpRequest({ url: URL_A, ignoreError: true })).rejects.toThrow()
  expect([toasts(), logs.length]).toEqual([[], 1])
  await expect(
    httpRequest({ url: 'http://shop/sale/outStoreByOneTime.ac', ignoreError: true })
  ).resolves.toBeUndefined()
  expect([toasts(), logs.length]).toEqual([[], 1])
})

test('a refused right is no fault: it is told but not reported', async () => {
  answer = () => ({ status: 500, data: { statusCode: 0, content: '权限不足' } })
  await expect(httpRequest({ url: URL_A })).rejects.toThrow()
  expect([toasts(), logs]).toEqual([['权限不足'], []])
})

test('what a request carries', async () => {
  localStorage.lhRetailSn = 'null'
  await httpRequest({ url: URL_A, method: 'post', data: { id: 1 } })
  expect(lastSent().data).toBe('{"id":1}')
  expect(lastSent().headers).toMatchObject({
    'Content-Type': 'application/json',
    'lh-referer': 'retailAppJson',
    'lh-appversion': version,
    'lh-retail-sn': ''
  })

  localStorage.lhRetailSn = 'SN1'
  await httpRequest({
    url: URL_A,
    method: 'POST',
    stringify: true,
    data: { name: '红 色&', remark: undefined, size: null, rows: [{ id: 1 }] },
    headers: { 'Content-Type': 'application/x-www-form-urlencoded' }
  })
  expect(lastSent().headers['lh-retail-sn']).toBe('SN1')
  expect(lastSent().data).toBe('name=%E7%BA%A2%20%E8%89%B2%26&size=&rows%5B0%5D%5Bid%5D=1')
})

test('session headers come from replies and go back with requests to the backend, until the session ends', async () => {
  answer = () => ({ headers: { alogin: 'A', lhsessionsid: 'S', server: 'x' } })
  await httpRequest({ url: URL_A })
  answer = () => ({ headers: { ALOGIN: '' } })
  await httpRequest({ url: URL_A })
  expect(lastSent().headers).toMatchObject({ aLogin: 'A', LHSessionSID: 'S' })
  expect(lastSent().headers.server).toBeUndefined()
  await httpRequest({ url: URL_A })
  expect(lastSent().headers).toMatchObject({ aLogin: '', LHSessionSID: 'S' })

  await httpRequest({ url: 'http://files/a.json', withCredentials: false })
  expect(lastSent().headers.LHSessionSID).toBeUndefined()

  answer = () => {
    endHeaderSession()
    return { headers: { alogin: 'old' } }
  }
  await expect(httpRequest({ url: URL_A, cache: false })).rejects.toThrow('canceled')
  expect(Object.values(ServerConfig.headerConfig).every((value) => value === null)).toBe(true)
  expect(localStorage.getItem(`request_url_cache_${URL_A}`)).toBeNull()
  expect([toasts(), logs]).toEqual([[], []])
})

test('whatever a reply tells is a text, and nothing in it is taken for an element of the page', async () => {
  const element = '{"__v_isVNode":true,"\\u005f_v_skip":true,"type":"img","props":{"onerror":"x"}}'
  answer = () => ({ status: 500, data: `{"statusCode":5,"content":${element}}` })
  await expect(httpRequest({ url: URL_A })).rejects.toThrow()
  expect(toasts()).toEqual(['{"type":"img","props":{"onerror":"x"}}'])
  answer = () => ({ data: `{"items":[{"lineName":${element}}]}` })
  const file = await httpRequest({ url: URL_A, withCredentials: false })
  expect(file).toEqual({ items: [{ lineName: { type: 'img', props: { onerror: 'x' } } }] })
})

test('codes count as numbers, as does the id of nobody, in refusals and old copies too', async () => {
  const client = { id: '9007199254740993', phone: '0', payType: 'cash', isCode: '0012' }
  const came = {
    ...client,
    levelId: '0',
    error_code: '0',
    clientPointRule: { discountState: '1', consumeEnable: '0' },
    isGift: '0'
  }
  const read = {
    ...client,
    levelId: 0,
    error_code: 0,
    clientPointRule: { discountState: 1, consumeEnable: 0 },
    isGift: 0
  }
  answer = () => ({ data: JSON.stringify({ statusCode: '1', rows: [came] }) })
  await expect(httpRequest({ url: URL_A })).resolves.toEqual({ statusCode: 1, rows: [read] })
  localStorage.setItem(`request_url_cache_${URL_A}`, JSON.stringify([came]))
  await expect(httpRequest({ url: URL_A, cache: true })).resolves.toEqual([read])
  answer = () => ({ status: 403, data: '{"statusCode":"2"}' })
  await expect(httpRequest({ url: URL_A })).rejects.toMatchObject({ response: { data: { statusCode: 2 } } })
  expect(toasts()).toEqual(['操作出错'])
})

test('a page in place of a reply is no reply', async () => {
  answer = () => ({ data: '<html>Please sign in to this network</html>' })
  const failure = await httpRequest({ url: URL_A, cache: false }).catch((error: unknown) => error)
  expect((failure as AxiosError).response).toBeUndefined()
  expect(toasts()).toEqual(['网络错误，请检查网络后重试'])
  await expect(httpRequest({ url: URL_A, responseType: 'text' })).resolves.toContain('<html>')
})

test('a kept reply is served until somebody asks anew; only successes are kept', async () => {
  const ask = (cache: boolean, data: unknown) => {
    answer = () => ({ data })
    return httpRequest<unknown>({ url: URL_A, cache })
  }
  await ask(true, { statusCode: 0 })
  await ask(true, 'not the backend')
  await ask(true, [1])
  await expect(ask(true, [2])).resolves.toEqual([1])
  expect(requests).toHaveLength(3)
  await expect(ask(false, [3])).resolves.toEqual([3])
  await expect(ask(false, { statusCode: 0 })).resolves.toEqual({ statusCode: 0 })
  await expect(ask(true, [4])).resolves.toEqual([3])
  await expect(httpRequest({ url: '', cache: true })).rejects.toThrow('url用于缓存key，不能为空')
})

test('a reply that no longer fits the storage still arrives, and the outdated copy goes', async () => {
  localStorage.setItem(`request_url_cache_${URL_A}`, '[1]')
  vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  answer = () => ({ data: [2] })
  await expect(httpRequest({ url: URL_A, cache: false })).resolves.toEqual([2])
  expect(localStorage.getItem(`request_url_cache_${URL_A}`)).toBeNull()
})

test('however many requests learn that the session is lost, the user is asked once', async () => {
  const lost = vi.fn()
  on('sessionLost', lost)
  let press = () => {}
  vi.mocked(showDialog).mockImplementation(() => new Promise((resolve) => (press = resolve as () => void)))
  const refusal = { status: 403, data: { statusCode: 1403, content: '登录已失效' } }
  const fail = (more = {}) => expect(httpRequest({ url: URL_A, ...more })).rejects.toThrow()

  answer = () => {
    endHeaderSession()
    return refusal
  }
  await fail({ ignoreError: true })
  answer = () => refusal
  await fail({ mayLackSession: true, ignoreError: true })
  expect(showDialog).not.toHaveBeenCalled()

  await fail()
  await fail({ ignoreError: true })
  expect(showDialog).toHaveBeenCalledOnce()
  expect(showDialog).toHaveBeenCalledWith(expect.objectContaining({ title: '提示', message: '登录已失效' }))
  expect(toasts()).toEqual(['登录已失效'])
  expect(lost).not.toHaveBeenCalled()

  press()
  await vi.waitFor(() => expect(lost).toHaveBeenCalledOnce())
  await fail()
  expect(showDialog).toHaveBeenCalledTimes(2)
})

test('files that never come, and that nobody waits for, leave the till its connections', async () => {
  let come = () => {}
  const silence = new Promise<void>((resolve) => (come = resolve))
  answer = async ({ url }) => {
    if (url !== URL_A) await silence
    return {}
  }
  const file = { url: 'http://shop/a.json', withCredentials: false, muteNetworkError: true }
  const files = Promise.all(Array.from({ length: 8 }, () => httpRequest(file)))
  await httpRequest({ url: URL_A })
  expect(requests.filter(({ url }) => url === file.url)).toHaveLength(2)
  come()
  await files
})
