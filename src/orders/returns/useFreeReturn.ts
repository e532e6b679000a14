import { computed, ref, watch, type Ref } from 'vue'
import type { StorehouseOption } from '@/api/company'
import type { Member } from '@/api/members'
import type { Id } from '@/api/replies'
import { refusedGoods } from '@/core/base/backend/reply'
import { ITEM_TYPE } from '@/core/base/constants'
import { isSameId } from '@/core/base/ids'
import { showFail, showSuccess, showText, whileBusy } from '@/core/base/messages'
import { money } from '@/core/base/money'
import { fromPicker, withQuantity } from '@/core/trade/returnGoods'
import { freeLineFields } from '@/core/trade/returnRequest'
import { appStore } from '@/core/store'
import type { PickedGoodsLine } from '@/core/trade/pickedLine'
import type { TagDump } from '@/devices/rfid/tags'
import { askAboutTags } from '@/payments/sentTags'
import { useLookups } from '@/terms/lookups'
import { tellNoMember } from '@/terms/memberRecord'
import { wantsNewPrices } from '@/terms/newPrices'
import { lookUpSku, tellCounted, toEditorLine } from '@/widgets/documents/editor/lookUpSku'
import { useEditor, withKey } from '@/widgets/documents/editor/useEditor'
import { withShop } from '@/widgets/lists/useStorehouseOptions'
import { mayComeBack } from './freeReturnChecks'
import { toSentLines, withoutBooked } from './freeReturnDraft'
import { type FreeReturnLine, useFreePrices } from './useFreePrices'
import { comingBack } from './sentLine'
import { sentReturns } from './sentReturns'
import { useReturnDocument } from './useReturnDocument'
import { type ReturnEditor, useReturnSaving } from './useReturnSaving'
import { useReturnTags } from './useReturnTags'
import { useFreeReturnStorehouse } from './useFreeReturnStorehouse'

/** What the draft keeps beside the lines. */
interface Kept {
  clientDetail: Partial<Member> | null
  storehouse: StorehouseOption | null
  accountId: Id
  rfidUnicodes?: TagDump
}
type Picker = NonNullable<NonNullable<Parameters<typeof useEditor>[0]['picker']>['value']> & {
  refreshCurrentSkuPrice(): Promise<unknown>
}
const MOST = 1_000_000_000
const POINTS_APP = '5'

/** Goods that come back without their sale, and goods that are taken instead, up to the booked document. */
export function useFreeReturn({
  visible,
  picker,
  closePopups,
  unanswered,
  saved
}: Pick<ReturnEditor, 'unanswered'> & {
  visible: Ref<boolean>
  picker: Readonly<Ref<Picker | null>>
  /** Settlement and picker began with lines that have changed. */
  closePopups: () => void
  saved: (ordersSn: string) => void
}) {
  const warehouse = useFreeReturnStorehouse()
  const { storehouse } = warehouse
  const document = useReturnDocument({
    lines: () => lines.value,
    storehouse: () => storehouse.value,
    clientId: () => clientId.value
  })
  const { clientDetail, clientPointRule, isMemberKnown, summary, refundOptions } = document
  const clientId = computed(() => clientDetail.value?.id)
  /** Points bring a discount only where the company has them. */
  const pointRule = computed(() => {
    const { ownAppIds = [] } = appStore.state.user.userLoginInfo?.paramMap ?? {}
    return String(ownAppIds).split(',').includes(POINTS_APP) ? clientPointRule.value : {}
  })
  /** Goods that the backend has refused. */
  const invalidGoodsList = ref<string[]>([])

  /** Members, prices and purchases that are being asked for: the settlement waits for them. */
  const lookups = useLookups()
  // A request that fails has told of it; what is there stays.
  const tracked = (work: Promise<unknown>) => lookups.track(work.catch(() => {}))
  const allKnown = async () => void (lookups.areRunning() && (await whileBusy('请稍等...', lookups.allAnswered)))

  /* The lines */

  const owed = useFreePrices<FreeReturnLine>({
    clientDetail,
    pointRule,
    storehouse,
    isMemberKnown,
    lines: () => editor.lines
  })
  const tags = useReturnTags({
    lines: () => lines.value,
    storehouse,
    clearOrder: () => editor.empty(),
    refuse: (message) => editor.refuse(message),
    addGoodsList(read) {
      const all = new Map(lines.value.map((line) => [line.key, line]))
      for (const { rfidQuantity, ...row } of read) {
        const found = toEditorLine(row)
        const line = all.get(found.key)
        all.set(
          found.key,
          line ? withQuantity(line, line.quantity + rfidQuantity) : owed.retailLine(found, rfidQuantity)
        )
      }
      lines.value = [...all.values()]
      void tracked(owed.countPurchases(read))
    }
  })

  const editor = useEditor<FreeReturnLine, Kept>({
    visible,
    picker,
    name: '退换货单',
    draft: 'orderRefundDraftOrder',
    kept: () => ({
      clientDetail: clientDetail.value,
      storehouse: storehouse.value ?? null,
      accountId: refundOptions.value.find(({ id }) => isSameId(id, document.defaultAccountId.value))?.id ?? '',
      ...(tags.rfidEntryVisible.value && { rfidUnicodes: tags.dumpUnicodes() })
    }),
    leaving: () => tags.stopAndApply(),
    isBeingSent: () => saving.isBeingSent(),
    restored(draft) {
      clientDetail.value = draft.clientDetail ?? null
      storehouse.value = draft.storehouse ? withShop(draft.storehouse) : undefined
      sentReturns.adopt(editor.recordId())
      if (tags.rfidEntryVisible.value && draft.rfidUnicodes) tags.restoreUnicodes(draft.rfidUnicodes, lines.value)
    },
    opened() {
      warehouse.begin()
      void tracked(document.begin(owed.askOwed))
    },
    left: (recordId) => void askAboutTags('refund', sentReturns.of(recordId)),
    cleared() {
      invalidGoodsList.value = []
      owed.forget()
      saving.reset()
    },
    async scanned(code, isMeant): Promise<boolean> {
      if (!storehouse.value) return editor.refuse('请先选择仓库')
      const found = await lookUpSku(code, storehouse.value)
      if (!found || !(await isMeant())) return false
      const added = editor.find(found) ? undefined : await owed.newLine(found)
      if (!(await isMeant())) return false
      const before = editor.find(found)
      const line = before ? withQuantity(before, before.quantity + 1) : added
      if (!line) return false
      editor.putScanned(line)
      tellCounted(found)
      if (line.isProvisional) void tracked(owed.askOwed())
      return true
    }
  })
  const { lines } = editor

  watch(lines, tags.keepWithin)

  /* Whose the goods are, and where they go */

  async function repriceAllLines() {
    await owed.repriceAll()
    await picker.value?.refreshCurrentSkuPrice()
  }

  watch(
    visible,
    (isOpen) => {
      // When it opens, too: a phone may have paid while it was closed, and the next customer is another.
      if (!lines.value.length) {
        tags.resetCaches()
        document.reset()
        storehouse.value = undefined
      }
      if (isOpen) invalidGoodsList.value = []
    },
    { immediate: true }
  )

  /* The booking. What was checked is what is sent: nobody changes it between. */

  /** What was added since stays, as another return. */
  function keep(rest: FreeReturnLine[]) {
    closePopups()
    editor.keep(rest)
  }

  const saving = useReturnSaving(document, {
    recordId: editor.recordId,
    about: () => comingBack(lines.value),
    lines: () => toSentLines(lines.value),
    mayBeSaved: () => mayComeBack(lines.value, storehouse.value?.val ?? '', clientId.value || 0),
    request({ authCode, document: earlier }) {
      const { trueAmount } = summary.value
      const header = {
        finalTotalAmount: money(trueAmount).neg().toNumber(),
        finalAmount: trueAmount,
        depot: storehouse.value,
        client: clientDetail.value
      }
      const lineFields = lines.value.map(freeLineFields)
      const fields = document.request({ header, lines: lineFields, authCode, document: earlier })
      return fields && { ...fields, salePayTradeRefund: fields.salePayTradeRefund ?? '' }
    },
    refused(reply) {
      invalidGoodsList.value = refusedGoods(reply) ?? invalidGoodsList.value
      return false
    },
    unanswered,
    soldTags: tags.soldTags,
    saved(ordersSn, soldTags) {
      tags.returned(soldTags)
      showSuccess('订单提交成功')
      keep([])
      saved(ordersSn)
    },
    takeOut: (sent) => keep(withoutBooked(lines.value, sent))
  })
  // What comes next is another return, with a document of its own.
  watch(lines, ({ length }) => length || saving.reset())

  return {
    ...editor,
    document,
    prices: owed.prices,
    saving,
    tags,
    storehouse,
    pointRule,
    invalidGoodsList,

    change(line: FreeReturnLine, next: FreeReturnLine) {
      editor.put(next)
      if (next.type !== line.type) void tracked(owed.countPurchases([next]))
    },
    /** What was read by its tag counts as scanned. */
    async mayPick() {
      await tags.stopAndApply()
      return editor.mayPick()
    },
    async deleteAllSelect() {
      if (lines.value.length) await editor.clearIfAgreed({ title: '提示', message: '确认删除全部商品吗？' })
    },
    afterSelectGoods(picked: PickedGoodsLine[]) {
      lines.value = fromPicker(picked, lines.value, ITEM_TYPE.REFUND).map(withKey)
      void tracked(owed.countPurchases(picked))
    },

    handleChangeStorehouse(chosen: StorehouseOption) {
      warehouse.choose(chosen)
      void tracked(repriceAllLines())
    },
    /** Without an id it is the walk-in customer, who never keeps a member's prices. */
    async setClientDetail({ id }: { id?: Id }) {
      const isLoaded = await whileBusy('加载中...', () => document.loadMember(id)).catch(tellNoMember)
      if (!isLoaded) return
      if (id) void tracked(owed.countPurchases(lines.value))
      const isAgreed = await wantsNewPrices('已更改了会员', () => lines.value.length > 0)
      void tracked(isAgreed || !id ? repriceAllLines() : Promise.resolve(picker.value?.refreshCurrentSkuPrice()))
    },
    clearClientDetail() {
      document.clearMember()
      void tracked(repriceAllLines())
    },

    /** Pieces and prices that are being looked up belong to the return: it waits for them. */
    async mayBeSettled() {
      if (!(await editor.allScanned('请稍等...'))) return false
      await allKnown()
      if (!storehouse.value) editor.refuse('请选择仓库')
      else if (!lines.value.length) showFail('请选择商品')
      else if (money(summary.value.trueAmount).abs().gt(MOST)) showText('实收金额不能超过10亿')
      else if (await tags.rfidSettleGate()) {
        await allKnown()
        return (await document.mayGoOn()) && owed.mayGoOn()
      }
      return false
    }
  }
}
