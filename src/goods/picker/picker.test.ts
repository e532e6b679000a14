import { effectScope, nextTick, reactive, ref } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import type { GoodsRow } from '@/api/goods'
import { httpRequest } from '@/core/base/backend/request'
import { showFail, showText } from '@/core/base/messages'
import { appStore } from '@/core/store'
import type { PickedGoodsLine } from '@/core/trade/pickedLine'
import type { PickerProps } from './pickerProps'
import { useGoodsPicker, type GoodsPicker } from './useGoodsPicker'
import { TABLE_VIEW } from '../list/goodsViews'
import { usePickedSku } from './usePickedSku'

vi.mock('@/core/base/backend/request', async (original) => ({ ...(await original<object>()), httpRequest: vi.fn() }))
vi.mock('@/core/base/messages', async (original) => ({
  ...(await original<object>()),
  showFail: vi.fn(),
  showText: vi.fn(),
  whileBusy: (_: string, work: () => unknown) => work()
}))

const sock: GoodsRow = { id: 1, goodId: 1, goodsSn: 'S1', name: '袜子', colorIds: '0', sizeIds: '0', currentNumber: 0 }
const row = (sizeId: number, more: object = {}): PickedGoodsLine => ({ goodsSn: 'T1', colorId: 1, sizeId, ...more })
const PRICES = {
  statusCode: 1,
  goodsPricesList: [{ goodsSn: 'S1', goodsId: 1, clientId: 5, state: 1, storePrice: 20 }]
}

let picker: GoodsPicker
let confirmed: PickedGoodsLine[] | undefined
const visible = ref(false)
async function open(document: PickerProps) {
  visible.value = false
  confirmed = undefined
  const props = reactive({ quantityAlias: 'quantity', storedNumberJudgeWay: '', maxSelectionCount: 0, ...document })
  picker = effectScope().run(() => useGoodsPicker(props, visible, (lines) => (confirmed = lines)))!
  visible.value = true
  await nextTick()
  return props
}

beforeEach(() => {
  vi.clearAllMocks()
  const companyConfigList = [{ configKey: 'saleNegativeStore', configValue: '2' }]
  appStore.commit('user/SET_COMPANY_CONFIG', { companyConfigList } as never)
  vi.mocked(httpRequest).mockImplementation(
    async ({ url }) =>
      (url.includes('WithPrices') ? PRICES : { statusCode: 1, object: { optionList: [], currentPage: 1 } }) as never
  )
})

test('a document gets back what it held, counted zeros and prices included, with what was picked in either view', async () => {
  const held = [row(1, { checkNumber: 0 }), { ...sock, colorId: 0, sizeId: 0, checkNumber: 7 }, row(2)]
  await open({ selectionList: held, quantityAlias: 'checkNumber' })
  await picker.selectGoods(sock)
  picker.lists.view.value = TABLE_VIEW
  picker.toggleRow(row(3))
  picker.toggleRow(row(2))
  await picker.submitHandler()
  expect(confirmed).toMatchObject([
    { goodsSn: 'T1', sizeId: 1, checkNumber: 0 },
    { goodsSn: 'S1', checkNumber: 8 },
    { goodsSn: 'T1', sizeId: 3, checkNumber: 1, skuList: [{ sizeId: 1 }, { sizeId: 3 }] }
  ])
  expect(visible.value).toBe(false)
})

test('who unticks a row by mistake and ticks it again has as many pieces as before', async () => {
  await open({ selectionList: [row(1, { checkNumber: 7 })], quantityAlias: 'checkNumber' })
  await picker.selectGoods(sock)
  await picker.selectGoods(sock)
  for (const one of [row(1), { ...sock, colorId: 0, sizeId: 0 }]) {
    picker.toggleRow(one)
    picker.toggleRow(one)
  }
  await picker.submitHandler()
  expect(confirmed).toMatchObject([{ checkNumber: 7 }, { goodsSn: 'S1', checkNumber: 2 }])
})

test('each piece costs what the member pays in the shop; the lines wait for it, and amounts follow the quantity', async () => {
  await open({ enablePrice: true, depot: { val: 1, storeId: 1 }, clientDetail: { id: 5, discount: 90 } })
  void picker.selectGoods(sock)
  void picker.selectGoods(sock)
  await nextTick()
  await picker.submitHandler()
  const prices = { price: '20.00', discount: 90, truePrice: '18.00', amount: '40.00', trueAmount: '36.00' }
  expect(confirmed).toMatchObject([{ quantity: 2, clientPointState: 1, ...prices }])
})

test('who is called away waits for no price, and the document’s lines stay in their order', async () => {
  await open({ enablePrice: true, selectionList: [row(1), { ...sock, colorId: 0, sizeId: 0 }, row(2)] })
  vi.mocked(httpRequest).mockReturnValue(new Promise<never>(() => {}))
  picker.toggleRow(row(3))
  expect(picker.putAside()).toBe(true)
  expect(confirmed?.map(({ sizeId }) => sizeId)).toEqual([1, 0, 2, 3])
  expect(visible.value).toBe(false)
})

test('goods without prices of their own for the member still get the discount', async () => {
  await open({ enablePrice: true, clientDetail: { id: 5, discount: 90 } })
  await picker.selectGoods({ ...sock, goodsSn: 'S2', retailPriceArea: 50 })
  await picker.submitHandler()
  expect(confirmed).toMatchObject([{ price: '50.00', discount: 90, truePrice: '45.00' }])
})

test('a style that a size’s own code has found begins with that size, where stock counts only while there is any', async () => {
  const colors = [1, 2].map((id) => ({ id, name: `${id}` }))
  appStore.commit('color/setAllColorList', colors as never)
  const shirt = { ...sock, colorIds: '1,2', skuBarCode: 'A690', skuColorId: 2, skuSizeId: 0 }
  const begin = async (document: PickerProps, number = 0, found = shirt) => {
    await open(document)
    vi.mocked(httpRequest).mockImplementation(async () => [{ colorId: 2, sizeId: 0, number }] as never)
    picker.lists.searchForm.searchKey = 'a690'
    await picker.selectGoods(found)
    return picker.opened.value?.initSku
  }
  expect(await begin({})).toEqual({ colorId: 2, sizeId: 0 })
  expect(await begin({ disableNegativeStore: true })).toEqual({ sizeId: 0 })
  expect(await begin({ disableNegativeStore: true }, 1)).toEqual({ colorId: 2, sizeId: 0 })
  // A colour that is out of use has no other in its place.
  expect(await begin({}, 0, { ...shirt, skuColorId: 3 })).toEqual({ sizeId: 0 })
})

test('who chooses a size before the prices have come pays the same as who waits', async () => {
  const sizes = [2, 3].map((id) => ({ id, name: `${id}` }))
  const document = { enablePrice: true, depot: { val: 1, storeId: 1 } }
  await open(document)
  const opened = { goods: { ...sock, retailPriceArea: 50 }, colors: [], sizes, stock: [], initSku: {} }
  const sku = effectScope().run(() => usePickedSku(() => opened, picker, document))!
  sku.select({ colorId: 1, sizeId: 2 })
  await sku.add()
  sku.select({ colorId: 1, sizeId: 3 })
  sku.setPrices({ discount: 50 })
  await sku.add()
  await picker.submitHandler()
  expect(confirmed?.map(({ price, truePrice }) => [price, truePrice])).toEqual([
    ['20.00', '20.00'],
    ['20.00', '10.00']
  ])
})

test('a price that was refused isn’t the retail price: the piece is asked about again, and goes without one', async () => {
  const document = { enablePrice: true, depot: { val: 1, storeId: 1 } }
  const pick = async (refusals: number) => {
    await open(document)
    vi.mocked(httpRequest).mockImplementation(
      async () => (refusals-- > 0 ? { statusCode: 0, content: '系统繁忙' } : PRICES) as never
    )
    const opened = { goods: { ...sock, retailPriceArea: 50 }, colors: [], sizes: [], stock: [], initSku: {} }
    const sku = effectScope().run(() => usePickedSku(() => opened, picker, document))!
    sku.select({ colorId: 1, sizeId: 2 })
    await vi.waitFor(() => expect(sku.gettingPrice.value).toBe(false))
    await sku.add()
    await picker.submitHandler()
    return confirmed?.map(({ price }) => price)
  }
  expect(await pick(1)).toEqual(['20.00'])
  expect(await pick(2)).toEqual([undefined])
})

test('a full document takes more of its lines, but no new ones; one that was too long already may be confirmed', async () => {
  await open({ selectionList: [row(1), row(2), row(3)], maxSelectionCount: 2 })
  picker.addSkuToCart(row(1, { quantity: 9 }))
  expect(picker.isConfirmDisabled.value).toBe(false)
  await picker.selectGoods(sock)
  expect(showFail).toHaveBeenCalledWith('最多支持2个单品，当前已选3个，无法再添加；请先取消部分商品', 3500)
  expect(picker.picked.pieces.value).toBe(11)
  picker.toggleRow(row(4))
  expect(picker.isConfirmDisabled.value).toBe(true)
})

test.each([
  ['currentNumber', '商品的当前库存不足！', '商品当前库存不足！'],
  ['', '当前商品库存不足！', '当前商品库存不足！'],
  ['availableNumber', '商品的可用库存不足！', '商品可用库存不足！']
])('what is sold out is refused by the stock that counts: %s', async (storedNumberJudgeWay, onCard, onRow) => {
  await open({ storedNumberJudgeWay, disableNegativeStore: true })
  await picker.selectGoods(sock)
  expect(showText).toHaveBeenLastCalledWith(onCard)
  picker.toggleRow(row(1, { currentNumber: '无' }))
  expect(showText).toHaveBeenLastCalledWith(onRow)
  expect(picker.willSubmitCount.value).toBe(0)
})
