import { debounce } from 'es-toolkit'
import { computed, nextTick, reactive, ref, shallowRef, watch } from 'vue'
import { tellFailure } from '@/core/base/backend/answer'
import { showText, whileBusy } from '@/core/base/messages'
import { skuKey } from '@/core/trade/cart'
import type { GroupEvaluation } from '@/core/trade/types'
import { companySetting } from '@/core/store/companySettings'
import type { GiftLine } from '@/sale/gifts'
import type { Sale } from '@/sale/sale'
import { usePagedList } from '@/widgets/lists/usePagedList'
import { giftSource, type GiftGoodsRow } from './giftRows'

interface ChosenGift {
  goods: Omit<GiftLine, 'skuList'>
  sku: Omit<GiftLine['skuList'][number], 'quantity'>
  quantity: number
}

const TOO_MANY = '赠品数量不能超过可选数量'

/** The gifts that a cashier picks for one promotion. What a search hides stays chosen. */
export function useGiftChoice({ customer, header, gifts }: Sale) {
  const visible = ref(false)
  const group = shallowRef<GroupEvaluation>()
  const chosen = reactive(new Map<string, ChosenGift>())
  const searchValue = ref('')
  let source: ReturnType<typeof giftSource> | undefined

  const goodsList = usePagedList<GiftGoodsRow>((page) => source!(page, searchValue.value.trim()))
  watch(
    searchValue,
    debounce(() => visible.value && goodsList.restartList(), 200)
  )

  const allowSelectAllNum = computed(() => group.value?.benefit.toNumber() ?? 0)
  const selectAllNum = computed(() => [...chosen.values()].reduce((count, { quantity }) => count + quantity, 0))
  const isFull = computed(() => selectAllNum.value >= allowSelectAllNum.value)
  const quantityOf = (row: GiftGoodsRow) => chosen.get(skuKey(row))?.quantity ?? 0

  function put(row: GiftGoodsRow, quantity: number) {
    const { goodsSn, colorId, sizeId, colorName, sizeName, number, goods } = row
    const { promotion } = group.value!
    const sku = { goodsSn, colorId, sizeId, colorName, sizeName, number, name: goods.name }
    const given = { isGift: 1, promotionId: promotion.id, promotionActivity: promotion }
    const before = chosen.get(skuKey(row))
    chosen.set(skuKey(row), { ...(before ?? { goods, sku: { ...sku, ...given } }), quantity })
  }

  return {
    visible,
    group,
    goodsList,
    searchValue,
    allowSelectAllNum,
    selectAllNum,
    quantityOf,

    openGiftGoodsPopup(opened: GroupEvaluation) {
      group.value = opened
      chosen.clear()
      for (const { skuList, ...goods } of opened.giftLines)
        for (const sku of skuList) chosen.set(skuKey(sku), { goods, sku, quantity: sku.quantity })
      source = giftSource({
        group: opened,
        storehouseId: header.storehouse.value?.val ?? '',
        clientId: customer.clientDetail.value.id
      })
      searchValue.value = ''
      visible.value = true
      void goodsList.restartList()
    },

    /** What the row's stepper allows. */
    limitsOf(row: GiftGoodsRow) {
      const sellsBelowStock = companySetting('saleNegativeStore')
      const quantity = quantityOf(row)
      const isShort = !sellsBelowStock && quantity >= row.number
      return {
        max: Math.min(row.max ?? 999, sellsBelowStock ? 999 : Math.max(row.number, quantity)),
        disablePlus: isFull.value || isShort,
        disableInput: isFull.value || (!sellsBelowStock && row.number <= 0),
        onOverlimit: () => void (!isFull.value && isShort && showText('赠品剩余数量不足'))
      }
    },

    handleInput(row: GiftGoodsRow, quantity: number) {
      put(row, quantity)
      if (selectAllNum.value <= allowSelectAllNum.value) return
      showText(TOO_MANY)
      void nextTick(() => put(row, 0))
    },

    async confirm() {
      if (selectAllNum.value > allowSelectAllNum.value) return showText(TOO_MANY)
      const lines = new Map<string, GiftLine>()
      for (const { goods, sku, quantity } of chosen.values()) {
        if (!quantity) continue
        if (!lines.has(goods.goodsSn)) lines.set(goods.goodsSn, { ...goods, skuList: [] })
        lines.get(goods.goodsSn)!.skuList.push({ ...sku, quantity })
      }
      try {
        await whileBusy('', () => gifts.addGift([...lines.values()], group.value!.promotion))
        visible.value = false
      } catch (error) {
        // The choice is still there.
        tellFailure(error)
      }
    }
  }
}
export type GiftChoice = ReturnType<typeof useGiftChoice>
