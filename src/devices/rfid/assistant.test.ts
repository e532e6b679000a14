import axios, { AxiosError } from 'axios'
import { beforeEach, expect, test, vi } from 'vitest'
import { writeStored } from '@/core/base/kept/storage'
import { callAssistant, fetchScanData, getAssistantWsUrl, isScanOpened } from './assistant'

/** What answers on which port; a missing one refuses the connection. */
let ports: Record<string, unknown>
let asked: string[]
axios.defaults.adapter = async (config) => {
  const { port, pathname } = new URL(config.url!)
  asked.push(port + pathname)
  if (!(port in ports)) throw new AxiosError('Network Error', 'ERR_NETWORK', config)
  const data = ports[port]
  if (data instanceof Error) throw data
  return { data, status: 200, statusText: '', headers: {}, config }
}

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  // Forgets the port of the test before.
  ports = {}
  vi.advanceTimersByTime(60_000)
  await callAssistant('status')
  asked = []
})

test('the port is looked for once, and again when nobody answers there any more', async () => {
  ports = { 8080: '<html>', 18080: { scanOpened: true } }
  await expect(callAssistant('scanstart')).resolves.toMatchObject({ ok: true, httpPort: '18080', portSource: 'probe' })
  await Promise.all([callAssistant('scanstop'), callAssistant('scandata')])
  expect(asked).toEqual(['8080/status', '18080/status', '18080/scanstart', '18080/scanstop', '18080/scandata'])

  ports = { 8080: { title: '石雀扫描助手' } }
  await expect(callAssistant('status')).resolves.toMatchObject({ ok: false, errKind: 'not_reachable', raw: null })
  await expect(callAssistant('status')).resolves.toMatchObject({ ok: true, httpPort: '8080' })
})

test('another program on the port is taken for it for a while, then the search begins anew', async () => {
  ports = { 8080: {} }
  await Promise.all([callAssistant('status'), callAssistant('status')])
  expect(asked).toEqual(['8080/status', '18080/status', '8080/status', '8080/status'])
  vi.advanceTimersByTime(15_000)
  ports = { 8080: {}, 18080: { scanOpen: null } }
  await expect(callAssistant('status')).resolves.toMatchObject({ httpPort: '18080' })
})

test('a device can be told where it is', async () => {
  writeStored('rfidDebugConfig', { httpPort: '9000', host: '10.0.0.5', protocol: 'https' })
  await expect(callAssistant('status')).resolves.toMatchObject({ errKind: 'not_reachable', portSource: 'stored' })
  expect(asked).toEqual(['9000/status'])
  expect(getAssistantWsUrl()).toBe('wss://10.0.0.5:8183/')
  writeStored('rfidDebugConfig', undefined)
})

test.each([
  [{ success: false }, { ok: false, errKind: 'biz_fail', errMsg: '助手返回 success=false' }],
  [
    { success: false, msg: '未连接' },
    { ok: false, errMsg: '未连接' }
  ],
  ['done', { ok: true, raw: 'done' }],
  [new Error('timeout of 20000ms exceeded'), { ok: false, errKind: 'timeout' }],
  [new AxiosError('500', '', undefined, {}, { status: 500 } as never), { ok: false, errKind: 'http_error' }]
])('a reply of %o', async (reply, expected) => {
  ports = { 1: reply }
  await expect(callAssistant('scanstop', { httpPort: '1' })).resolves.toMatchObject(expected)
})

test('tags come as a list or not at all; the first word on the reader counts', async () => {
  ports = { 1: { data: { epc: 'E' } } }
  await expect(fetchScanData({ httpPort: '1' })).resolves.toMatchObject({ ok: true, list: [] })
  const replies = [{ scanOpened: null, scanOpen: true }, { scanOpend: true }, { title: '扫描助手' }, 'open']
  expect(replies.map(isScanOpened)).toEqual([false, true, false, false])
})
