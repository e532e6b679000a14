import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { getGoodsListForPrintBarcode, type LabelGoodsRow } from '@/api/goods'
import { getBarcodeDefaultTemplate } from '@/api/printing'
import { showFail, showText } from '@/core/base/messages'
import { appStore } from '@/core/store'
import { useLabelPrinting } from '@/widgets/useLabelPrinting'
import { BY_GOODS, BY_SKU } from './useLabelPrintGoods'
import { useLabelPrintPopup } from './useLabelPrintPopup'

const gotoPrint = vi.hoisted(() => vi.fn(async () => {}))
vi.mock('@/devices/printing/usePrint', () => ({ usePrint: () => ({ gotoPrint }) }))
vi.mock('@/api/goods')
vi.mock('@/api/printing')
vi.mock('@/api/session', () => ({ saveUserConfig: async () => ({ statusCode: 1 }) }))
vi.mock('@/core/base/messages', { spy: true })

const rows = (...list: Partial<LabelGoodsRow>[]) =>
  ({ statusCode: 1, object: { page: 1, total: 1, records: list.length, rows: list } }) as never
const inUse = (orderType: number, printObj: object) =>
  ({ statusCode: 1, object: { orderType, jsonContent: JSON.stringify({ document: {}, printObj }) } }) as never

/** Opened, with the list there. Its ticks are those of the composable. */
function open(select?: { goodsId: number; goodsSn: string }) {
  const scope = effectScope()
  const labels = scope.run(() => useLabelPrintPopup(select, () => null))!
  /** What the backend is asked for last. */
  const asked = async () => {
    await flushPromises()
    return vi.mocked(getGoodsListForPrintBarcode).mock.lastCall?.[0]
  }
  return { labels, asked, close: () => scope.stop() }
}

beforeEach(() => {
  vi.clearAllMocks()
  localStorage.clear()
  appStore.commit('user/SET_DEFAULT_STOREHOUSE', { id: 7 } as never)
  vi.mocked(getBarcodeDefaultTemplate).mockResolvedValue(inUse(203, { times: '2' }))
  vi.mocked(getGoodsListForPrintBarcode).mockResolvedValue(rows({ goodsSn: 'T1' }))
})

test('one style: all its SKUs at first, then those that the filter leaves; by goods it is printed without being ticked', async () => {
  localStorage.setItem('zeroNumber', JSON.stringify({ '': 1 }))
  const { labels, asked } = open({ goodsId: 5, goodsSn: 'T1' })
  expect(await asked()).toMatchObject({
    id: 5,
    lstGoodsSn: ['T1'],
    listModel: BY_SKU,
    storehouseId: 7,
    existsBarcode: 1
  })
  expect(await asked()).not.toHaveProperty('zeroNumber')
  labels.handlegetList()
  expect(await asked()).toMatchObject({ zeroNumber: 1, minNumber: 1, existsNumber: 1 })

  labels.selectValue.value = BY_GOODS
  labels.handlegetList()
  expect(await asked()).not.toHaveProperty('zeroNumber')
  await labels.handleSubmit()
  const job = { printLabelOrderType: 203, goodsInfos: JSON.stringify([{ goodsSn: 'T1', times: 2 }]) }
  expect(gotoPrint).toHaveBeenCalledExactlyOnceWith(job)
  labels.setCopies(() => 0)
  await labels.handleSubmit()
  expect(showText).toHaveBeenLastCalledWith('请选择打印份数')
})

test('all goods: a text that is typed leaves filters alone that are still being set; a scanned code takes them over', async () => {
  const { labels, asked } = open()
  labels.searchForm.blandId = 3
  labels.searchInputValue.value = '短袖'
  await labels.handleSearchList('input')
  expect(await asked()).toMatchObject({ name: '短袖', skuBarCode: '短袖', blandId: '' })
  labels.searchCode('690')
  expect(await asked()).toMatchObject({ name: '690', goodsSn: '690', blandId: 3 })
})

test('the list comes without a template too, but nothing is printed until there is one; a closed popup asks for nothing', async () => {
  vi.mocked(getBarcodeDefaultTemplate).mockRejectedValueOnce(new Error('no network')).mockRejectedValueOnce(new Error())
  const { labels } = open({ goodsId: 5, goodsSn: 'T1' })
  await flushPromises()
  labels.selection.value = labels.list.tableOption.list as never
  expect(labels.totalPrintNumber.value).toBe(1)
  await labels.handleSubmit()
  expect(showFail).toHaveBeenCalledExactlyOnceWith('获取标签模板失败，请重试')
  expect(gotoPrint).not.toHaveBeenCalled()
  await labels.handleSubmit()
  expect(gotoPrint).toHaveBeenCalledOnce()

  vi.mocked(getGoodsListForPrintBarcode).mockClear()
  open().close()
  await flushPromises()
  expect(getGoodsListForPrintBarcode).not.toHaveBeenCalled()
})

test('labels are printed by the template that was taken into use since their screen was opened', async () => {
  vi.mocked(getBarcodeDefaultTemplate).mockResolvedValueOnce(inUse(202, {}))
  const { printLabels } = useLabelPrinting()
  await flushPromises()
  await printLabels([], { isSku: true })
  expect(gotoPrint).toHaveBeenCalledExactlyOnceWith({ printLabelOrderType: 203, goodsInfos: '[]' })
})
