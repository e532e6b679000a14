import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setAliLog } from '@/core/base/log'
import { cartLine } from '@/test/carts'
import { clearPriceChangeLog, flushPriceChangeLog, recordPriceChange } from './priceChangeLog'

vi.mock('@/core/base/log', async (original) => ({ ...(await original<object>()), setAliLog: vi.fn() }))

let now = Date.now()
beforeEach(() => {
  // Each test comes long after the one before.
  vi.useFakeTimers({ now: (now += 3_600_000) })
  vi.stubGlobal('requestIdleCallback', undefined)
  vi.mocked(setAliLog)
    .mockReset()
    .mockResolvedValue({} as never)
  clearPriceChangeLog()
})
afterEach(() => vi.useRealTimers())

const sku = (goodsSn: string, price: number) => ({ goodsSn, colorId: 0, sizeId: 1, price, truePrice: price })
const sent = () => vi.mocked(setAliLog).mock.calls.map(([, log]) => log as Record<string, unknown>)
const picked = (goodsSn: string) =>
  recordPriceChange('autoPriceSelect', { newSku: sku(goodsSn, 9), extra: { reason: 'storePrice' } })

test('a sale tells how its prices came about, once', async () => {
  recordPriceChange('changePrice', { oldSku: sku('A', 10), newSku: sku('A', 10) })
  recordPriceChange('changePrice', { oldSku: sku('A', 10), newSku: sku('A', 8) })
  picked('A')
  picked('A')
  picked('gone')
  flushPriceChangeLog({ ordersSn: 'XS1', skuList: [sku('A', 8)] })
  flushPriceChangeLog({ skuList: [] })
  await vi.advanceTimersByTimeAsync(10_000)
  expect(sent()).toMatchObject([
    { prefix: '单号_XS1', eventCount: 3, storedEventCount: 2, filteredAutoEventCount: 1, batchCount: 1 },
    { prefix: 'new_', eventCount: 0, events: [] }
  ])
  expect(sent()[0]!.events).toMatchObject([{ oldPrice: 10, newPrice: 8, colorId: 0 }, { reason: 'storePrice' }])
})

test('typed prices are kept before picked ones, of which ten are enough', async () => {
  for (let index = 0; index < 11; index++) picked(`A${index}`)
  for (let price = 1; price <= 41; price++)
    recordPriceChange('changePrice', { oldSku: sku('B', 0), newSku: sku('B', price) })
  flushPriceChangeLog({ skuList: [] })
  await vi.advanceTimersByTimeAsync(200_000)
  const events = sent().flatMap((log) => log.events as { newPrice: number; goodsSn: string }[])
  expect(events).toHaveLength(50)
  expect(events[0]!.goodsSn).toBe('A1')
  expect(sent()[0]).toMatchObject({ droppedEventCount: 2, droppedManualEventCount: 0, eventCount: 52 })
})

test('a long sale goes in parts, three seconds apart', async () => {
  const cartList = Array.from({ length: 100 }, () => cartLine())
  flushPriceChangeLog({ cartList })
  await vi.advanceTimersByTimeAsync(2001)
  expect(sent()).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(2900)
  expect(sent()).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(100_000)
  const count = sent().length
  expect(sent().map(({ batchIndex, batchCount }) => [batchIndex, batchCount])).toEqual(
    Array.from({ length: count }, (_, index) => [index + 1, count])
  )
  expect(sent().flatMap(({ snapshot }) => snapshot)).toHaveLength(100)
  expect(sent().every((log) => encodeURIComponent(JSON.stringify(log)).length <= 6000)).toBe(true)
})

test('a price that the till has picked is still known from the cart', async () => {
  const [line] = [cartLine({ price: '80.00', storePrice: '80.00', retailPriceArea: '100.00' })]
  flushPriceChangeLog({ cartList: [line] })
  await vi.advanceTimersByTimeAsync(10_000)
  expect(sent()[0]!.events).toMatchObject([{ reason: 'storePrice', inferredFromCart: true }])
})
