import { debounce, sumBy } from 'es-toolkit'
import { computed, onScopeDispose, reactive, ref, shallowRef } from 'vue'
import type { Id } from '@/core/base/ids'
import { perUser } from '@/core/base/kept/storage'
import { confirmed, showText } from '@/core/base/messages'
import { appStore } from '@/core/store'
import { currentUserId, rememberSetting, userSetting } from '@/core/store/userSettings'
import { useLabelPrinting } from '@/widgets/useLabelPrinting'
import { ORIGINS } from './origins'
import { BY_GOODS, BY_SKU, useLabelPrintGoods, type LabelPrintRow } from './useLabelPrintGoods'
import { usePriceStores } from './usePriceStores'

/** What the table can do with its ticks. */
interface Ticks {
  clearSelection: () => void
  toggleRowSelection: (rows: LabelPrintRow | LabelPrintRow[], selected?: boolean) => void
}
export type LabelPrint = ReturnType<typeof useLabelPrintPopup>

/** Switches of each user's own, on this device. */
const switches = { zeroNumber: perUser<number>('zeroNumber'), existsBarcode: perUser<number>('existsBarcode') }

/** Which goods labels are printed of, how many, and the printing. With `select`, of these goods alone. */
export function useLabelPrintPopup(select: { goodsId?: Id; goodsSn: string } | undefined, ticks: () => Ticks | null) {
  const origin = select ? ORIGINS.detail : ORIGINS.list
  const { user } = appStore.state
  const userId = currentUserId()

  const selectValue = ref(String(userSetting('printBarCodeSelectValue')) === BY_GOODS ? BY_GOODS : BY_SKU)
  const isSku = computed(() => selectValue.value === BY_SKU)
  /** Rows are searched and ticked. */
  const picks = computed(() => origin.picksGoods || isSku.value)

  const unfiltered = () => ({
    blandId: '' as Id,
    categoryIdsStr: '' as Id,
    storehouseId: user.defaultConfig.storeHouse?.id ?? ''
  })
  const searchForm = reactive({
    ...unfiltered(),
    zeroNumber: switches.zeroNumber.get(userId) ?? 0,
    existsBarcode: switches.existsBarcode.get(userId) ?? 1
  })
  const searchInputValue = ref('')
  /** The first list is what the popup opens with: the backend is told less of it. */
  let isRestarted = false
  /** The filters that count. */
  let tempParams = { ...searchForm, ...(origin.startsWithSoldOut && { zeroNumber: 0 }) }

  function query() {
    const { zeroNumber, storehouseId, existsBarcode, ...ofGoods } = tempParams
    const text = searchInputValue.value
    const common = {
      listModel: selectValue.value,
      storehouseId,
      existsBarcode,
      ...(zeroNumber && picks.value && { minNumber: 1, zeroNumber: 1, existsNumber: 1 })
    }
    if (!select)
      return {
        ...common,
        ...ofGoods,
        specs: '',
        name: text,
        barCode: text,
        goodsSn: text,
        skuBarCode: text,
        ...(stores.inForce.value !== undefined && { storeId: stores.inForce.value })
      }
    const { goodsId, goodsSn } = select
    const ofSku = { lstGoodsSn: [goodsSn], skuBarCode: text, ...(isRestarted && { goodsId }) }
    return { ...common, id: goodsId, ...(isSku.value && ofSku) }
  }

  const labels = useLabelPrinting()
  const stores = usePriceStores(labels, () => handlegetList())
  const restored = origin.hasPriceStores ? stores.restorePrintStore() : undefined
  const list = useLabelPrintGoods(query, async () => {
    await restored
    return labels.template()
  })
  const goodsList = computed(() => list.tableOption.list as LabelPrintRow[])

  const selection = shallowRef<LabelPrintRow[]>([])
  const printed = computed(() => (picks.value ? selection.value : goodsList.value))
  const totalPrintNumber = computed(() => sumBy(printed.value, ({ printNum }) => printNum))

  function restart() {
    debounceSearch.cancel()
    ticks()?.clearSelection()
    isRestarted = true
    void list.restartList()
  }
  function keepMode() {
    void rememberSetting({ configKey: 'printBarCodeSelectValue', configValue: selectValue.value, device: 2 })
  }
  function handlegetList() {
    if (!origin.filtersWait) tempParams = { ...searchForm }
    restart()
    keepMode()
  }

  const PanelVisible = ref(false)
  let isAsking = false
  async function handleSearchList(source?: 'input') {
    debounceSearch.cancel()
    // What is scanned meanwhile is searched once the question is answered.
    if (isAsking) return
    if (selection.value.length) {
      isAsking = true
      const goesOn = await confirmed({ message: '已选商品将会被清空，是否继续操作' })
      isAsking = false
      if (!goesOn) return
    }
    if (source !== 'input' || !origin.filtersWait) tempParams = { ...searchForm }
    PanelVisible.value = false
    restart()
  }
  const debounceSearch = debounce(() => handleSearchList('input'), 500)
  onScopeDispose(debounceSearch.cancel)
  function searchCode(code: string) {
    if (!picks.value) return
    searchInputValue.value = code
    void handleSearchList()
  }
  function resetSearchForm() {
    searchInputValue.value = ''
    Object.assign(searchForm, unfiltered())
    tempParams = { ...searchForm }
  }
  const keepSwitch = (name: keyof typeof switches) => switches[name].set(userId, searchForm[name])

  /** Rows without labels can't be ticked. */
  const untick = (rows: LabelPrintRow[]) =>
    ticks()?.toggleRowSelection(
      rows.filter(({ printNum }) => !printNum),
      false
    )
  function setCopies(copiesOf: (row: LabelPrintRow) => number) {
    for (const row of goodsList.value) row.printNum = copiesOf(row)
    untick(goodsList.value)
  }

  async function handleSubmit() {
    if (!printed.value.length) return showText('请选择商品')
    if (!totalPrintNumber.value) return showText('请选择打印份数')
    if (!(await stores.mayPrint())) return
    const storeId = stores.inForce.value
    const goodsInfos = printed.value.map(({ goodsSn, printNum: times, colorId, sizeId, goodsId, goodId }) => ({
      goodsSn,
      times,
      ...(isSku.value && { colorId, sizeId }),
      ...(storeId !== undefined && { goodsId: goodsId ?? goodId })
    }))
    return labels.printLabels(goodsInfos, { isSku: isSku.value, storeId })
  }

  void list.restartList()
  if (origin.keepsModeOnOpening) keepMode()

  return {
    origin,
    selectValue,
    isSku,
    picks,
    searchForm,
    searchInputValue,
    PanelVisible,
    list,
    selection,
    printed,
    totalPrintNumber,
    stores,
    handlegetList,
    handleSearchList,
    debounceSearch,
    searchCode,
    resetSearchForm,
    keepSwitch,
    untick,
    setCopies,
    handleSubmit
  }
}
