import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/base/backend/request'
import * as messages from '@/core/base/messages'
import { appStore, resetStore } from '@/core/store'
import { useSaleFigures } from './useSaleFigures'

vi.mock('@/core/base/backend/request', () => ({ httpRequest: vi.fn() }))
vi.mock('@/core/base/log', () => ({ setLog: vi.fn(), logAbout: vi.fn() }))

const FIGURES = { todaySaleNumber: 3, todaySumTrueAmount: 1234.565, thisMonthSumTrueAmount: '9' }
const SHOWN = { today: '￥1234.57', orders: '3', month: '￥9.00' }
const NOTHING = { today: '', orders: '', month: '' }
const HIDDEN = '******'

const backend = vi.mocked(httpRequest)
/** What was sent to addresses that contain this word. */
const sent = (word: string) => backend.mock.calls.filter(([{ url }]) => url.includes(word)).map(([{ data }]) => data)
const savedFilters = () =>
  sent('saveOrUpdateUserConfigNew').map((entry) => (entry as { configValue: string }).configValue)

const signIn = (...rights: string[]) =>
  appStore.commit('user/SET_USER_LOGIN_INFO', { userVO: { id: 7, cid: 1 }, accessResource: rights })
const saved = (filter?: object) =>
  appStore.commit(
    'user/SET_USER_CONFIGS',
    filter ? [{ configKey: 'retailAppHomepageSearchConfig', configValue: JSON.stringify(filter) }] : []
  )

async function visit(reply: object | Error = FIGURES) {
  backend.mockImplementation(async ({ url }) => {
    if (!url.includes('saleDetailListSumSimple')) return { statusCode: 1 }
    if (reply instanceof Error) throw reply
    return reply
  })
  const page = useSaleFigures()
  page.begin()
  await flushPromises()
  return page
}

beforeEach(() => {
  backend.mockReset()
  resetStore()
  signIn('saleReportView', 'allowableDocumentQueryDayAll')
  saved()
  vi.spyOn(messages, 'showFail').mockImplementation(() => {})
})

test.each<[string, string[], object]>([
  ['thirty days', ['saleReportView', 'allowableDocumentQueryDayLastThirtyDay'], SHOWN],
  ['today only', ['saleReportView', 'allowableDocumentQueryDayToday'], { ...SHOWN, month: HIDDEN }],
  ['no documents', ['saleReportView'], { today: HIDDEN, orders: '3', month: HIDDEN }],
  ['no reports', ['allowableDocumentQueryDayAll'], { today: HIDDEN, orders: HIDDEN, month: HIDDEN }]
])('who may look at %s', async (_, rights, shown) => {
  signIn(...rights)
  const { figures, stop } = await visit()
  expect(figures.value).toEqual(shown)
  expect(sent('saleDetailListSumSimple')).toHaveLength(rights.includes('saleReportView') ? 1 : 0)
  stop()
})

test('a right that was given since the last start brings the figures', async () => {
  signIn()
  const { figures, stop } = await visit()
  signIn('saleReportView', 'allowableDocumentQueryDayAll')
  await flushPromises()
  expect(figures.value).toEqual(SHOWN)
  stop()
})

test.each<[string, object | Error, object]>([
  ['an empty one is zero', { statusCode: 1 }, { today: '￥0.00', orders: '0', month: '￥0.00' }],
  ['a refusal', { statusCode: 0, content: '维护中' }, NOTHING],
  ['something that is no number', { ...FIGURES, todaySumTrueAmount: 'n/a' }, NOTHING],
  ['none at all', new Error('no network'), NOTHING]
])('replies: %s', async (_, reply, shown) => {
  const { figures, state } = await visit(reply)
  expect(figures.value).toEqual(shown)
  expect(state.gettingData).toBe(false)
  expect(savedFilters()).toHaveLength(shown === NOTHING ? 0 : 1)
})

test('without an answer it is asked again, unseen, until there is one or the page is left', async () => {
  vi.useFakeTimers()
  const { figures, state, stop } = await visit(new Error('no network'))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(figures.value).toEqual(NOTHING)
  const tries = sent('saleDetailListSumSimple').length
  expect(tries).toBeGreaterThan(2)
  stop()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(sent('saleDetailListSumSimple')).toHaveLength(tries)

  // One that fails after the page was left is the last.
  const left = await visit(new Error('no network'))
  left.begin()
  left.stop()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(sent('saleDetailListSumSimple')).toHaveLength(tries + 2)
  backend.mockClear()

  const again = await visit(new Error('no network'))
  backend.mockResolvedValue(FIGURES)
  await vi.advanceTimersByTimeAsync(60_000)
  expect([again.figures.value, state.gettingData]).toEqual([SHOWN, false])
  // One try without an answer, one with it.
  expect(sent('saleDetailListSumSimple')).toHaveLength(2)
  vi.useRealTimers()
})

const SAVED = { salerId: 4, storeId: 2, sourceTerminal: 2 }
const OPEN = { id: 2, storeName: '春熙店', status: 1 }
const CLOSED = { ...OPEN, status: 0 }
const OTHER = { id: 3, storeName: '万象店', status: 1 }
test.each<[string, object | undefined, object[], object]>([
  ['nothing is saved: everybody, everywhere', undefined, [OPEN], { salerId: '', storeId: '', sourceTerminal: '' }],
  ['the shop is open', SAVED, [OTHER, OPEN], SAVED],
  ['the shops are still on their way', SAVED, [], SAVED],
  ['the shop has been closed', SAVED, [OTHER, CLOSED], { ...SAVED, storeId: '' }],
  ['the public shop stands in no list', { ...SAVED, storeId: 0 }, [OPEN], { ...SAVED, storeId: 0 }]
])('the filter of the last visit: %s', async (_, filter, shops, applied) => {
  saved(filter)
  appStore.commit('comStore/SET_ALL_COMSTORE_LIST', shops as never)
  await visit()
  expect(sent('saleDetailListSumSimple')).toEqual([expect.objectContaining(applied)])
  // Saved again only where it has changed.
  expect(savedFilters()).toEqual(
    filter && JSON.stringify(filter) === JSON.stringify(applied) ? [] : [JSON.stringify(applied)]
  )
})

test.each([
  ['never', null],
  ['with a filter, while the figures were on their way', SAVED]
])('no filter is saved over settings that have arrived %s', async (_, arriving) => {
  appStore.commit('user/SET_USER_CONFIGS', null as never)
  const visited = visit()
  if (arriving) saved(arriving)
  expect((await visited).figures.value).toEqual(SHOWN)
  expect(savedFilters()).toEqual([])
})

test('hidden figures stay hidden at the next visit, for this user only', async () => {
  const { figures, toggleDataVisible } = await visit()
  toggleDataVisible()
  expect(figures.value).toEqual({ today: HIDDEN, orders: HIDDEN, month: HIDDEN })
  expect((await visit()).state.dataVisible).toBe(false)
  appStore.commit('user/SET_USER_LOGIN_INFO', { userVO: { id: 8, cid: 1 } })
  expect((await visit()).state.dataVisible).toBe(true)
})
