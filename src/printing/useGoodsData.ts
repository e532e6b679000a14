import { computed, reactive, shallowRef } from 'vue'
import { getPriceEnabledClientItems, queryGoodsAttributeListEnable } from '@/api/printing'
import { recordsIn } from '@/core/base/backend/records'
import { isSuccess } from '@/core/base/backend/reply'
import { customTemplateSystemData } from '@/core/base/constants'
import { latest } from '@/core/base/latest'
import type { GoodsAttribute } from '@/core/trade/labels/template'
import { MEMBER_PRICE } from '@/core/trade/labels/elements'

export interface DataChoice {
  text: string
  val: string
}
export type GoodsData = ReturnType<typeof useGoodsData>

// What fails has been told by its request; the rest can be chosen.
const ignore = () => {}

/** What labels can show of goods: what every shop has, prices of member categories, the company's own attributes. */
export function useGoodsData() {
  /** Fields of goods; none as long as it isn't known which there are. */
  const attributes = shallowRef<GoodsAttribute[]>()
  const memberPrices = shallowRef<DataChoice[]>([])
  const choices = computed((): DataChoice[] => [
    ...customTemplateSystemData,
    ...memberPrices.value,
    ...(attributes.value ?? []).map(({ name, columnName }) => ({ text: name, val: columnName }))
  ])

  const newest = latest()
  function load() {
    const isNewest = newest()
    getPriceEnabledClientItems().then((categories) => {
      if (!isSuccess(categories)) return
      const prices = recordsIn(categories).map(({ id, name }) => ({
        text: `${name}分类价`,
        val: `${MEMBER_PRICE}${id}`
      }))
      if (isNewest()) memberPrices.value = prices
    }, ignore)
    queryGoodsAttributeListEnable().then(({ statusCode, object }) => {
      if (statusCode && object && isNewest()) attributes.value = recordsIn(object)
    }, ignore)
  }
  return reactive({ attributes, choices, load })
}
