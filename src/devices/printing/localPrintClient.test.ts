import type { AxiosAdapter, AxiosStatic } from 'axios'
import { afterEach, expect, test, vi } from 'vitest'
import { Storage } from '@/core/base/kept/storage'
import * as messages from '@/core/base/messages'

/**
 * The service listens on one port; another program may answer on a second one, every other refuses. It may drop the
 * connection once it has the job.
 */
const service = vi.hoisted(() => ({
  port: 0,
  otherProgram: 0,
  /** A second print service, which has another backend's jobs. */
  unknowing: 0,
  silent: 0,
  asked: [] as string[],
  body: '',
  hangs: false,
  drops: false
}))
vi.mock('axios', async (original) => {
  const axios = (await original<{ default: AxiosStatic }>()).default
  const adapter: AxiosAdapter = async (config) => {
    const { port, pathname } = new URL(config.url!)
    service.asked.push(port + pathname)
    const answer = (data: unknown) => ({ data, status: 200, statusText: '', headers: {}, config })
    if (Number(port) === service.otherProgram) return answer('<html>')
    const isPrint = pathname === '/print'
    if (isPrint) service.body = config.data
    if (Number(port) === service.silent || (isPrint && service.hangs)) await new Promise(() => {})
    if (Number(port) === service.unknowing) {
      if (!isPrint) return answer({ printers: ['B'] })
      config.onUploadProgress?.({} as never)
      throw Object.assign(new Error('unknown'), { isAxiosError: true, response: { ...answer(''), status: 404 } })
    }
    if (Number(port) !== service.port) throw new Error('refused')
    if (isPrint && service.drops) config.onUploadProgress?.({} as never)
    if (isPrint && service.drops) throw new Error('dropped')
    return answer({ printers: ['A'] })
  }
  return { default: { ...axios, create: () => axios.create({ adapter }) } }
})
const { getLocalPrinters, printByLocalService, Unreached } = await import('./localPrintClient')
afterEach(() => void vi.useRealTimers())

/** Ports that were given a job. */
const jobs = () => service.asked.filter((each) => each.endsWith('/print')).map((each) => Number.parseInt(each))

test.each([
  ['the last one', 0, 8903, 0, 2],
  ['also when it remembers a port that makes no sense', 7, 8900, 0, 0],
  ['and no other program', 0, 8902, 8900, 1]
])('jobs go to the port that lists printers: %s', async (_, remembered, port, otherProgram, kept) => {
  Storage.localStorage.set('localPrintPointIndex', remembered)
  Object.assign(service, { port, otherProgram, asked: [] })
  await printByLocalService('ticket')
  expect(jobs()).toEqual([port])
  expect(JSON.parse(service.body)).toEqual({ printerName: 'LH-T80S 票据打印机', content: 'ticket' })
  expect(Storage.localStorage.get('localPrintPointIndex')).toBe(kept)
  await expect(getLocalPrinters()).resolves.toEqual({ printers: ['A'] })
})

test('where no port answers, nothing is printed; once it does, the next job finds it', async () => {
  const showText = vi.spyOn(messages, 'showText').mockImplementation(() => {})
  Object.assign(service, { port: 0, otherProgram: 8900, asked: [] })
  await expect(printByLocalService('ticket')).rejects.toThrow(Unreached)
  await expect(getLocalPrinters()).rejects.toThrow()
  expect(showText.mock.calls).toEqual([['所有端口无法获取打印机']])
  Object.assign(service, { port: 8903, asked: [] })
  await printByLocalService('ticket')
  expect(jobs()).toEqual([8903])
})

test('a service that doesn’t know the job has printed nothing: the next one is asked', async () => {
  Object.assign(service, { port: 8903, otherProgram: 0, unknowing: 8900, asked: [] })
  await printByLocalService('ticket', 0)
  expect(jobs()).toEqual([8900, 8903])
  Object.assign(service, { port: 0, asked: [] })
  await expect(printByLocalService('ticket')).rejects.toThrow(Unreached)
  expect(jobs()).toEqual([8900])
  service.unknowing = 0
})

test('what may have been printed is sent to no other port', async () => {
  Object.assign(service, { port: 8902, asked: [], drops: true })
  await expect(printByLocalService('ticket')).rejects.toThrow('打印中断，可能已经打印，请核对后再补打')
  expect(jobs()).toEqual([8902])
  service.drops = false
})

test('a service that hangs is told; the next job goes to the one that was started anew, the same isn’t sent twice', async () => {
  vi.useFakeTimers()
  const showFail = vi.spyOn(messages, 'showFail').mockImplementation(() => {})
  Object.assign(service, { port: 8902, otherProgram: 0, hangs: true, asked: [] })
  const job = expect(printByLocalService('ticket')).rejects.toThrow('可能已经打印')
  await vi.advanceTimersByTimeAsync(31_000)
  expect(showFail).toHaveBeenCalledExactlyOnceWith('打印服务没有响应，请检查打印机')
  Object.assign(service, { port: 8903, silent: 8902, hangs: false })
  await printByLocalService('next')
  await vi.advanceTimersByTimeAsync(120_000)
  await job
  expect(jobs()).toEqual([8902, 8903])

  // Nobody waits for ever for a list.
  service.port = 0
  const list = expect(getLocalPrinters()).rejects.toThrow()
  await vi.advanceTimersByTimeAsync(30_000)
  await list
})
