import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import type { StorehouseOption } from '@/api/company'
import { getGoodsListStoredCount } from '@/api/goods'
import { getGoodsListStoredCountNew } from '@/api/register'
import {
  confirmPurchase,
  confirmRejectPurchase,
  confirmRetailStoreOrder,
  saveStoreTransfer,
  searchGoodsForSku
} from '@/api/stock'
import { getRetailSupplierListSelect, getSupplier } from '@/api/suppliers'
import { asked, confirmed, showAlert, showFail, showText } from '@/core/base/messages'
import { ServerConfig } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import { usePurchaseEditor } from './usePurchaseEditor'
import { dice, inPage, newPage } from '@/test/pages'
import { useStocktakeEditor } from './useStocktakeEditor'
import { useTransferEditor } from './useTransferEditor'
import { returnPurchase } from '../returnPurchase'

vi.mock('vue-router', () => ({ onBeforeRouteLeave: () => {} }))
vi.mock('@/core/base/kept/windows', async () => (await import('@/test/pages')).pageWindows)
vi.mock('@/devices/sound')
vi.mock('@/api/stock')
vi.mock('@/api/goods')
vi.mock('@/api/register')
vi.mock('@/api/suppliers')
vi.mock('@/widgets/lists/useSupplierOptions', () => ({
  useSupplierOptions: () => ({ supplierList: { value: [{ id: 8, text: '南风制衣', discount: 95 }] } })
}))
vi.mock('@/core/base/messages', () => ({
  areScansMasked: () => false,
  asked: vi.fn(),
  confirmed: vi.fn(async () => true),
  isMasked: () => true,
  showAlert: vi.fn(),
  showFail: vi.fn(),
  showSuccess: vi.fn(),
  showText: vi.fn(),
  showMaskSoon: () => () => {},
  showSpinnerAfter: () => () => {},
  successTicker: () => () => {},
  whileBusy: (_message: string, work: () => Promise<unknown>) => work()
}))

const shirt = { id: 1, goodsSn: 'T1', name: '短袖', colorId: 2, sizeId: 3, currentNumber: 7 }
const shoe = { id: 4, goodsSn: 'T2', name: '单鞋', colorId: 5, sizeId: 6 }
const found = (...optionList: object[]) => ({ statusCode: 1, object: { optionList } }) as never
const stockIn = (storehouseId: number, number: number, sku = 'T1-2-3') =>
  [{ serialNo: `${storehouseId}-${sku}`, number }] as Awaited<ReturnType<typeof getGoodsListStoredCountNew>>
const storehouse = (val: number): StorehouseOption => ({ val, text: `仓${val}`, storeId: 1, onlyKey: `1-${val}` })

/** A reply that the test lets go. */
function held<Reply>() {
  let reply: (reply: Reply) => void = () => {}
  let fail = () => {}
  const promise = new Promise<Reply>((resolve, reject) => {
    reply = resolve
    fail = () => reject(new Error('no network'))
  })
  return { promise, reply, fail }
}

function open() {
  const visible = ref(true)
  const refreshList = vi.fn()
  const scope = effectScope()
  const editor = scope.run(() => useStocktakeEditor(visible, refreshList))!
  editor.storehouse.value = storehouse(1)
  const scan = async (code = '690') => {
    ServerConfig.scannerCallbackFunction!(code)
    await flushPromises()
  }
  return { editor, visible, refreshList, scan, end: () => scope.stop() }
}
const drafts = () => JSON.parse(localStorage.getItem('inventoryDraftOrder') ?? '{}') as Record<string, object>
const pause = () => new Promise((resolve) => setTimeout(resolve, 600))

beforeEach(() => {
  vi.clearAllMocks()
  vi.mocked(searchGoodsForSku).mockResolvedValue(found(shirt))
  vi.mocked(getGoodsListStoredCountNew).mockResolvedValue([])
  vi.mocked(confirmRetailStoreOrder).mockResolvedValue({ statusCode: 1 })
})

// First: the storage keeps the way of writing that it has used once.
test('a draft that can’t be saved keeps the editor open', async () => {
  const { editor, visible, scan, end } = open()
  await scan()
  vi.mocked(asked).mockResolvedValueOnce('yes')
  const setItem = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new Error('full')
  })
  expect(await editor.leave()).toBe(false)
  setItem.mockRestore()
  expect(visible.value).toBe(true)
  expect(editor.lines.value).toHaveLength(1)
  end()
})

test('what is counted is kept while the work goes on, and only 继续退出 gives it up', async () => {
  const { editor, visible, scan, end } = open()
  await scan()
  await scan()
  expect(editor.lines.value).toMatchObject([{ goodsSn: 'T1', checkNumber: 2, beforeNumber: 7 }])
  expect(drafts()).toEqual({})
  await pause()
  expect(drafts()).toMatchObject({ '': { goodsList: [{ checkNumber: 2 }] } })

  vi.mocked(asked).mockResolvedValueOnce('back')
  // Two ways out at once: one question.
  expect(await Promise.all([editor.leave(), editor.leave()])).toEqual([false, false])
  expect(asked).toHaveBeenCalledOnce()
  expect(visible.value).toBe(true)

  // A reload, in the middle of it.
  end()
  const again = open()
  await flushPromises()
  expect(again.editor.lines.value).toMatchObject([{ checkNumber: 2 }])
  vi.mocked(asked).mockResolvedValueOnce('no')
  expect(await again.editor.leave()).toBe(true)
  await pause()
  expect(again.editor.lines.value).toEqual([])
  expect(drafts()).toEqual({})
  again.end()
})

test('who is called away in the middle of picking finds the goods in the draft, or is still there', async () => {
  const { editor, end } = open()
  const putAside = vi.fn(() => {
    editor.afterSelectGoods([{ ...shirt, checkNumber: 3 }])
    return true
  })
  Object.assign(editor.picker, { value: { isPicking: () => true, putAside } })
  vi.mocked(asked).mockResolvedValueOnce('yes').mockResolvedValueOnce('yes')
  putAside.mockReturnValueOnce(false)
  expect(await editor.leave()).toBe(false)
  expect(await editor.leave()).toBe(true)
  expect(drafts()).toMatchObject({ '': { goodsList: [{ checkNumber: 3 }] } })
  end()
})

test('a piece that is scanned before a warehouse was chosen marks where to choose one', async () => {
  const { editor, scan, end } = open()
  editor.storehouse.value = undefined
  await scan()
  expect(showFail).toHaveBeenCalledWith('请先选择仓库再扫码添加商品')
  expect(editor.isRefused.value).toBe(true)
  end()
})

test('lines stand in the order of their scans, whichever the backend finds first', async () => {
  const { editor, scan, end } = open()
  const slow = held<never>()
  vi.mocked(searchGoodsForSku).mockReturnValueOnce(slow.promise)
  await scan()
  vi.mocked(searchGoodsForSku).mockResolvedValueOnce(found({ ...shirt, goodsSn: 'T2' }))
  await scan()
  slow.reply(found(shirt))
  await flushPromises()
  expect(editor.lines.value).toMatchObject([{ goodsSn: 'T1' }, { goodsSn: 'T2' }])
  expect(editor.latest.value.key).toContain('T2')
  end()
})

test('a piece scanned just before is in the document, one scanned while it is sent is refused', async () => {
  const { editor, refreshList, scan, end } = open()
  await scan()
  const lookup = held<never>()
  vi.mocked(searchGoodsForSku).mockReturnValueOnce(lookup.promise)
  await scan()
  const sent = editor.submitStocktake(2)
  await scan()
  expect(showFail).toHaveBeenCalledExactlyOnceWith('正在提交单据，请稍后再扫码')
  expect(confirmRetailStoreOrder).not.toHaveBeenCalled()
  lookup.reply(found(shirt))
  await sent
  expect(confirmRetailStoreOrder).toHaveBeenCalledExactlyOnceWith({
    storeOrder: { allStore: 2, storehouseId: 1, storeId: 1 },
    storeOrderDtList: [{ goodsSn: 'T1', colorId: 2, sizeId: 3, number: 2, beforeNumber: 7 }]
  })
  expect(refreshList).toHaveBeenCalledOnce()
  expect(editor.lines.value).toEqual([])
  end()
})

test('what is scanned while 清空 asks neither joins the lines nor goes with them', async () => {
  const { editor, scan, end } = open()
  await scan()
  const question = held<boolean>()
  vi.mocked(confirmed).mockReturnValueOnce(question.promise)
  const asking = editor.clearGoodsList()
  await scan()
  expect(showText).toHaveBeenCalledExactlyOnceWith('请先确认是否清空商品')
  question.reply(false)
  await asking
  expect(editor.lines.value).toMatchObject([{ checkNumber: 1 }])
  await scan()
  expect(editor.lines.value).toMatchObject([{ checkNumber: 2 }])
  await editor.clearGoodsList()
  expect(editor.lines.value).toEqual([])
  end()
})

test('a document whose answer got lost stays, and is sent again only after a question', async () => {
  const { editor, refreshList, scan, end } = open()
  await scan()
  vi.mocked(confirmRetailStoreOrder).mockRejectedValueOnce(new Error('no network'))
  await editor.submitStocktake(2)
  expect(showAlert).toHaveBeenCalledWith(expect.stringContaining('没有收到提交结果'), expect.any(Function))
  expect(editor.lines.value).toHaveLength(1)
  // Whoever has read that looks for it in the list.
  vi.mocked(showAlert).mock.lastCall![1]!()
  expect(refreshList).toHaveBeenCalledOnce()
  end()

  const again = open()
  vi.mocked(confirmed).mockResolvedValueOnce(true).mockResolvedValueOnce(false)
  await again.editor.submitStocktake(2)
  expect(confirmed).toHaveBeenLastCalledWith(expect.objectContaining({ title: '上次提交没有收到结果' }))
  expect(confirmRetailStoreOrder).toHaveBeenCalledOnce()
  await again.editor.submitStocktake(2)
  expect(confirmRetailStoreOrder).toHaveBeenCalledTimes(2)
  expect(again.refreshList).toHaveBeenCalledOnce()
  again.end()
})

test('the document after one whose answer got lost is another: only the same goods are asked about', async () => {
  const { editor, visible, scan, end } = open()
  const next = async (goodsSn: string) => {
    vi.mocked(confirmed).mockClear()
    vi.mocked(searchGoodsForSku).mockResolvedValueOnce(found({ ...shirt, goodsSn }))
    visible.value = true
    await flushPromises()
    await scan()
    await editor.submitStocktake(2)
    return vi.mocked(confirmed).mock.calls.flatMap(([{ title = '' }]) => (title.includes('可能') ? title : []))
  }
  vi.mocked(confirmRetailStoreOrder).mockRejectedValueOnce(new Error('no network'))
  await next('T8')
  vi.mocked(asked).mockResolvedValueOnce('no')
  await editor.leave()
  expect(await next('T9')).toEqual([])
  expect(await next('T8')).toEqual(['相同商品可能已经生成盘点单'])
  expect(confirmRetailStoreOrder).toHaveBeenCalledTimes(3)
  end()
})

test('the stock before is that of the warehouse chosen last, or the document waits', async () => {
  const { editor, scan, end } = open()
  await scan()
  const [first, second] = [held<ReturnType<typeof stockIn>>(), held<ReturnType<typeof stockIn>>()]
  vi.mocked(getGoodsListStoredCountNew).mockReturnValueOnce(first.promise).mockReturnValueOnce(second.promise)
  editor.storehouse.value = storehouse(2)
  void editor.updateGoodsBeforeNumber()
  editor.storehouse.value = storehouse(3)
  void editor.updateGoodsBeforeNumber()
  second.reply(stockIn(3, 30))
  await flushPromises()
  first.reply(stockIn(2, 20))
  await flushPromises()
  expect(editor.lines.value).toMatchObject([{ beforeNumber: 30 }])

  // Scanned for one warehouse, answered when another is chosen.
  const lookup = held<never>()
  vi.mocked(searchGoodsForSku).mockReturnValueOnce(lookup.promise)
  await scan()
  editor.storehouse.value = storehouse(4)
  vi.mocked(getGoodsListStoredCountNew).mockRejectedValueOnce(new Error('no network'))
  lookup.reply(found(shirt))
  await flushPromises()
  vi.mocked(getGoodsListStoredCountNew).mockResolvedValueOnce(stockIn(4, 40))
  await editor.submitStocktake(1)
  expect(confirmRetailStoreOrder).not.toHaveBeenCalled()
  await nextTick()
  await editor.submitStocktake(1)
  expect(confirmRetailStoreOrder).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({
      storeOrder: expect.objectContaining({ allStore: 1 }),
      storeOrderDtList: [expect.objectContaining({ number: 2, beforeNumber: 40 })]
    })
  )
  end()
})

test('whoever is chosen as the supplier gives their discount on what was scanned before, but on no price typed by hand', async () => {
  const scope = effectScope()
  const editor = scope.run(() => usePurchaseEditor(ref(true), () => {}))!
  const priced = (id: number) => found({ ...shirt, id, goodsSn: `T${id}`, factoryPrice: 52 })
  const scan = async (reply: Promise<never>) => {
    vi.mocked(searchGoodsForSku).mockReturnValueOnce(reply)
    ServerConfig.scannerCallbackFunction!('690')
    await flushPromises()
  }
  await scan(Promise.resolve(priced(1)))
  await scan(Promise.resolve(priced(2)))
  editor.typePrice(editor.lines.value[1]!, 'truePrice', '40')
  const late = held<never>()
  await scan(late.promise)
  editor.setOrderSupplier(8)
  late.reply(priced(3))
  await flushPromises()
  await scan(Promise.resolve(priced(4)))
  expect(editor.lines.value.map(({ truePrice }) => truePrice)).toEqual(['49.40', '40.00', '49.40', '52.00'])
  editor.setDiscount(50)
  // The picker hands back what was there.
  editor.afterSelectGoods(editor.lines.value)
  expect(editor.lines.value.map(({ truePrice }) => truePrice)).toEqual(['26.00', '26.00', '26.00', '26.00'])
  scope.stop()
})

test('a supplier is let go of once they are deleted, not because the backend refuses to tell their discount', async () => {
  const remembered = { configKey: 'purchaseList.supplier', configValue: '{"id":8,"text":"南风制衣","discount":95}' }
  appStore.commit('user/SET_USER_CONFIGS', [remembered])
  vi.mocked(getSupplier).mockResolvedValue({ statusCode: 0, content: '系统繁忙' } as never)
  const chosenAmong = async (...optionList: object[]) => {
    vi.mocked(getRetailSupplierListSelect).mockResolvedValue({ currentPage: 1, optionList } as never)
    const scope = effectScope()
    const { supplier } = scope.run(() => usePurchaseEditor(ref(true), () => {}))!
    await flushPromises()
    scope.stop()
    return supplier.value?.discount
  }
  expect(await chosenAmong({ id: 8, text: '南风制衣' })).toBe(95)
  expect(showFail).toHaveBeenCalledExactlyOnceWith('供应商折扣获取失败：系统繁忙')
  expect(await chosenAmong()).toBeUndefined()
  appStore.commit('user/SET_USER_CONFIGS', [])
})

test('what was bought is booked at what it cost, and goes back to its supplier for the same', async () => {
  appStore.commit('user/SET_ACCOUNT_LIST', [
    { id: 5, name: '余额', settlementMethod: 'balance' },
    { id: 6, name: '现金', settlementMethod: 'cash', storeId: 2 },
    { id: 7, name: '现金', settlementMethod: 'cash', storeId: 1 }
  ])
  const scope = effectScope()
  const editor = scope.run(() => usePurchaseEditor(ref(true), () => {}))!
  await flushPromises()
  editor.storehouse.value = storehouse(3)
  editor.accountId.value = 7
  editor.setOrderSupplier(8)
  editor.afterSelectGoods([
    { ...shirt, factoryPrice: 52, quantity: 2 },
    { ...shoe, factoryPrice: 100, quantity: 3 }
  ])
  await editor.submitPurchaseOrder()
  const [bought] = vi.mocked(confirmPurchase).mock.lastCall!
  const about = { accountId: 7, supplierId: 8, depotId: 3, storeId: 1 }
  const sums = { totalAmount: '404.00', finalTotalAmount: '383.80', trueTotalAmount: '383.80', alreadyPaid: 0 }
  expect(JSON.parse(bought.order)).toMatchObject({ ...about, ...sums, itemType: 1 })
  const goods = JSON.parse(bought.goods) as Record<string, never>[]
  const both = { discount: 95, packetNumber: 1, remark: '' }
  // oxfmt-ignore
  expect(goods).toEqual([
    { goodsSn: 'T1', color: 2, size: 3, quantity: 2, price: '52.00', truePrice: '49.40', amount: '104.00', trueAmount: '98.80', showOrder: 0, ...both },
    { goodsSn: 'T2', color: 5, size: 6, quantity: 3, price: '100.00', truePrice: '95.00', amount: '300.00', trueAmount: '285.00', showOrder: 1, ...both }
  ])

  appStore.commit('user/SET_USER_CONFIGS', [{ configKey: 'businessConfig', configValue: '{"zeroPaid":0}' }])
  vi.mocked(getGoodsListStoredCount).mockResolvedValue([...stockIn(3, 2), ...stockIn(3, 3, 'T2-5-6')])
  const lines = goods.map(({ color, size, ...line }) => ({ ...line, colorId: color, sizeId: size })) as never
  await returnPurchase({ ...about, purchaseSn: 'CG1', businessTime: 0 }, lines)
  const [back] = vi.mocked(confirmRejectPurchase).mock.lastCall!
  const returned = { totalAmount: '404', trueTotalAmount: '383.8', alreadyPaid: '383.8' }
  expect(JSON.parse(back.order)).toMatchObject({ ...about, ...returned, itemType: 2 })
  expect(JSON.parse(back.goods)).toEqual(goods)
  appStore.commit('user/SET_USER_CONFIGS', [])
  scope.stop()
})

test('a transfer takes each piece from one warehouse to the other, and nothing from the one into itself', async () => {
  const scope = effectScope()
  const editor = scope.run(() => useTransferEditor(ref(true), async () => true, vi.fn()))!
  await flushPromises()
  editor.outStorehouse.value = editor.inStorehouse.value = storehouse(1)
  const both = [...stockIn(1, 10), ...stockIn(1, 11, 'T2-5-6'), ...stockIn(2, 20), ...stockIn(2, 21, 'T2-5-6')]
  vi.mocked(getGoodsListStoredCount).mockResolvedValue(both)
  editor.afterSelectGoods([
    { ...shirt, transferNumber: 4 },
    { ...shoe, transferNumber: 5 }
  ])
  await editor.handleAddtransfer()
  expect(showAlert).toHaveBeenCalledExactlyOnceWith('调出仓库与调入仓库不可相同')
  expect(saveStoreTransfer).not.toHaveBeenCalled()

  editor.inStorehouse.value = { ...storehouse(2), storeId: 9 }
  editor.refreshStock()
  await flushPromises()
  await editor.handleAddtransfer()
  const [{ storeTransferOrder, goods }] = vi.mocked(saveStoreTransfer).mock.lastCall!
  const way = { outStorehouseId: 1, outStoreId: 1, inStorehouseId: 2, inStoreId: 9 }
  expect(JSON.parse(storeTransferOrder)).toMatchObject({ ...way, transferNumber: '9' })
  expect(JSON.parse(goods)).toEqual([
    { goodsSn: 'T1', colorId: 2, sizeId: 3, transferNumber: 4, outBeforeNumber: 10, inBeforeNumber: 20 },
    { goodsSn: 'T2', colorId: 5, sizeId: 6, transferNumber: 5, outBeforeNumber: 11, inBeforeNumber: 21 }
  ])
  scope.stop()
})

test('whatever two windows write, put aside and lose, each piece is booked once or given up', async () => {
  vi.useFakeTimers()
  const { whole, oneIn, oneOf } = dice(Number(process.env.RANDOM_SEED ?? 1))
  const openPage = () => {
    const page = newPage()
    return { page, ...inPage(page, open) }
  }
  const windows = [openPage(), openPage()]
  const held = () => windows.flatMap(({ visible, editor }) => (visible.value ? editor.lines.value : []))
  const isLeft = () => Object.values({ ...localStorage }).some((text) => text.includes('checkNumber'))
  const [given, booked, givenUp] = [[] as string[], [] as string[], [] as string[]]
  vi.mocked(confirmRetailStoreOrder).mockImplementation(async ({ storeOrderDtList }) => {
    booked.push(...storeOrderDtList.map(({ goodsSn }) => goodsSn))
    return { statusCode: 1 }
  })
  for (let step = 0; step < 600 || held().length || isLeft(); step++) {
    const place = whole(2)
    const { page, visible, editor, end } = windows[place]!
    const leave = (answer: 'yes' | 'no') => {
      if (answer === 'no') givenUp.push(...editor.lines.value.map(({ goodsSn }) => goodsSn))
      vi.mocked(asked).mockResolvedValue(answer)
      return editor.leave()
    }
    const ways = {
      add() {
        if (step > 600) return
        given.push(`T${step}`)
        editor.afterSelectGoods([...editor.lines.value, { ...shirt, goodsSn: `T${step}`, goodsName: '', quantity: 1 }])
      },
      putAside: () => leave('yes'),
      giveUp: () => oneIn(4) && leave('no'),
      book: () => editor.submitStocktake(2),
      reload() {
        page.isOpen = false
        end()
        windows[place] = openPage()
      }
    }
    if (visible.value) void inPage(page, oneOf(Object.values(ways)))
    else inPage(page, () => (visible.value = true))
    await vi.advanceTimersByTimeAsync(600)
    const lines = held().map(({ goodsSn }) => goodsSn)
    expect(new Set(lines).size).toBe(lines.length)
  }
  expect([...booked, ...givenUp].sort()).toEqual(given.sort())
  expect(booked.length).toBeGreaterThan(50)
  windows.forEach(({ end }) => end())
  vi.useRealTimers()
})
