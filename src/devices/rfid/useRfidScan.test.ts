import { effectScope, type EffectScope, nextTick } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/base/backend/request'
import * as messages from '@/core/base/messages'
import { ServerConfig } from '@/core/base/serverConfig'
import { callAssistant, fetchScanData } from './assistant'
import { reportRfidUnicodes } from './reports'
import { type RfidScan, useRfidScan } from './useRfidScan'

vi.mock('@/core/base/backend/request', async (original) => ({ ...(await original<object>()), httpRequest: vi.fn() }))
vi.mock('@/core/base/log')
vi.mock('./assistant', async (original) => ({
  ...(await original<object>()),
  callAssistant: vi.fn(),
  fetchScanData: vi.fn()
}))

/** The assistant: what it was told, what it refuses, what lies on the reader, and who listens. */
let told: string[]
let refused: string[]
let onReader: object[]
let isUp: boolean
const sockets = new Set<Socket>()
class Socket {
  onopen?: () => void
  onclose?: () => void
  onmessage?: (event: { data: string }) => void
  constructor() {
    setTimeout(() => (isUp ? (sockets.add(this), this.onopen?.()) : this.onclose?.()), 1)
  }
  close() {
    sockets.delete(this)
    setTimeout(() => this.onclose?.(), 1)
  }
}
const tag = (no: number, skuCode = 'S') => ({ epc: `E${no}`, unicode: `${skuCode}-${no}`, skuCode })
const stream = (...tags: object[]) => {
  for (const socket of sockets) socket.onmessage?.({ data: JSON.stringify({ data: tags }) })
}

const said: string[] = []
let scope: EffectScope
let document: number
let mayBeSold: string[]
let register: RfidScan
let returns: RfidScan
const wait = (time: number) => vi.advanceTimersByTimeAsync(time)
/** As long as the clock needs for it. */
async function done<T>(work: Promise<T>): Promise<T> {
  let isDone = false
  void work.finally(() => (isDone = true)).catch(() => {})
  while (!isDone) await wait(10)
  return work
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', Socket)
  ServerConfig.rfidDeviceEnabled = true
  told = []
  refused = []
  onReader = []
  isUp = true
  document = 0
  mayBeSold = []
  said.length = 0
  for (const say of ['showFail', 'showSuccess', 'showText'] as const)
    vi.spyOn(messages, say).mockImplementation((text) => void said.push(text))
  vi.spyOn(messages, 'confirmed').mockResolvedValue(true)
  vi.mocked(callAssistant).mockImplementation(async (command) => {
    told.push(command)
    const ok = !refused.includes(command)
    return { ok, raw: { scanOpened: true }, errKind: ok ? undefined : 'not_reachable' } as never
  })
  vi.mocked(fetchScanData).mockImplementation(async () => ({ ok: true, list: onReader }) as never)
  vi.mocked(httpRequest).mockImplementation(async ({ data }) => ({
    optionList: (data as { skuBarCodes: string[] }).skuBarCodes.flatMap((skuBarCode) =>
      skuBarCode.startsWith('S') ? { skuBarCode, goodsSn: skuBarCode, colorId: 0, sizeId: 0, name: '衬衫' } : []
    )
  }))
  scope = effectScope()
  const options = {
    addGoodsList: (goods: { rfidQuantity: number }[]) => goods.forEach((one) => (document += one.rfidQuantity)),
    piecesOf: () => document,
    openPieces: () => mayBeSold,
    clearOrder: () => (document = 0)
  }
  scope.run(() => {
    register = useRfidScan(options)
    returns = useRfidScan({ ...options, mode: 'refund' })
  })
})
afterEach(async () => {
  scope.stop()
  await wait(60_000)
})

test('a basket, from 扫码 to the door', async () => {
  expect(await done(register.start())).toBe(true)
  expect(told.slice(-2)).toEqual(['doorreg', 'scanstart'])
  expect(register.state).toMatchObject({ status: 'scanning', busy: false, roundScanned: true })
  stream(tag(1), tag(2))
  await wait(300)
  expect([document, register.state.matched]).toEqual([2, 2])

  // The stream has missed one.
  onReader = [tag(1), tag(2), tag(3)]
  await done(register.stop())
  expect([document, said.at(-1)]).toEqual([3, '已加入 3 件商品'])
  const sold = register.soldTags()
  expect(sold).toEqual([1, 2, 3].map((no) => ({ skuCode: 'S', unicode: `S-${no}` })))
  refused = ['scanfinish']
  expect(await done(register.finish(sold.map(({ unicode }) => unicode)))).toBe(true)
  expect(told.slice(-2)).toEqual(['scanfinish', 'senddoor'])
  expect(register.state).toMatchObject({ status: 'idle', usedRfid: false })
})

test('返回补扫 gives pieces that are there their tags, and adds only what is more', async () => {
  async function read(...tags: object[]) {
    await done(register.start())
    onReader = tags
    await done(register.stop())
    return [document, register.isMissingCode('S', document)]
  }
  expect(await read(tag(1))).toEqual([1, false])
  // By the gun.
  document += 2
  expect(await read(tag(1), tag(2))).toEqual([4, true])
  register.makeUp(true)
  // A reload changes nothing.
  register.restoreUnicodes(register.dumpUnicodes())
  expect(await read(tag(1), tag(2), tag(3), tag(4))).toEqual([4, false])
  expect(said.at(-1)).toBe('2 枚标签已在单据里，没有新增')
  expect(await read(tag(5))).toEqual([5, false])
  // The next customer's.
  register.keepWithin([])
  document = 1
  expect(await read(tag(6))).toEqual([2, true])
  // Paid without 结算, while more was added.
  register.makeUp(true)
  await done(register.finish([]))
  expect(await read(tag(7))).toEqual([3, true])
})

test('goods made after their tags were read: the piece that came with them is none beside its tag', async () => {
  const found = vi.mocked(httpRequest).getMockImplementation()!
  vi.mocked(httpRequest).mockResolvedValue({ optionList: [] } as never)
  await done(register.start())
  onReader = [tag(1), tag(2)]
  await done(register.stop())
  expect([document, register.state.unmatched]).toEqual([0, 1])
  // The cart, still empty, has been priced for another member meanwhile.
  register.keepWithin([])
  document = 1
  vi.mocked(httpRequest).mockImplementation(found)
  await done(register.retryFailed())
  expect([document, register.isMissingCode('S', document)]).toEqual([2, false])
})

test('a bag that still lies on the reader is sold once; what has come back can be sold again', async () => {
  async function read(...tags: object[]) {
    const before = document
    await done(register.start())
    onReader = tags
    await done(register.stop())
    return document - before
  }
  expect(await read(tag(1), tag(2))).toBe(2)
  const sold = register.soldTags()
  void reportRfidUnicodes('sale', 'LS1', sold)
  await done(register.finish(sold.map(({ unicode }) => unicode)))
  expect([await read(tag(1), tag(2), tag(3)), said.at(-1)]).toEqual([1, '2 枚标签的商品刚刚售出，没有加入单据'])
  void reportRfidUnicodes('refund', 'TH1', sold.slice(0, 1))
  expect(await read(tag(1), tag(2), tag(3))).toBe(1)
})

test('what may have been sold waits until somebody has said so, whatever is read meanwhile', async () => {
  async function read(...tags: object[]) {
    await done(register.start())
    onReader = tags
    await done(register.stop())
  }
  mayBeSold = ['S-1', 'S-2']
  await read(tag(1), tag(2), tag(3))
  expect([document, said.at(-1)]).toEqual([1, '2 枚标签的商品可能刚刚售出，没有加入单据'])
  await read(tag(4))
  // A reload changes nothing.
  register.restoreUnicodes(JSON.parse(JSON.stringify(register.dumpUnicodes())))
  expect([await done(register.takeUnsold()), document]).toEqual([false, 2])

  void reportRfidUnicodes('sale', 'LS2', [{ skuCode: 'S', unicode: 'S-1' }])
  mayBeSold = []
  const lookUp = vi.mocked(httpRequest).getMockImplementation()!
  vi.mocked(httpRequest).mockRejectedValue(new Error('timeout'))
  for (const _press of ['停止', '结算'])
    expect([await done(register.takeUnsold()), said.at(-1)]).toEqual([false, '有 1 个条码没查成，请重试'])
  const retried = register.retryFailed()
  expect(register.dumpUnicodes().maybeSold).toHaveLength(1)
  await done(retried)
  expect(register.maybeSold()).toEqual(['S-2'])
  vi.mocked(httpRequest).mockImplementation(lookUp)
  await done(register.retryFailed())
  expect([document, said.at(-1)]).toEqual([3, '已加入 1 件商品'])
  // Undone since: only a new reading brings it.
  void reportRfidUnicodes('refund', 'TH2', [{ skuCode: 'S', unicode: 'S-1' }])
  expect([await done(register.takeUnsold()), document]).toEqual([true, 3])
  await read(tag(1))
  expect(document).toBe(4)
})

test('the reader has one owner: others neither start nor stop its round', async () => {
  await done(register.start())
  expect(await done(returns.start())).toBe(false)
  told = []
  await done(Promise.all([returns.stop(), returns.stopAndApply(), returns.finish([])]))
  returns.resetCaches()
  expect([told, returns.state.status]).toEqual([[], 'scanning'])
  await done(register.stopAndApply())
  expect(await done(returns.start())).toBe(true)
  expect(told.slice(-2)).toEqual(['doorunreg', 'scanstart'])
})

test('a round whose screen is left while the reader starts holds up nobody', async () => {
  const starting = register.start()
  await wait(0)
  await register.stopAndApply()
  expect(await done(returns.start())).toBe(true)
  expect(await starting).toBe(false)
  expect([told.filter((command) => command === 'scanstart').length, said]).toEqual([1, ['正在读取，请放置商品']])
})

test.each([
  ['status', '未检测到石雀扫描助手，请先安装', false],
  ['scanstart', '启动扫描失败，请重试', false],
  ['doorreg', '防盗门状态切换失败，仍继续扫描（请检查助手是否已配置防盗门）', true]
])('when %s fails the cashier knows why', async (command, message, isStarted) => {
  refused = [command]
  expect(await done(register.start())).toBe(isStarted)
  expect(said).toContain(message)
  refused = []
  expect(await done(returns.start())).toBe(!isStarted)
})

test('an assistant that breaks off and comes back goes on telling tags; none counts twice', async () => {
  await done(register.start())
  stream(tag(1))
  isUp = false
  for (const socket of sockets) socket.close()
  await wait(5000)
  isUp = true
  await wait(1000)
  stream(tag(1), tag(2))
  await wait(300)
  expect([document, register.state.duplicated, said]).toEqual([2, 1, ['正在读取，请放置商品']])
})

test('who settles right after 停止 waits for its goods; without a tag, the cashier is told', async () => {
  await done(register.start())
  onReader = [tag(1)]
  void register.stop()
  await done(register.stopAndApply())
  expect(document).toBe(1)

  onReader = []
  await done(register.start())
  await done(register.stop())
  expect(said.at(-1)).toBe('没有读到标签，请确认设备已在读取，再试一次')
  expect(register.state.emptyRound).toBe(true)
})

test('重扫 begins with nothing; a cleared document gets nothing of the round before', async () => {
  await done(register.start())
  stream(tag(1), tag(2))
  await wait(300)
  await done(register.restart())
  expect([document, register.state.usedRfid]).toEqual([0, false])
  stream(tag(1))
  await wait(300)
  expect(document).toBe(1)

  stream(tag(2))
  onReader = [tag(3)]
  register.resetCaches()
  await wait(5000)
  expect([document, register.state.status, told.at(-1)]).toEqual([1, 'idle', 'scanstop'])
})

test('where RFID is switched off, the reader stops', async () => {
  await done(register.start())
  ServerConfig.rfidDeviceEnabled = false
  await nextTick()
  await wait(10)
  expect([told.at(-1), register.state.status]).toEqual(['scanstop', 'idle'])
})
