import { beforeEach, expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/base/backend/request'
import { readStored, writeStored } from '@/core/base/kept/storage'
import { showText } from '@/core/base/messages'
import { ServerConfig } from '@/core/base/serverConfig'
import { dayjs } from '@/core/base/time'
import { appStore } from '@/core/store'
import { drainRfidReportQueue } from './reportQueue'
import { reportRfidUnicodes } from './reports'

vi.mock('@/core/base/backend/request', async (original) => ({ ...(await original<object>()), httpRequest: vi.fn() }))
vi.mock('@/core/base/messages', async (original) => ({ ...(await original<object>()), showText: vi.fn() }))
vi.mock('@/core/base/log')

let sent: { url: string; data: Record<string, unknown> }[]
let answer: (url: string, data: Record<string, unknown>) => unknown
const offline = () => Promise.reject(new Error('timeout of 30000ms exceeded'))
const numbers = () => sent.map(({ data }) => data.thirdNum)
const waiting = () =>
  (readStored<{ thirdNum: string; attempts: number }[]>('rfidReportRetryQueue') ?? []).map(
    ({ thirdNum, attempts }) => `${thirdNum} ${attempts}`
  )
const signIn = (cid: number) => {
  appStore.commit('user/SET_USER_LOGIN_INFO', { userVO: { id: 1, cid } } as never)
  ServerConfig.rfidDeviceEnabled = true
}
const tag = (skuCode: string, no: number) => ({ skuCode, unicode: `${skuCode}-${no}` })
const sell = (orderSn: string) => reportRfidUnicodes('sale', orderSn, [tag('A', 1)])

beforeEach(() => {
  localStorage.clear()
  sent = []
  answer = () => ({ statusCode: 1 })
  ServerConfig.cloudServer = 'https://cloud'
  signIn(1)
  vi.mocked(showText).mockClear()
  vi.mocked(httpRequest).mockImplementation(async ({ url, data }) => {
    sent.push({ url, data: data as never })
    return answer(url, data as never) as never
  })
})

test('a sale is told by SKU and by piece', async () => {
  const tags = [tag('A', 1), tag('B', 1), tag('A', 2), { skuCode: '', unicode: 'U' }, { skuCode: 'C', unicode: '' }]
  await expect(reportRfidUnicodes('sale', 'LS001', tags)).resolves.toMatchObject({ ok: true })
  const unicodes = [tag('A', 1), tag('B', 1), tag('A', 2)]
  expect(sent).toEqual([
    {
      url: 'https://cloud/ths/retail/qz/b2cOrderSave.ac',
      data: {
        shopCode: 'CK01',
        thirdNum: 'DLS001',
        docDate: dayjs().format('YYYY-MM-DD'),
        sourceType: 'BJ',
        prods: [
          { skuCode: 'A', qty: 2, priceStrategy: 'D' },
          { skuCode: 'B', qty: 1, priceStrategy: 'D' }
        ],
        unicodes
      }
    }
  ])
  await expect(reportRfidUnicodes('sale', 'LS002', tags.slice(3))).resolves.toMatchObject({ errKind: 'no-unicodes' })
  expect(sent).toHaveLength(1)
})

test('a refund needs the company’s code, which is asked for once', async () => {
  answer = () => ({ statusCode: 0 })
  writeStored('rfidOpenApi', { whCode: '' })
  await expect(reportRfidUnicodes('refund', 'TH1', [tag('A', 1)])).resolves.toMatchObject({
    message: '缺少配置：isCode,delivWhCode,rcvWhCode'
  })
  writeStored('rfidOpenApi', {})
  answer = (url) => ({ statusCode: 1, object: url.endsWith('reportCodes.ac') ? { isCode: ' X7 ' } : null })
  for (const orderSn of ['TH2', 'TH3']) await reportRfidUnicodes('refund', orderSn, [tag('A', 1)])
  expect(sent.filter(({ url }) => url.endsWith('reportCodes.ac'))).toHaveLength(2)
  expect(sent.at(-1)).toMatchObject({
    url: 'https://cloud/ths/retail/qz/drpCredirSave.ac',
    data: { thirdNum: 'DTH3', isCode: 'X7', rcvWhCode: 'CK01', prods: [{ skuCode: 'A', planQty: 1 }] }
  })
})

test('what older versions have left on the device is mended; no secret stays there', async () => {
  const old = {
    base: '/shiqueApi/x',
    consumePath: '/api/open/api/sell',
    isCode: 'RID01',
    pswd: 'secret',
    shopCode: 'S9'
  }
  writeStored('rfidOpenApi', old)
  await sell('1')
  expect(sent[0]).toMatchObject({ url: 'https://cloud/ths/retail/qz/b2cOrderSave.ac', data: { shopCode: 'S9' } })
  expect(readStored('rfidOpenApi')).toMatchObject({
    base: '',
    isCode: '',
    consumePath: '/b2cOrderSave.ac',
    shopCode: 'S9'
  })
  expect(localStorage.getItem('rfidOpenApi')).not.toContain('secret')
})

test.each([
  ['is lost', offline, ['D1 0']],
  ['comes from a gateway', () => '<html>', ['D1 0']],
  ['is refused', () => ({ statusCode: 0, content: '单号重复' }), []]
])('a report that %s', async (_, reply, left) => {
  answer = reply
  await expect(sell('1')).resolves.toMatchObject({ ok: false })
  await sell('1')
  expect(waiting()).toEqual(left)
  expect(vi.mocked(showText)).toHaveBeenCalledTimes(left.length)
})

test('waiting reports go out with the next one that arrives, in their order, and by their own company only', async () => {
  answer = offline
  await sell('1')
  signIn(2)
  await sell('1')
  await sell('2')
  expect(waiting()).toEqual(['D1 0', 'D1 0', 'D2 0'])

  answer = (_, { thirdNum }) => (thirdNum === 'D2' ? offline() : { statusCode: 1 })
  sent = []
  await drainRfidReportQueue()
  expect([numbers(), waiting()]).toEqual([
    ['D1', 'D2'],
    ['D1 0', 'D2 1']
  ])
  signIn(1)
  answer = () => ({ statusCode: '1' })
  await sell('3')
  await vi.waitFor(() => expect(waiting()).toEqual(['D2 1']))
})

test('a report that never arrives doesn’t hold up the others for ever; one queued meanwhile stays', async () => {
  answer = offline
  for (const orderSn of ['1', '2']) await sell(orderSn)
  for (let attempt = 1; attempt < 5; attempt++) await drainRfidReportQueue()
  expect(waiting()).toEqual(['D1 4', 'D2 0'])
  let arrive: (reply: object) => void
  answer = (_, { thirdNum }) =>
    thirdNum === 'D2' ? new Promise((resolve) => (arrive = resolve)) : Promise.reject(new Error('offline'))
  const drained = drainRfidReportQueue()
  await vi.waitFor(() => expect(numbers().at(-1)).toBe('D2'))
  await sell('3')
  arrive!({ statusCode: 1 })
  await drained
  expect(waiting()).toEqual(['D3 0'])
})
