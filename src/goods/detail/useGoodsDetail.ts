import { uniqBy } from 'es-toolkit'
import { reactive, ref, shallowRef } from 'vue'
import type { ColorRow, SizeRow } from '@/api/attributes'
import { getSaleDetailListSum } from '@/api/documents'
import { getGoodsMedias, getGoodsSkuJsonById, type GoodsPicture, type GoodsSku } from '@/api/goods'
import { getSupplier } from '@/api/suppliers'
import { yesTo } from '@/core/base/backend/answer'
import { accepted } from '@/core/base/backend/reply'
import { isSameId, type Id } from '@/core/base/ids'
import { showText, whileBusy } from '@/core/base/messages'
import { isGiven, type Amount } from '@/core/base/money'
import { dayjs } from '@/core/base/time'
import { appStore } from '@/core/store'
import { allColors, allSizes } from '@/core/store/shades'
import { stockOfStyle } from '@/widgets/sku/knownStock'
import type { GoodsDetailForm, HideMap } from '../edit/goodsForm'
import { stockMatrix } from './stockMatrix'

/** The row that goods are opened from, whichever list it stands in. */
export interface OpenedGoods {
  goodsId?: Id
  goodsSn: string
  goodsName?: string
  name?: string
  barCode?: string
  imagine?: string
}

interface OfGoods {
  id: Id
  name: string
  isHidden: boolean
}
type Known = ColorRow | SizeRow

const idsIn = (text?: string) => (text ?? '').split(',').filter(Boolean)
const isInUse = ({ id, status }: Known) => status === 1 || isSameId(id, 0)

/** The colours, or the sizes, of one style: in its own order, also those that are stopped or that the store doesn't know. */
function variants<Row extends Known>(ids: string | undefined, listed: OfGoods[], known: readonly Row[]) {
  const hidden = listed.filter(({ isHidden }) => isHidden)
  const list = uniqBy([...idsIn(ids), ...hidden.map(({ id }) => id)], String).map(
    (id) =>
      known.find((row) => isSameId(row.id, id)) ??
      ({ id: Number(id), name: listed.find((one) => isSameId(one.id, id))?.name ?? '' } as Row)
  )
  return {
    list,
    originalIds: listed.length ? listed.map(({ id }) => id) : idsIn(ids).map(Number),
    canHide: Object.fromEntries(hidden.map(({ id }) => [id, false])) as HideMap
  }
}

/** All about one style. Made anew for each opening, so that no late reply can belong to the goods before. */
export function useGoodsDetail({ goodsId = '', goodsSn }: OpenedGoods) {
  const form = ref<GoodsDetailForm>({ goodsVO: { name: '', goodsSn: '' } })
  const goodsSkuList = shallowRef<GoodsSku[]>([])
  const colors = shallowRef(variants<ColorRow>('', [], []))
  const sizes = shallowRef(variants<SizeRow>('', [], []))
  /** The goods' pictures; nothing until they are known. */
  const album = shallowRef<GoodsPicture[]>()
  /** Nothing until they are known; true once they couldn't be had. */
  const stock = shallowRef<ReturnType<typeof stockMatrix>>()
  const today = shallowRef<{ amount: Amount; quantity: number }>()
  const failed = reactive({ stock: false, today: false })

  /** False when the goods can't be had; the user has been told then. */
  async function getDetail() {
    const reply = await whileBusy('加载商品详情中...', () => getGoodsSkuJsonById({ id: goodsId }))
    const { goodsVO, goodsColorList, goodsSizeList } = reply
    if (!goodsVO) {
      showText(reply.content || '获取商品详情失败')
      return false
    }
    const { unit, category } = appStore.state
    colors.value = variants(
      goodsVO.colorIds,
      (goodsColorList ?? []).map((row) => ({
        id: row.colorId,
        name: row.colorName,
        isHidden: row.isHidden === 1
      })),
      allColors()
    )
    sizes.value = variants(
      goodsVO.sizeIds,
      (goodsSizeList ?? []).map((row) => ({
        id: row.sizeId,
        name: row.sizeName,
        isHidden: row.isHidden === 1
      })),
      allSizes()
    )
    goodsSkuList.value = reply.goodsSkuList ?? []
    const { blandVO, materialVO, styleVO, seasonVO } = reply
    form.value = {
      goodsVO: { ...goodsVO, categoryobj: category.categoryData.find(({ id }) => isSameId(id, goodsVO.categoryId)) },
      blandVO,
      materialVO,
      styleVO,
      seasonVO,
      UnitVo: unit.UnitSelectData.find(({ name }) => name === goodsVO.unit)
    }
    return true
  }

  async function getSupplierOfGoods() {
    const id = form.value.goodsVO.supplierId
    if (!isGiven(id)) return
    const { objSupplier } = await getSupplier({ id })
    if (objSupplier)
      form.value.supplierVO = { ...objSupplier, name: objSupplier.supplierName } as GoodsDetailForm['supplierVO']
  }
  async function getAlbum() {
    const { goodsAlbumList } = accepted(await getGoodsMedias({ goodsId }))
    album.value = goodsAlbumList ?? []
  }
  async function getSaleSum() {
    const day = dayjs()
    const [beginTime, endTime] = [day.startOf('day').toISOString(), day.endOf('day').toISOString()]
    failed.today = false
    const sums = await yesTo(getSaleDetailListSum({ goodsSn, beginTime, endTime }), '获取今日销售失败')
    failed.today = !sums
    if (sums) today.value = { amount: sums.sumTrueAmount || 0, quantity: sums.sumQuantity || 0 }
  }
  async function getStoredCount() {
    failed.stock = false
    const records = await stockOfStyle({ goodsSn })
    failed.stock = !records
    if (!records) return
    stock.value = stockMatrix(records, {
      colorIds: colors.value.list.filter(isInUse).map(({ id }) => id),
      sizeIds: sizes.value.list.filter(isInUse).map(({ id }) => id),
      storehouseIds: appStore.state.storehouse.allStorehouseList
        .filter(({ status }) => status === 1)
        .map(({ val }) => val)
    })
  }

  // What fails has been told by its request, and leaves its place empty.
  const ignore = () => {}
  /** All of it, the stock last. */
  async function load() {
    failed.stock = false
    if (!(await getDetail().catch(ignore))) return void (failed.stock = true)
    getAlbum().catch(ignore)
    getSupplierOfGoods().catch(ignore)
    void getSaleSum()
    await getStoredCount()
  }

  return {
    form,
    goodsSkuList,
    colors,
    sizes,
    album,
    stock,
    today,
    failed,
    load,
    getAlbum,
    /** The goods' colours and sizes say what counts: where they haven't come, all is asked for again. */
    getStoredCount: () => (form.value.goodsVO.id ? getStoredCount() : load()),
    getSaleSum
  }
}
export type LoadedGoods = ReturnType<typeof useGoodsDetail>
