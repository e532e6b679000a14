import { beforeEach, expect, test, vi } from 'vitest'
import * as messages from '@/core/base/messages'
import { appStore } from '@/core/store'
import { isInStock } from './exchangeStock'
import { mayComeBack } from './freeReturnChecks'
import type { NamedLine } from './namedLine'

let reply: unknown
vi.mock('@/core/base/backend/request', async (original) => ({
  ...(await original<object>()),
  httpRequest: () => Promise.resolve(reply)
}))

const said = vi.fn<(text?: unknown) => void>()
beforeEach(() => {
  said.mockReset()
  vi.spyOn(messages, 'showFail').mockImplementation(said)
  vi.spyOn(messages, 'showAlert').mockImplementation(said)
  vi.spyOn(messages, 'confirmed').mockImplementation(async ({ message }) => {
    said(message)
    return false
  })
})

const line = (type: 1 | 2) =>
  ({
    goodsSn: 'A',
    colorId: 1,
    sizeId: 2,
    quantity: 2,
    goodsName: '衬衫',
    colorName: '白',
    sizeName: 'M',
    type
  }) as NamedLine
const configure = (overReturnTipAvailable: 0 | 1) =>
  appStore.commit('user/SET_COMPANY_CONFIG', {
    company: {},
    companyConfigList: [
      { configKey: 'saleNegativeStore', configValue: 2 },
      { configKey: 'overReturnTipAvailable', configValue: overReturnTipAvailable }
    ]
  } as never)
const stock = (number: number) => [{ serialNo: '7-A-1-2', number, availableNumber: number }]
const BUSY = { statusCode: 0, content: '仓库盘点中' }

test.each([
  ['enough', stock(2), true, undefined],
  ['too few', stock(1), false, '库存不足'],
  ['never there', [], false, '库存不足'],
  ['refused', BUSY, false, '仓库盘点中'],
  ['no list', null, false, '库存查询失败']
])('goods taken in exchange for a sold piece, %s: %j', async (_, found, mayGoOn, words) => {
  configure(0)
  reply = found
  expect(await isInStock([line(1)], 7)).toBe(mayGoOn)
  expect(said.mock.calls).toEqual(words ? [expect.arrayContaining([expect.stringContaining(words)])] : [])
})

test.each<[string, 0 | 1, unknown, boolean, string?]>([
  ['enough', 0, stock(2), true],
  ['refused', 0, BUSY, false, '仓库盘点中'],
  [
    'all was bought',
    1,
    { statusCode: 1, goodsSaleReturnList: [{ serialNo: 'A-1-2', returnNum: 2 }], goodStoredList: stock(2) },
    true
  ],
  ['nothing was bought', 1, { statusCode: 1, goodsSaleReturnList: null, goodStoredList: stock(2) }, false, '发生超退'],
  ['the check is refused', 1, BUSY, false, '仓库盘点中']
])('goods that come back without their sale, and others taken: %s', async (_, isChecked, found, mayGoOn, words) => {
  configure(isChecked)
  reply = found
  expect(await mayComeBack([line(2), line(1)], 7, 0)).toBe(mayGoOn)
  expect(said.mock.calls).toEqual(words ? [expect.arrayContaining([expect.stringContaining(words)])] : [])
})
