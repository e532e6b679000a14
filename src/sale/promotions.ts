import { ref, shallowRef } from 'vue'
import { queryPromotionRecordBySku, queryPromotionRecordList } from '@/api/register'
import { isSuccess, refused } from '@/core/base/backend/reply'
import { PROMOTION_TYPE } from '@/core/base/constants'
import { latest } from '@/core/base/latest'
import { cartCandidates, readSalesPromotion } from '@/core/trade/candidates'
import { isSamePromotion } from '@/core/trade/cart'
import { type ByPromotion, promotionTraits } from '@/core/trade/promotionKinds'
import type { SalesPromotionDTO, SkuKey } from '@/core/trade/types'
import type { PriceContext } from '@/terms/priceContext'
import { whileCurrent } from '@/terms/useSkuPrice'

/** The promotions that run for this customer in this shop, and those that single SKUs may join. */
export function usePromotions(context: () => PriceContext) {
  /** Sales promotions and fixed prices; an empty record stands for no special price. */
  const salesPromotionList = shallowRef<SalesPromotionDTO[]>([])
  const specialPriceActivity = shallowRef<SalesPromotionDTO>({})
  /** Picked on the goods panel: new goods join it first. */
  const currentSelectPromotionActivity = shallowRef<SalesPromotionDTO>({})
  /** While the list is being read, any goods may have a promotion. */
  const isKnown = ref(false)
  const newest = latest()

  const query = () => {
    const { member, storehouse } = context()
    return {
      clientId: member.id || 0,
      comStoreId: storehouse?.storeId || 0,
      dataVersion: 'v2' as const,
      ...(member.id && { clientItemId: member.clientItem ?? '' })
    }
  }

  const mayRun = () => !isKnown.value || salesPromotionList.value.length > 0 || Boolean(specialPriceActivity.value.id)

  return {
    isKnown,
    salesPromotionList,
    specialPriceActivity,
    currentSelectPromotionActivity,

    /** A customer's first piece is asked for: where nothing was running, something may have begun since. */
    begin() {
      if (!mayRun()) void this.getSalesPromotionList().catch(() => {})
    },

    /** Reads the shop's list; a refused or failed one leaves what was there. */
    async getSalesPromotionList() {
      const isNewest = newest()
      isKnown.value = false
      const take = (list: SalesPromotionDTO[], special: SalesPromotionDTO) => {
        salesPromotionList.value = list
        specialPriceActivity.value = special
        const running = [...list, special].some((one) => isSamePromotion(one, currentSelectPromotionActivity.value))
        if (!running) currentSelectPromotionActivity.value = {}
      }
      if (!context().isChosen) return take([], {})
      const reply = await queryPromotionRecordList(query())
      if (!isNewest() || !isSuccess(reply)) return
      const {
        salesPromotionList: sales,
        fixedPricePromotionList: fixed,
        specialPriceActivity: special
      } = reply.object ?? {}
      // The first list may hold fixed prices, too.
      const read = (record: SalesPromotionDTO) =>
        promotionTraits(record)?.isSalesPromotion === false ? record : readSalesPromotion(record)
      const { FIXED_PRICE, SPECIAL_PRICE } = PROMOTION_TYPE
      const running: Omit<ByPromotion<SalesPromotionDTO[] | undefined>, 'SPECIAL_PRICE'> = {
        SALES_PROMOTION: sales?.filter(({ timeStatus }) => timeStatus).map(read),
        FIXED_PRICE: fixed?.map((record) => ({ ...record, promotionType: FIXED_PRICE }))
      }
      isKnown.value = true
      take(
        Object.values(running).flatMap((list) => list ?? []),
        special?.id ? { ...special, promotionType: SPECIAL_PRICE } : {}
      )
    },

    /** What each SKU may join, by skuKey; nothing is asked where there can't be anything. */
    async candidatesOf(lstPromotionGoods: SkuKey[]): Promise<Map<string, SalesPromotionDTO[]>> {
      if (!context().isChosen || !mayRun() || !lstPromotionGoods.length) return new Map()
      const reply = await whileCurrent(context, queryPromotionRecordBySku({ ...query(), lstPromotionGoods }))
      if (!isSuccess(reply)) throw refused(reply)
      return cartCandidates(reply.object ?? [])
    }
  }
}
export type Promotions = ReturnType<typeof usePromotions>
