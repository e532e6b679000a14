import type { AxiosAdapter, AxiosStatic } from 'axios'
import { afterEach, expect, test, vi } from 'vitest'
import * as messages from '@/core/base/messages'
import { Storage } from '@/core/base/storage'

/** The service listens on one port; every other one refuses. It may drop the connection once it has the job. */
const service = vi.hoisted(() => ({ port: 0, asked: [] as string[], body: '', hangs: false, drops: false }))
vi.mock('axios', async (original) => {
  const axios = (await original<{ default: AxiosStatic }>()).default
  const adapter: AxiosAdapter = async (config) => {
    const { port, pathname } = new URL(config.url!)
    service.asked.push(port + pathname)
    service.body = config.data
    if (service.hangs) await new Promise(() => {})
    if (Number(port) !== service.port) throw new Error('refused')
    if (service.drops) config.onUploadProgress?.({} as never)
    if (service.drops) throw new Error('dropped')
    return { data: { printers: ['A'] }, status: 200, statusText: '', headers: {}, config }
  }
  return { default: { ...axios, create: () => axios.create({ adapter }) } }
})
const { getLocalPrinters, printByLocalService } = await import('./localPrintClient')
afterEach(() => void vi.useRealTimers())

test.each([
  ['starts where it last answered, and goes round', 1, 8900, ['8902', '8903', '8900'], 0],
  ['takes the first port for a number that makes no sense', 7, 8900, ['8900'], 0],
  ['asks the last port too', 0, 8903, ['8900', '8902', '8903'], 2]
])('%s', async (_, remembered, port, asked, kept) => {
  Storage.localStorage.set('localPrintPointIndex', remembered)
  Object.assign(service, { port, asked: [] })
  await printByLocalService('ticket')
  expect(service.asked).toEqual(asked.map((each) => `${each}/print`))
  expect(JSON.parse(service.body)).toEqual({ printerName: 'LH-T80S 票据打印机', content: 'ticket' })
  expect(Storage.localStorage.get('localPrintPointIndex')).toBe(kept)

  Storage.localStorage.set('localPrintPointIndex', remembered)
  await expect(getLocalPrinters()).resolves.toEqual({ printers: ['A'] })
  expect(Storage.localStorage.get('localPrintPointIndex')).toBe(kept)
})

test('where no port answers, the user is told and may choose a printer', async () => {
  const showText = vi.spyOn(messages, 'showText').mockImplementation(() => {})
  window.handleOpenPrintDialog = vi.fn()
  Object.assign(service, { port: 0, asked: [] })
  await expect(printByLocalService('ticket')).rejects.toThrow('refused')
  await expect(getLocalPrinters()).rejects.toThrow('refused')
  expect(service.asked).toHaveLength(6)
  expect(showText.mock.calls).toEqual([['所有端口都打印失败'], ['所有端口无法获取打印机']])
  expect(window.handleOpenPrintDialog).toHaveBeenCalledOnce()
})

test('what may have been printed is sent to no other port', async () => {
  window.handleOpenPrintDialog = vi.fn()
  Object.assign(service, { port: 8902, asked: [], drops: true })
  await expect(printByLocalService('ticket', 0)).rejects.toThrow('打印中断，可能已经打印，请核对后再补打')
  expect(service.asked).toEqual(['8900/print', '8902/print'])
  expect(window.handleOpenPrintDialog).not.toHaveBeenCalled()
  service.drops = false
})

test('a service that hangs doesn’t keep the user waiting for its list; a print is told, but not sent twice', async () => {
  vi.useFakeTimers()
  vi.spyOn(messages, 'showText').mockImplementation(() => {})
  const showFail = vi.spyOn(messages, 'showFail').mockImplementation(() => {})
  Object.assign(service, { hangs: true, asked: [] })
  void printByLocalService('ticket')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(service.asked).toHaveLength(1)
  expect(showFail).toHaveBeenCalledExactlyOnceWith('打印服务没有响应，请检查打印机')

  const list = expect(getLocalPrinters()).rejects.toThrow()
  await vi.advanceTimersByTimeAsync(30_000)
  await list
})
