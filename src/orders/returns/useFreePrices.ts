import type { Ref } from 'vue'
import type { StorehouseOption } from '@/api/company'
import type { Member } from '@/api/members'
import type { ClientPointRule } from '@/api/register'
import { ITEM_TYPE } from '@/core/base/constants'
import { moneyText } from '@/core/base/money'
import { withAmounts } from '@/core/trade/returnGoods'
import { usePriceContext } from '@/sale/priceContext'
import { OutdatedPrices, useSkuPrice } from '@/sale/useSkuPrice'
import type { EditorLine } from '@/widgets/documents/editor/useEditor'
import type { NamedLine } from './namedLine'

export type FreeReturnLine = EditorLine & NamedLine

/** What goods cost this member in the shop of this warehouse. */
export function useFreePrices({
  clientDetail,
  pointRule,
  storehouse
}: {
  clientDetail: Ref<Partial<Member> | null>
  pointRule: Ref<Partial<ClientPointRule>>
  storehouse: Ref<StorehouseOption | undefined>
}) {
  const context = usePriceContext(() => ({
    member: clientDetail.value,
    pointRule: pointRule.value,
    storehouse: storehouse.value
  }))
  const prices = useSkuPrice(() => context.value)

  /** At the prices that are known now. */
  function priced(line: FreeReturnLine): FreeReturnLine {
    const clientPointState = prices.clientPointStateOf(line.goodsSn)
    return { ...line, clientPointState, ...prices.getSkuPrice({ ...line, clientPointState }, { silent: true }) }
  }
  /** False when it can't be asked. */
  async function isAsked(ask: () => Promise<unknown>): Promise<boolean> {
    try {
      await ask()
      return true
    } catch (error) {
      return error instanceof OutdatedPrices && isAsked(ask)
    }
  }
  /** Pieces that come back, at the retail price. */
  function retailLine(found: EditorLine, quantity = 1): FreeReturnLine {
    const retail = moneyText(found.retailPriceArea)
    return withAmounts<FreeReturnLine>({
      ...found,
      type: ITEM_TYPE.REFUND,
      packetNumber: 1,
      isReplenish: 0,
      quantity,
      price: retail,
      discount: 100,
      truePrice: retail,
      amount: '',
      trueAmount: ''
    })
  }

  return {
    prices,
    priced,
    retailLine,
    /** One piece that comes back, at the retail price where no other is known. */
    async newLine(found: EditorLine): Promise<FreeReturnLine> {
      const line = retailLine(found)
      return (await isAsked(() => prices.updateSingleGoodsPrice(found.goodsSn))) ? priced(line) : line
    },
    /** False when the prices of these goods can't be asked; those of others are forgotten. */
    askAll: (goodsSns: string[]) => isAsked(() => prices.updateAllGoodsPrice(goodsSns))
  }
}
