import type { OrderListRow } from '@/api/documents'
import { ITEM_TYPE } from '@/core/base/constants'
import { showAlert, showText } from '@/core/base/messages'
import { money } from '@/core/base/money'
import { fromPicker } from '@/core/trade/returnGoods'
import { exchangedLineFields } from '@/core/trade/returnRequest'
import type { PickedGoodsLine } from '@/core/trade/pickedLine'
import { newRecordId } from '@/core/base/recordId'
import { tellNoMember } from '@/terms/memberRecord'
import { isInStock } from './exchangeStock'
import type { NamedLine } from './namedLine'
import { comingBack } from './sentLine'
import { useFreePrices } from './useFreePrices'
import { useReturnDocument } from './useReturnDocument'
import { type ReturnEditor, useReturnSaving } from './useReturnSaving'
import { LEFT_CHANGED, useSaleReturnGoods } from './useSaleReturnGoods'

/** A return or an exchange against one sale, from its lines to the booked document. */
export function useOrderRefund({
  row,
  closePopups,
  unanswered,
  saved
}: Pick<ReturnEditor, 'unanswered' | 'saved'> & {
  row: () => OrderListRow
  /** Settlement and picker began with lines that have changed. */
  closePopups: () => void
}) {
  const goods = useSaleReturnGoods(row)
  const { exchangeGoodsList, returned, storehouse } = goods
  const lines = () => [...returned.value, ...exchangeGoodsList.value]
  const document = useReturnDocument({ lines, storehouse: () => storehouse.value, clientId: () => row().clientId })
  const { clientDetail, clientPointRule, isMemberKnown, refundSummary } = document
  const owed = useFreePrices<NamedLine>({
    clientDetail,
    pointRule: clientPointRule,
    storehouse,
    isMemberKnown,
    lines: () => exchangeGoodsList
  })

  let recordId = newRecordId()
  /** What was checked is what is sent: nobody changes it between. */
  const saving = useReturnSaving(document, {
    recordId: () => recordId,
    about: () => [row().ordersSn, ...comingBack(returned.value)],
    lines: goods.sentLines,
    async loadWhatIsLeft() {
      const fault = await goods.loadAnew()
      if (fault) showAlert(fault, closePopups)
      return !fault
    },
    async refused({ content }) {
      // Another till may have taken some of it back.
      if ((await goods.loadAnew()) !== LEFT_CHANGED) return false
      showAlert([content, LEFT_CHANGED].filter(Boolean).join('\n'), closePopups)
      return true
    },
    async mayBeSaved() {
      if (refundSummary.value.quantity > 0) return isInStock(exchangeGoodsList.value, storehouse.value?.val)
      showText('退货数量不能为0')
      return false
    },
    request({ authCode, document: earlier }) {
      const { ordersSn, frontSn, deliveryType, deliveryDesc, handlerId, salerId } = goods.sale.value!.order
      const header = {
        finalTotalAmount: money(document.summary.value.trueAmount).abs().toNumber(),
        ordersSn,
        frontSn,
        deliveryType,
        deliveryDesc,
        handlerId,
        salerId,
        preOrdersSn: '',
        payments: 1,
        receiptFinished: 0,
        optimisticLockVersion: 1
      }
      return document.request({ header, lines: lines().map(exchangedLineFields), authCode, document: earlier })
    },
    unanswered,
    saved,
    takeOut(sent) {
      recordId = newRecordId()
      closePopups()
      goods.takeOut(sent)
      void goods.loadAnew().then((fault) => fault && showText(fault))
    }
  })

  let memberLoaded: Promise<unknown> | undefined
  return {
    goods,
    document,
    prices: owed.prices,
    saving,

    /** What is wrong, if the sale can't be loaded. */
    open() {
      memberLoaded = document.begin()
      return goods.load()
    },
    /** Goods are picked at the member's prices: false while nobody knows them, which has been told. */
    async mayPick() {
      await memberLoaded
      return Boolean(clientDetail.value || (await document.loadMember(row().clientId || undefined).catch(tellNoMember)))
    },
    /** The settlement can open: it is known whose the goods are, where they go and what is taken for them. */
    async ready() {
      await goods.storehouseMatched()
      return (await document.mayGoOn()) && owed.mayGoOn()
    },
    reset() {
      recordId = newRecordId()
      saving.reset()
      owed.forget()
      goods.reset()
      document.reset()
    },

    change: (line: NamedLine, next: NamedLine) =>
      void (exchangeGoodsList.value = exchangeGoodsList.value.map((one) => (one === line ? next : one))),
    drop: (lines: NamedLine[]) =>
      void (exchangeGoodsList.value = exchangeGoodsList.value.filter((line) => !lines.includes(line))),
    afterSelectGoods(picked: PickedGoodsLine[]) {
      exchangeGoodsList.value = fromPicker(picked, exchangeGoodsList.value, ITEM_TYPE.SALE)
      void owed.countPurchases(picked)
    }
  }
}
