import { mount } from '@vue/test-utils'
import { AxiosError } from 'axios'
import { beforeEach, expect, test, vi } from 'vitest'
import { computed } from 'vue'
import type { GoodsPicture } from '@/api/goods'
import { httpRequest } from '@/core/base/backend/request'
import { emit } from '@/core/base/events'
import * as messages from '@/core/base/messages'
import { confirmed, showAlert } from '@/core/base/messages'
import { appStore } from '@/core/store'
import { useArrivalNotice } from '@/widgets/arrivals'
import type { GoodsEditProps } from './goodsForm'
import { usePictures } from './usePictures'
import { useSkuBarcodeGenerator } from './useSkuBarcodeGenerator'
import { useStyleForm } from './useStyleForm'

vi.mock('@/core/base/backend/request', () => ({ httpRequest: vi.fn() }))
vi.mock('@/core/base/messages', async (original) => ({
  ...(await original<object>()),
  showAlert: vi.fn(),
  confirmed: vi.fn()
}))

/** Replies by the end of the path; a promise keeps its request waiting. */
let replies: Record<string, unknown>
const asked = (path: string) => vi.mocked(httpRequest).mock.calls.filter(([{ url }]) => url.endsWith(`${path}.ac`))
beforeEach(() => {
  replies = {}
  vi.mocked(httpRequest)
    .mockReset()
    .mockImplementation(async ({ url }) => {
      const reply = replies[url.split('/').at(-1)!.replace('.ac', '')]
      return (await reply) ?? { statusCode: 0 }
    })
  appStore.commit('user/SET_USER_LOGIN_INFO', { userVO: { id: 1, cid: 9 } })
  appStore.commit('user/SET_COMPANY_CONFIG', {
    company: { id: 9, comName: '' },
    companyConfigList: [{ configKey: 'goodsSngennerator', configValue: '{"enable":1}' }]
  } as never)
  appStore.commit('color/getColors', [{ id: 1, name: '红', status: 1, isDefault: 1 }])
  appStore.commit('size/getsizeArr', [{ id: 9, name: 'M', status: 1, isDefault: 1 }])
})
const nextNumber = (nextGoodsSn: string) => ({ statusCode: 1, object: { nextGoodsSn } })
const BARCODES = {
  statusCode: 1,
  object: { nextBarcode: '2000000000015', barcodeConfig: { status: 1, barcodeItem: 1 } }
}

test('what an opening fills in late is no change, and never replaces what was typed', async () => {
  replies.getRetailNextBarcode = BARCODES
  replies.generateOneGoodsSn = nextNumber('Q1')
  const form = useStyleForm('edit', vi.fn())
  await form.open()
  await vi.waitFor(() => expect(form.style.value.goodsVO).toMatchObject({ goodsSn: 'Q1', barCode: '2000000000015' }))
  expect(form.isUnchanged()).toBe(true)

  let arrive = (_reply: unknown) => {}
  replies.generateOneGoodsSn = new Promise((resolve) => (arrive = resolve))
  await form.open(undefined, '4006381333931')
  form.style.value.goodsVO.goodsSn = 'mine'
  arrive(nextNumber('Q2'))
  await new Promise((resolve) => setTimeout(resolve))
  form.rebuild()
  expect(form.style.value.goodsVO).toMatchObject({ goodsSn: 'mine', barCode: '4006381333931' })
  expect(form.isUnchanged()).toBe(false)
})

test('a draft is for its user alone, once, and counts as unsaved', async () => {
  const form = useStyleForm('edit', vi.fn())
  await form.open()
  form.style.value.goodsVO.name = '围巾'
  form.keepDraft()
  appStore.commit('user/SET_USER_LOGIN_INFO', { userVO: { id: 2, cid: 9 } })
  await form.open()
  expect(form.style.value.goodsVO.name).toBe('')
  appStore.commit('user/SET_USER_LOGIN_INFO', { userVO: { id: 1, cid: 9 } })
  await form.open()
  expect([form.style.value.goodsVO.name, form.isUnchanged()]).toEqual(['围巾', false])
  await form.open()
  expect([form.style.value.goodsVO.name, form.isUnchanged()]).toEqual(['', true])
})

test('taps in a row save once; a number in use saves nothing', async () => {
  vi.useFakeTimers()
  const saved = vi.fn()
  const form = useStyleForm('quick', saved)
  await form.open()
  Object.assign(form.style.value.goodsVO, { name: '围巾', goodsSn: 'W1' })
  replies.getGoodsInfoByGoodsSn = { statusCode: 1, object: { name: '帽子' } }
  replies.goodsSkuInsert = { statusCode: 1, object: { id: 5 } }
  const tapTwice = async () => {
    void form.submit()
    void form.submit()
    await vi.advanceTimersByTimeAsync(600)
  }
  await tapTwice()
  expect(asked('goodsSkuInsert')).toHaveLength(0)
  replies.getGoodsInfoByGoodsSn = { statusCode: 1 }
  await tapTwice()
  vi.useRealTimers()
  expect(asked('goodsSkuInsert')).toHaveLength(1)
  expect(saved).toHaveBeenCalledWith({ id: 5 }, expect.anything())
})

test('a save waits for the codes and pictures of its goods; without a picture that fails it is for the next press', async () => {
  let noteArrival = (_arrival: Promise<boolean>) => {}
  let pictures!: ReturnType<typeof usePictures>
  const album = {
    setup() {
      noteArrival = useArrivalNotice()
      const imgList = computed({
        get: () => form.style.value.imgList,
        set: (list) => void (form.style.value.imgList = list)
      })
      pictures = usePictures(imgList, () => undefined, vi.fn())
    },
    template: '<i />'
  }
  let form!: ReturnType<typeof useStyleForm>
  mount({ components: { album }, setup: () => void (form = useStyleForm('edit', vi.fn())), template: '<album />' })
  const late = (reply: object) => new Promise((resolve) => setTimeout(() => resolve(reply), 700))
  replies.getRetailNextBarcode = late(BARCODES)
  replies.generateOneGoodsSn = late(nextNumber('Q1'))
  replies.getGoodsInfoByGoodsSn = replies.goodsSkuInsert = { statusCode: 1 }
  void form.open()
  form.style.value.goodsVO.name = '围巾'
  for (const sourceId of [1, 2]) await pictures.toggle({ sourceId, imgUrl: `/${sourceId}.jpg` })
  pictures.setMain(form.style.value.imgList[1]!)
  noteArrival(late({}).then(() => false))
  await form.submit()
  expect(showAlert).toHaveBeenLastCalledWith(expect.stringContaining('商品尚未保存'))
  expect(asked('goodsSkuInsert')).toHaveLength(0)
  await form.submit()
  const sent = decodeURIComponent(String(asked('goodsSkuInsert')[0]![0].data))
  expect(sent).toMatch(/Q1.*2000000000015/)
  expect(sent).toMatch(/previewImg[^}]*2.jpg/)
})

test('new goods whose answer got lost may exist: nothing is sent again unasked, under whatever number', async () => {
  vi.useFakeTimers()
  const form = useStyleForm('quick', vi.fn())
  await form.open()
  Object.assign(form.style.value.goodsVO, { name: '围巾', goodsSn: 'W1' })
  replies.getGoodsInfoByGoodsSn = { statusCode: 1 }
  const save = async () => {
    void form.submit()
    await vi.advanceTimersByTimeAsync(600)
    return asked('goodsSkuInsert').length
  }
  const lost = Promise.reject(new AxiosError('Network Error'))
  lost.catch(() => {})
  replies.goodsSkuInsert = lost
  expect(await save()).toBe(1)
  expect(showAlert).toHaveBeenCalledWith(expect.stringContaining('可能已经新增'))

  form.keepDraft()
  await form.open()
  form.style.value.goodsVO.goodsSn = 'W2'
  vi.mocked(confirmed).mockResolvedValueOnce(false).mockResolvedValueOnce(true)
  expect(await save()).toBe(1)
  expect(confirmed).toHaveBeenCalledWith(expect.objectContaining({ message: expect.stringContaining('W1') }))
  replies.goodsSkuInsert = { statusCode: 0, content: '货号重复' }
  expect([await save(), await save()]).toEqual([2, 3])
  vi.useRealTimers()
})

test('a draft gets new codes in place of those that were made for it; typed ones stay', async () => {
  appStore.commit('color/getColors', [
    { id: 1, name: '红', status: 1, isDefault: 1 },
    { id: 2, name: '蓝', status: 1 }
  ])
  const next = (nextBarcode: string, barcodeItem: number) => ({
    statusCode: 1,
    object: { nextBarcode, barcodeConfig: { status: 1, barcodeItem } }
  })
  replies.getRetailNextBarcode = next('2000000000015', 2)
  const form = useStyleForm('edit', vi.fn())
  await form.open()
  form.style.value.colorData.push({ id: 2, name: '蓝' })
  form.rebuild()
  const codes = () => form.style.value.goodsSkuList.map(({ skuBarCode }) => skuBarCode)
  expect(codes()).toEqual(['2000000000015', '2000000000022'])
  form.style.value.goodsSkuList[1]!.skuBarCode = 'mine'
  await form.generateBarcode()
  expect(form.style.value.goodsVO.barCode).toBe('2000000000039')
  form.keepDraft()

  // Meanwhile other goods have got these, and no codes are given unasked any more.
  replies.getRetailNextBarcode = next('2000000000046', 0)
  await form.open()
  expect([form.style.value.goodsVO.barCode, ...codes()]).toEqual(['2000000000046', '2000000000053', 'mine'])
})

test('colours that are put back have their first stock and their codes again, but none that somebody else has got since', async () => {
  appStore.commit('storehouse/SET_ALL_STOREHOUSE_LIST', [{ val: 5, text: '一号仓', storeId: 1, status: 1 }])
  const form = useStyleForm('edit', vi.fn())
  await form.open()
  const { style } = form
  const [red] = style.value.colorData
  const change = (...colors: typeof style.value.colorData) => {
    style.value.colorData = colors
    form.rebuild()
  }
  style.value.goodsSkuList[0]!.skuBarCode = 'R'
  style.value.submitGoodsStoredMap = { 5: { 1: { 9: 12 } } }
  change({ id: 2, name: '蓝' })
  expect(form.storehouseInitTotal.value).toBe(0)
  change({ id: 2, name: '蓝' }, red!)
  expect(form.storehouseInitTotal.value).toBe(12)
  expect(style.value.goodsSkuList.map(({ skuBarCode }) => skuBarCode)).toEqual([undefined, 'R'])
  change({ id: 2, name: '蓝' })
  style.value.goodsSkuList[0]!.skuBarCode = 'R'
  change({ id: 2, name: '蓝' }, red!)
  expect(style.value.goodsSkuList.map(({ skuBarCode }) => skuBarCode)).toEqual(['R', ''])
})

test('changes that a sign-out interrupts come back to their user, onto the goods as they are by then', async () => {
  const goods = (goodsVO: object): GoodsEditProps => ({
    selectObj: { goodsId: 5 },
    form: {
      goodsVO: { id: 5, name: '围巾', goodsSn: 'W1', retailPriceArea: 59, colorIds: '1', sizeIds: '9', ...goodsVO }
    },
    goodsSkuList: [{ colorId: 1, sizeId: 9, skuBarCode: '690' }]
  })
  const form = useStyleForm('edit', vi.fn())
  await form.open(goods({}))
  const { goodsVO, goodsSkuList } = form.style.value
  goodsVO.retailPriceArea = 49
  goodsSkuList[0]!.skuSn = 'W1-M'
  form.style.value.sizeData.push({ id: 10, name: 'L' } as never)
  form.rebuild()
  const user = appStore.state.user.userLoginInfo!
  appStore.commit('user/SET_USER_LOGIN_INFO', {})
  emit('signedOut')

  appStore.commit('user/SET_USER_LOGIN_INFO', user)
  const again = useStyleForm('edit', vi.fn())
  await again.open(goods({ name: '羊毛围巾', factoryPrice: 20 }))
  expect(again.style.value).toMatchObject({
    goodsVO: { name: '羊毛围巾', factoryPrice: 20, retailPriceArea: '49.00' },
    goodsSkuList: [{ sizeId: 9, skuBarCode: '690', skuSn: 'W1-M' }, { sizeId: 10 }]
  })
  expect(again.isUnchanged()).toBe(false)
  await again.open(goods({}))
  expect(again.isUnchanged()).toBe(true)
})

test('codes that are made of the article number follow it', async () => {
  appStore.commit('color/getColors', [{ id: 1, name: '红', code: '01', status: 1, isDefault: 1 }])
  appStore.commit('size/getsizeArr', [{ id: 9, name: 'M', code: '02', status: 1, isDefault: 1 }])
  const barcodeConfig = { status: 1, barcodeItem: 2, skuBarcodeRuleType: 1 }
  replies.getRetailNextBarcode = { statusCode: 1, object: { nextBarcode: '2000000000015', barcodeConfig } }
  const form = useStyleForm('edit', vi.fn())
  await form.open()
  const [sku] = form.style.value.goodsSkuList
  form.style.value.goodsVO.goodsSn = 'W1'
  await vi.waitFor(() => expect(sku!.skuBarCode).toBe('W10102'))
  sku!.skuBarCode = 'mine'
  form.style.value.goodsVO.goodsSn = 'W2'
  await new Promise((resolve) => setTimeout(resolve))
  expect(sku!.skuBarCode).toBe('mine')
})

const next = (nextBarcode: string, barcodeItem = 1) => ({
  statusCode: 1,
  object: { nextBarcode, barcodeConfig: { status: 1, barcodeItem } }
})
const sentCodes = (request: string) => {
  const form = new URLSearchParams(asked(request).at(-1)![0].data as string)
  const { barCode } = JSON.parse(form.get('goodModel')!) as { barCode: string }
  const skus = JSON.parse(form.get('skuModelList')!) as { skuBarCode: string }[]
  return [barCode, ...skus.map(({ skuBarCode }) => skuBarCode)]
}

test('codes that others have taken by the time of saving are drawn anew, all but typed ones', async () => {
  replies.getRetailNextBarcode = next('2000000000015', 2)
  replies.getGoodsInfoByGoodsSn = replies.goodsSkuInsert = { statusCode: 1 }
  const form = useStyleForm('quick', vi.fn())
  await form.open()
  form.style.value.colorData.push({ id: 2, name: '蓝' }, { id: 3, name: '绿' })
  appStore.commit('color/getColors', form.style.value.colorData)
  form.rebuild()
  await form.generateBarcode()
  Object.assign(form.style.value.goodsVO, { name: '围巾', goodsSn: 'W1' })
  form.style.value.goodsSkuList[1]!.skuBarCode = 'mine'
  replies.goodsSkuInsert = { statusCode: 0 }
  await form.submit()
  expect(sentCodes('goodsSkuInsert')).toEqual(['2000000000046', '2000000000015', 'mine', '2000000000039'])

  replies.getRetailNextBarcode = next('2000000000022', 2)
  await form.submit()
  expect(sentCodes('goodsSkuInsert')).toEqual(['2000000000022', '2000000000039', 'mine', '2000000000046'])

  // A sequence of other signs has no second code.
  replies.getRetailNextBarcode = next('A1', 2)
  const showText = vi.spyOn(messages, 'showText')
  await form.submit()
  expect(asked('goodsSkuInsert')).toHaveLength(2)
  expect(showText).toHaveBeenCalledWith('生成条码失败，请稍后重试或检查条码配置')
})

test('codes that could not be given at the opening are there with the save', async () => {
  replies.getGoodsInfoByGoodsSn = replies.goodsSkuInsert = { statusCode: 1 }
  const form = useStyleForm('edit', vi.fn())
  await form.open()
  Object.assign(form.style.value.goodsVO, { name: '围巾', goodsSn: 'W1' })
  replies.getRetailNextBarcode = next('2000000000015')
  await form.submit()
  expect(sentCodes('goodsSkuInsert')).toEqual(['2000000000015'])
})

test('生成 asks again for rules that never came', async () => {
  const lost = Promise.reject(new AxiosError('Network Error'))
  lost.catch(() => {})
  replies.getRetailNextBarcode = replies.getNextSkuBarcode = lost
  const form = useStyleForm('edit', vi.fn())
  await form.open()
  const { goodsVO, goodsSkuList } = form.style.value
  const popup = useSkuBarcodeGenerator({
    skus: computed(() => goodsSkuList),
    goodsBarCode: () => goodsVO.barCode!,
    goodsSn: () => ''
  })
  await popup.getBarcodeConfig()
  replies.getRetailNextBarcode = replies.getNextSkuBarcode = next('2000000000015')
  await form.generateBarcode()
  await popup.batchGenerateBarcode()
  expect([goodsVO.barCode, goodsSkuList[0]!.skuBarCode]).toEqual(['2000000000015', '2000000000022'])
})

test('codes of single pieces that nobody has answered for are asked for by the save, which tells what is missing', async () => {
  const lost = Promise.reject(new AxiosError('Network Error'))
  lost.catch(() => {})
  replies.getNextSkuBarcode = lost
  replies.getGoodsInfoByGoodsSn = replies.goodsSkuInsert = { statusCode: 1 }
  const form = useStyleForm('edit', vi.fn())
  await form.open()
  Object.assign(form.style.value.goodsVO, { name: '围巾', goodsSn: 'W1' })
  const skus = computed(() => form.style.value.goodsSkuList)
  const popup = useSkuBarcodeGenerator({ skus, goodsBarCode: () => '', goodsSn: () => 'W1' })
  await popup.getBarcodeConfig()
  vi.mocked(confirmed).mockResolvedValueOnce(false)
  await form.submit()
  expect(confirmed).toHaveBeenLastCalledWith(
    expect.objectContaining({ message: expect.stringContaining('1个单品的条码获取失败') })
  )
  expect(asked('goodsSkuInsert')).toHaveLength(0)
  replies.getNextSkuBarcode = next('2000000000015')
  await form.submit()
  expect(sentCodes('goodsSkuInsert')).toEqual(['', '2000000000015'])

  // Some have one, which may be taken by now.
  form.style.value.colorData.push({ id: 2, name: '蓝' })
  appStore.commit('color/getColors', form.style.value.colorData)
  form.rebuild()
  replies.getNextSkuBarcode = lost
  await popup.getBarcodeConfig()
  await form.submit()
  for (const doubt of ['是否已被其他商品使用', '1个单品的条码获取失败'])
    expect(vi.mocked(confirmed).mock.lastCall![0].message).toContain(doubt)
})

test('pictures of saved goods are no reason to ask before leaving, unless they couldn’t be saved', async () => {
  const form = useStyleForm('edit', vi.fn())
  const imgArr = [1, 2].map((id) => ({ id, imgId: id, imgUrl: `/${id}.jpg`, type: 2 - id }) as GoodsPicture)
  await form.open({ selectObj: { goodsId: 5 }, form: { goodsVO: { id: 5, name: '围巾', goodsSn: 'W1' } }, imgArr })
  form.style.value.imgList = [
    { ...imgArr[1], type: 1 },
    { id: 3, imgId: 3 }
  ]
  expect(form.isUnchanged()).toBe(true)
  form.style.value.imgList.push({ imgId: 4 })
  expect(form.isUnchanged()).toBe(false)
})

test('a made code comes back with unsaved changes, and is still known as one', async () => {
  const goodsVO = { id: 5, name: '围巾', goodsSn: 'W1', barCode: '690', colorIds: '1', sizeIds: '9' }
  const goods: GoodsEditProps = { selectObj: { goodsId: 5 }, form: { goodsVO }, goodsSkuList: [] }
  replies.getRetailNextBarcode = next('2000000000015')
  const form = useStyleForm('edit', vi.fn())
  await form.open(goods)
  vi.mocked(confirmed).mockResolvedValueOnce(true)
  await form.generateBarcode()
  expect(form.style.value.goodsVO.barCode).toBe('2000000000015')
  window.dispatchEvent(new Event('pagehide'))

  const again = useStyleForm('edit', vi.fn())
  await again.open(goods)
  expect(again.style.value.goodsVO.barCode).toBe('2000000000015')
  replies.getRetailNextBarcode = next('2000000000022')
  replies.goodsSkuUpdate = { statusCode: 1 }
  await again.submit()
  expect(sentCodes('goodsSkuUpdate')).toEqual(['2000000000022'])
})

test('new goods outlive a tablet that ends the till behind its camera, and are no draft once they are seen again', async () => {
  window.cordova = {}
  const hidden = vi.spyOn(document, 'hidden', 'get')
  const show = (isSeen: boolean) => {
    hidden.mockReturnValue(!isSeen)
    document.dispatchEvent(new Event('visibilitychange'))
  }
  const companyConfigList = [
    { configKey: 'goodsSngennerator', configValue: '{"enable":1}' },
    { configKey: 'warnNumberTop', configValue: '200' }
  ]
  appStore.commit('user/SET_COMPANY_CONFIG', { company: { id: 9, comName: '' }, companyConfigList } as never)
  replies.generateOneGoodsSn = nextNumber('Q1')
  const form = useStyleForm('edit', vi.fn())
  await form.open()
  const typed = { name: '围巾', goodsSn: 'W1', warnNumberTop: 5 }
  Object.assign(form.style.value.goodsVO, typed)
  const afterRestart = async () => {
    const next = useStyleForm('edit', vi.fn())
    await next.open()
    await new Promise((resolve) => setTimeout(resolve))
    return next.style.value.goodsVO
  }
  show(false)
  expect(await afterRestart()).toMatchObject(typed)
  show(true)
  show(false)
  show(true)
  expect([(await afterRestart()).name, form.isUnchanged()]).toEqual(['', false])
  window.cordova = undefined
})

test('a number that nobody has typed gives way when it is taken, but not to the same goods once more', async () => {
  replies.generateOneGoodsSn = nextNumber('Q1')
  const form = useStyleForm('edit', vi.fn())
  await form.open()
  await vi.waitFor(() => expect(form.style.value.goodsVO.goodsSn).toBe('Q1'))
  form.style.value.goodsVO.name = '围巾'
  const taken = ['Q1', 'Q2']
  vi.mocked(httpRequest).mockImplementation(async ({ url, params, data }) => {
    if (url.includes('generateOneGoodsSn')) return nextNumber(`Q${taken.length + 1}`)
    if (url.includes('NextBarcode')) return { statusCode: 0 }
    if (!url.includes('getGoodsInfoByGoodsSn')) return Promise.reject(new AxiosError('Network Error'))
    const isTaken = taken.some((number) => JSON.stringify([url, params, data]).includes(number))
    return { statusCode: 1, ...(isTaken && { object: { name: '帽子' } }) }
  })
  await form.submit()
  expect(form.style.value.goodsVO.goodsSn).toBe('Q3')
  expect(asked('goodsSkuInsert')).toHaveLength(1)

  taken.push('Q3')
  vi.mocked(confirmed).mockResolvedValueOnce(true)
  await form.submit()
  expect(form.style.value.goodsVO.goodsSn).toBe('Q3')
  expect(asked('goodsSkuInsert')).toHaveLength(1)
})
