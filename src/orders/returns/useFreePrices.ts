import type { Ref, ShallowRef } from 'vue'
import type { Member } from '@/api/members'
import type { ClientGoodsPrices, ClientPointRule } from '@/api/register'
import { neededAnswer } from '@/core/base/backend/answer'
import { ITEM_TYPE } from '@/core/base/constants'
import { moneyText } from '@/core/base/money'
import { withAmounts } from '@/core/trade/cart'
import { withPurchases } from '@/core/trade/returnGoods'
import { type PriceContext, usePriceContext } from '@/terms/priceContext'
import { OutdatedPrices, useSkuPrice } from '@/terms/useSkuPrice'
import type { EditorLine } from '@/widgets/documents/editor/useEditor'
import type { NamedLine } from './namedLine'

export type FreeReturnLine = EditorLine & NamedLine

/** A price is asked for again as long as its member or warehouse changes on the way. */
async function upToDate<T>(ask: () => Promise<T>): Promise<T> {
  try {
    return await ask()
  } catch (error) {
    if (error instanceof OutdatedPrices) return upToDate(ask)
    throw error
  }
}

const STANDS = '按当前显示的价格结算。'

/**
 * What goods cost this member in the shop of this warehouse, and whether they have bought them before. Lines that owe
 * their price stand at another until it comes: nothing is settled before, unless the cashier agrees to those on show.
 */
export function useFreePrices<Line extends NamedLine>({
  clientDetail,
  pointRule,
  storehouse,
  isMemberKnown,
  lines
}: {
  clientDetail: Ref<Partial<Member> | null>
  pointRule: Ref<Partial<ClientPointRule>>
  storehouse: Ref<PriceContext['storehouse'] | undefined>
  /** Until then prices are another's. */
  isMemberKnown: Ref<boolean>
  lines: () => ShallowRef<Line[]>
}) {
  const context = usePriceContext(() => ({
    member: clientDetail.value,
    pointRule: pointRule.value,
    storehouse: storehouse.value
  }))
  const prices = useSkuPrice(() => context.value)
  const owed = () => lines().value.filter(({ isProvisional }) => isProvisional)
  /** Goods of which it isn't known whether the member has bought them. */
  const uncounted = new Set<string>()

  const figures = neededAnswer('会员商品资料', () => {
    const [first, ...more] = new Set(owed().map(({ goodsName, goodsSn }) => goodsName || goodsSn))
    if (!first) return '本单不计复购。'
    return `“${first}”${more.length ? `等${more.length + 1}款商品` : ''}将${STANDS}`
  })

  /** At the price that is known now. */
  function priced<Own extends NamedLine>(line: Own): Own {
    const clientPointState = prices.clientPointStateOf(line.goodsSn)
    const own = prices.getSkuPrice({ ...line, clientPointState }, { silent: true })
    return { ...line, clientPointState, ...own, isProvisional: !isMemberKnown.value }
  }

  /** Whatever is still missing about the lines. */
  function askOwed() {
    const ask = async (): Promise<Partial<ClientGoodsPrices>> => {
      const goodsSns = new Set([...owed().map(({ goodsSn }) => goodsSn), ...uncounted])
      return goodsSns.size ? upToDate(() => prices.updateAllGoodsPrice([...goodsSns])) : {}
    }
    return figures.ask(ask, ({ goodsTotalCountList }) => {
      uncounted.clear()
      const all = lines().value.map((line) => (line.isProvisional ? priced(line) : line))
      lines().value = withPurchases(all, goodsTotalCountList ?? [])
    })
  }

  /** Pieces that come back, at the retail price until their own is there. */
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
      trueAmount: '',
      isProvisional: true
    })
  }

  return {
    prices,
    retailLine,
    /** One piece that comes back; it still owes its price if that couldn't be asked for. */
    async newLine(found: EditorLine): Promise<FreeReturnLine> {
      const line = retailLine(found)
      try {
        const reply = await upToDate(() => prices.updateSingleGoodsPrice(found.goodsSn))
        return withPurchases([priced(line)], reply?.goodsTotalCountList ?? [])[0]!
      } catch {
        return line
      }
    },
    askOwed,
    /** Every price is another now, those that were typed as well. What is typed from here on stays. */
    repriceAll() {
      lines().value = lines().value.map((line) => ({ ...line, isProvisional: true }))
      return askOwed()
    },
    countPurchases(goods: readonly { goodsSn: string }[]) {
      for (const { goodsSn } of goods) uncounted.add(goodsSn)
      return askOwed()
    },
    mayGoOn: figures.mayGoOn,
    /** The lines of the editor are gone. */
    forget() {
      uncounted.clear()
      figures.forget()
    }
  }
}
