import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import * as api from '@/api/printing'
import { emit } from '@/core/base/events'
import * as messages from '@/core/base/messages'
import { ServerConfig } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import type { UsbDevice } from '../native'
import * as localPrintClient from './localPrintClient'
import type { PrintJob } from './printJob'
import { printerPromise, usePrint } from './usePrint'

vi.mock('@/core/base/log')
vi.mock('@/api/printing')
vi.mock('./localPrintClient', async (original) => ({
  ...(await original<typeof localPrintClient>()),
  printByLocalService: vi.fn()
}))

const PRINTER = { name: 'P1', address: 'AA:01', id: 'AA:01' }
const USB = { deviceId: 7, serialNumber: 'VARE1' }
const PC = 'Mozilla/5.0 (Windows NT 10.0; Win64; x64)'
const ticket = (orderSn: string): PrintJob => ({ orderSn, printType: 3 })
const missing = (orderSn: string) => `\n单据${orderSn}的小票可能没有打印`

/** What has reached the paper, and what the user has read. */
let paper: string[]
let words: string[]
let spinners: string[]
let readAlert: () => void
/** How the Bluetooth printer takes a piece; it does so after 100 ms. */
let take: (content: string) => 'prints' | 'refuses' | 'is silent'
let usbDevices: UsbDevice[]

type Done = (value?: unknown) => void
const plugins = {
  BluetoothDevice: {
    printInstructions(done: Done, failed: Done, { object }: { object: api.PrintCommand }) {
      const way = take(object.cmdContent)
      if (way === 'prints') paper.push(object.cmdContent)
      setTimeout({ prints: done, refuses: failed, 'is silent': () => {} }[way], 100)
    },
    disconnectPrinter: (done: Done) => (drops(), done())
  },
  usbPlugin: {
    usbDeviceList: (done: Done) => done(usbDevices),
    openUsbDevice: (done: Done) => done(),
    sendData: (done: Done, _: Done, content: string) => (paper.push(`usb ${content}`), done())
  },
  CashDrawer: { open: vi.fn() }
}
const drops = () => {
  appStore.commit('bluetooth/SET_CONNECTED_PRINTER_DEVICE', {})
  document.dispatchEvent(
    Object.assign(new Event('connectStateChange'), { deviceType: 'printer', isConnected: false, device: PRINTER })
  )
}
const rendered = (cmdContent: string, printCopy = 1) => ({ statusCode: 1, object: { cmdContent, printCopy } })

beforeEach(() => {
  vi.clearAllMocks()
  vi.useFakeTimers()
  paper = []
  words = []
  spinners = []
  readAlert = () => {}
  take = () => 'prints'
  usbDevices = []
  window.cordova = { plugins }
  window.handleOpenPrintDeviceDialog = vi.fn()
  window.handleOpenPrintDialog = vi.fn()
  appStore.commit('bluetooth/SET_CONNECTED_PRINTER_DEVICE', PRINTER)
  vi.mocked(api.getOrderPrinterCommand).mockImplementation(async ({ orderSn }) => rendered(orderSn))
  vi.spyOn(messages, 'showText').mockImplementation((text) => void words.push(text))
  vi.spyOn(messages, 'showFail').mockImplementation((text) => void words.push(text))
  vi.spyOn(messages, 'showAlert').mockImplementation((text, read) => {
    words.push(`alert: ${text}`)
    readAlert = read ?? (() => {})
  })
  vi.spyOn(messages, 'showSpinner').mockImplementation((text) => {
    spinners.push(text)
    return () => void spinners.splice(spinners.indexOf(text), 1)
  })
})
afterEach(async () => {
  readAlert()
  printerPromise.reject()
  await vi.runAllTimersAsync()
  expect(spinners).toEqual([])
  window.cordova = undefined
  ServerConfig.printDevice.usb = {}
  vi.useRealTimers()
})

/** Nothing of a failure stands in the way of the next ticket. */
async function printsAgain() {
  appStore.commit('bluetooth/SET_CONNECTED_PRINTER_DEVICE', PRINTER)
  take = () => 'prints'
  vi.mocked(api.getOrderPrinterCommand).mockImplementation(async ({ orderSn }) => rendered(orderSn))
  void usePrint().gotoPrint(ticket('PF9'))
  await vi.advanceTimersByTimeAsync(200)
  expect(paper.pop()).toBe('PF9')
}

test('a ticket opens the drawer and prints once, a second tap meanwhile does nothing', async () => {
  const { gotoPrint } = usePrint()
  const printed = gotoPrint({ ...ticket('PF1'), isOpenCashDrawer: false }, '')
  void gotoPrint(ticket('PF1'))
  expect(spinners).toEqual(['正在发送打印数据，请稍候...'])
  await vi.runAllTimersAsync()
  await printed
  expect(paper).toEqual(['PF1'])
  expect(words).toEqual(['正在发送打印数据，请稍候...'])
  expect(plugins.CashDrawer.open).toHaveBeenCalledOnce()
})

test('however quick the printer is, a job is taken again only after a while; one that failed at once', async () => {
  void usePrint().gotoPrint(ticket('PF1'))
  await vi.advanceTimersByTimeAsync(1000)
  void usePrint().gotoPrint(ticket('PF1'))
  void usePrint().gotoPrint(ticket('PF2'))
  await vi.advanceTimersByTimeAsync(600)
  expect(paper).toEqual(['PF1', 'PF2'])
  void usePrint().gotoPrint(ticket('PF1'))
  await vi.advanceTimersByTimeAsync(200)
  expect(paper).toEqual(['PF1', 'PF2', 'PF1'])

  vi.mocked(api.getOrderPrinterCommand).mockResolvedValueOnce({ statusCode: 0 })
  await expect(usePrint().gotoPrint(ticket('PF3'))).rejects.toThrow()
  void usePrint().gotoPrint(ticket('PF3'))
  await vi.advanceTimersByTimeAsync(200)
  expect(paper.pop()).toBe('PF3')
})

test('of two jobs that overlap, the first says in passing that it failed, the second prints', async () => {
  take = (content) => (content === 'PF1' ? 'refuses' : 'prints')
  void usePrint().gotoPrint(ticket('PF1'))
  await vi.advanceTimersByTimeAsync(50)
  void usePrint().gotoPrint(ticket('PF2'))
  await vi.advanceTimersByTimeAsync(200)
  expect(paper).toEqual(['PF2'])
  expect(words).toEqual([`打印超时，请检查打印机后重试${missing('PF1')}`])
  expect(appStore.state.bluetooth.printer.connectedDevice).toEqual(PRINTER)
})

test.each<[name: string, ms: number, text: string]>([
  ['while its ticket is rendered', 20, '打印机已断开，请检查打印机后重试'],
  ['while the data goes out', 80, '打印机已断开，请检查打印机后重试'],
  ['without being noticed', Infinity, '打印超时，请检查打印机后重试']
])('a printer that drops out %s', async (_, ms, text) => {
  take = () => 'is silent'
  vi.mocked(api.getOrderPrinterCommand).mockImplementation(async () => {
    await new Promise((resolve) => setTimeout(resolve, 50))
    return rendered('PF1')
  })
  const ended = vi.fn()
  void usePrint().gotoPrint(ticket('PF1')).then(ended)
  if (ms < Infinity) setTimeout(drops, ms)
  await vi.advanceTimersByTimeAsync(11_000)
  expect(words).toEqual([`alert: ${text}${missing('PF1')}`])

  // Until the alert is read, new jobs wait.
  await usePrint().gotoPrint(ticket('PF2'))
  expect(words.pop()).toBe('正在发送打印数据，请稍候...')
  expect(ended).not.toHaveBeenCalled()
  readAlert()
  await vi.advanceTimersByTimeAsync(0)
  expect(ended).toHaveBeenCalled()
  expect(appStore.state.bluetooth.printer.connectedDevice).toEqual({})
  await printsAgain()
})

test('copies follow each other; one that fails doesn’t stop the next, and is told once', async () => {
  vi.mocked(api.getOrderPrinterCommand).mockResolvedValue(rendered('PF1', 3))
  const begun: number[] = []
  const start = Date.now()
  take = () => (begun.push(Date.now() - start), begun.length === 1 ? 'prints' : 'refuses')
  void usePrint().gotoPrint(ticket('PF1'))
  await vi.runAllTimersAsync()
  expect(begun).toEqual([300, 600, 900])
  expect(words).toEqual([`alert: 打印超时，请检查打印机后重试${missing('PF1')}`])
  readAlert()
  await vi.advanceTimersByTimeAsync(0)
  await printsAgain()
})

test('jobs reach the printer one after another; one that is silent lets the next go first after a while', async () => {
  take = (content) => (content === 'PF1' ? 'is silent' : 'prints')
  void usePrint().gotoPrint(ticket('PF1'))
  void usePrint().gotoPrint(ticket('PF2'))
  await vi.advanceTimersByTimeAsync(9000)
  expect(paper).toEqual([])
  await vi.runAllTimersAsync()
  expect(paper).toEqual(['PF2'])
})

test('a refused render doesn’t take the printer from under another job', async () => {
  vi.mocked(api.getOrderPrinterCommand).mockImplementation(async ({ orderSn }) =>
    orderSn === 'PF2' ? { statusCode: 0, content: '单据不存在' } : rendered(orderSn)
  )
  const first = usePrint().gotoPrint(ticket('PF1'))
  await vi.advanceTimersByTimeAsync(50)
  await expect(usePrint().gotoPrint(ticket('PF2'))).rejects.toThrow()
  await vi.runAllTimersAsync()
  await first
  expect(paper).toEqual(['PF1'])
  expect(words).toEqual([`单据不存在${missing('PF2')}`])
})

test('a refused render is told, and nothing prints', async () => {
  vi.mocked(api.getOrderPrinterCommand).mockResolvedValue({ statusCode: 0, content: '单据不存在' })
  await expect(usePrint().gotoPrint(ticket('PF1'))).rejects.toThrow('单据不存在')
  expect(words).toEqual([`单据不存在${missing('PF1')}`])
  await printsAgain()
})

test('a USB printer comes first, for as long as it is plugged in', async () => {
  ServerConfig.printDevice.usb = { ...USB }
  usbDevices = [{ deviceId: '7' }]
  await usePrint().gotoPrint(ticket('PF1'))
  usbDevices = []
  void usePrint().gotoPrint(ticket('PF2'))
  await vi.runAllTimersAsync()
  expect(paper).toEqual(['usb PF1', 'PF2'])
  expect(ServerConfig.printDevice.usb).toEqual({})
})

test('a USB printer that can’t be opened leaves its ticket to the chooser, even if it never says so', async () => {
  ServerConfig.printDevice.usb = { ...USB }
  usbDevices = [USB]
  vi.spyOn(plugins.usbPlugin, 'openUsbDevice').mockImplementation(() => {})
  void usePrint().gotoPrint(ticket('PF1'))
  await vi.advanceTimersByTimeAsync(30_000)
  expect(window.handleOpenPrintDeviceDialog).toHaveBeenCalledWith(ticket('PF1'))
  expect([spinners, paper]).toEqual([[], []])
})

test('labels of the shop’s own template go in parts; a lost one is asked for again, what can’t be had is told', async () => {
  const goodsInfos = Array.from({ length: 450 }, (_, index) => ({
    goodsSn: `T${index}`,
    times: 2,
    colorId: 0,
    sizeId: 3
  }))
  const lost = new Set<string>()
  vi.mocked(api.getBarcodePrinterCommand).mockImplementation(async ({ goodsInfos: part, goodsType }) => {
    const { goodsSn } = part[0]!
    const isFirst = !lost.has(goodsSn)
    lost.add(goodsSn)
    if (isFirst || goodsSn === 'T200') throw new Error('lost')
    return rendered(`${part.length} of type ${goodsType}`)
  })
  void usePrint().gotoPrint({ printLabelOrderType: '203', goodsInfos: JSON.stringify(goodsInfos) })
  await vi.runAllTimersAsync()
  expect(paper).toEqual(['200 of type 1', '50 of type 1'])
  expect(words).toEqual(['alert: 400张标签获取打印数据失败，请补打：T200 均色 至 T399 均色'])
})

test('without a printer the user chooses one; the next job takes the place of the one that waits, and says so', async () => {
  appStore.commit('bluetooth/SET_CONNECTED_PRINTER_DEVICE', {})
  const first = usePrint().gotoPrint(ticket('PF1'))
  expect(window.handleOpenPrintDeviceDialog).toHaveBeenCalledWith(ticket('PF1'))
  expect(words).toEqual(['请选择打印机'])
  void usePrint()
    .gotoPrint(ticket('PF2'))
    .catch(() => {})
  await expect(first).rejects.toBeUndefined()
  expect(words.slice(1)).toEqual(['请选择打印机', '单据PF1的小票没有打印，请稍后补打'])
})

test('a PC without a printer for this kind keeps the job until one is chosen or the user signs out', async () => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(PC)
  window.cordova = undefined
  appStore.commit('bluetooth/SET_CONNECTED_PRINTER_DEVICE', {})
  appStore.commit('user/SET_LABEL_PRINTER_NAME', 'labels')
  await usePrint().gotoPrint(ticket('PF1'))
  expect(window.handleOpenPrintDialog).toHaveBeenCalled()
  await usePrint().gotoPrint(ticket('PF1'))
  expect(words).toEqual([])
  await usePrint().gotoPrint(ticket('PF2'))
  expect(ServerConfig.usbPrinterParams).toEqual(ticket('PF2'))
  expect(words).toEqual(['单据PF1的小票没有打印，请稍后补打'])
  emit('signedOut')
  expect(ServerConfig.usbPrinterParams).toEqual({})

  appStore.commit('user/SET_TICKET_PRINTER_NAME', 'tickets')
  await usePrint().gotoPrint(ticket('PF2'))
  expect(localPrintClient.printByLocalService).toHaveBeenCalledExactlyOnceWith('PF2', undefined, 'tickets')
})

test('what no print service has taken waits for the next choice, without the copies that are on paper', async () => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(PC)
  window.cordova = undefined
  appStore.commit('bluetooth/SET_CONNECTED_PRINTER_DEVICE', {})
  appStore.commit('user/SET_TICKET_PRINTER_NAME', 'tickets')
  vi.mocked(api.getOrderPrinterCommand).mockResolvedValue(rendered('PF1', 3))
  let copies = 0
  const print = vi.mocked(localPrintClient.printByLocalService).mockImplementation(async (content) => {
    if (++copies > 1) throw new localPrintClient.Unreached()
    paper.push(content)
  })
  const refused = expect(usePrint().gotoPrint(ticket('PF1'))).rejects.toThrow()
  await vi.runAllTimersAsync()
  await refused
  expect(window.handleOpenPrintDialog).toHaveBeenCalledOnce()
  expect(words).toEqual(['所有端口都打印失败'])

  print.mockImplementation(async (content) => void paper.push(content))
  void usePrint().gotoPrint(ServerConfig.usbPrinterParams)
  await vi.runAllTimersAsync()
  expect(paper).toEqual(['PF1', 'PF1', 'PF1'])
  expect(api.getOrderPrinterCommand).toHaveBeenCalledOnce()
  // Printed from its document instead, the ticket isn't called missing.
  appStore.commit('user/SET_TICKET_PRINTER_NAME', '')
  await usePrint().gotoPrint(ticket('PF1'))
  expect(words).toEqual(['所有端口都打印失败'])
  emit('signedOut')
})

test('what no printer can print is refused at once', async () => {
  await expect(usePrint().gotoPrint({ orderSn: 'PF1' })).rejects.toThrow('不支持的打印类型')
})
