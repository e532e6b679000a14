import { pick } from 'es-toolkit'
import { computed, ref, shallowRef, watch, type Ref } from 'vue'
import type { SettlementAccount, StorehouseOption } from '@/api/company'
import { confirmPurchase } from '@/api/stock'
import { getRetailSupplierListSelect, getSupplier, type SupplierOption } from '@/api/suppliers'
import { answerTo, tellMissing } from '@/core/base/backend/answer'
import { accepted, refused, refusedGoods } from '@/core/base/backend/reply'
import { isSameId, type Id } from '@/core/base/ids'
import { showFail, showSuccess, showText, whileBusy } from '@/core/base/messages'
import { moneyText, sum } from '@/core/base/money'
import { BALANCES } from '@/core/trade/paymentKinds'
import { discountFault, type PricedPieces, pricedAt, typedPrice } from '@/core/trade/purchaseLines'
import { withAmounts } from '@/core/trade/cart'
import { appStore } from '@/core/store'
import { rememberSetting, userSetting, type UserConfigKey } from '@/core/store/userSettings'
import type { PickedGoodsLine } from '@/core/trade/pickedLine'
import { sortAccountList } from '@/widgets/lists/useSortedAccountList'
import { useSupplierOptions } from '@/widgets/lists/useSupplierOptions'
import { bookOnce } from '../bookOnce'
import { paidAtOnce } from '../paidAtOnce'
import { lookUpSku, tellCounted } from '@/widgets/documents/editor/lookUpSku'
import { onlyStorehouse, rememberedStorehouse } from './storehouses'
import { useEditor, withKey, type EditorLine } from '@/widgets/documents/editor/useEditor'

export type PurchaseLine = EditorLine & PricedPieces & { packetNumber?: number }

const remember = (configKey: UserConfigKey, value: object) =>
  void rememberSetting({ configKey, configValue: JSON.stringify(value), device: 2 })

/** A purchase before it is booked: from whom, for which warehouse, what, and at which price. */
export function usePurchaseEditor(visible: Ref<boolean>, refreshList: () => void) {
  const supplier = shallowRef<SupplierOption>()
  const storehouse = shallowRef<StorehouseOption>()
  const accountId = ref<Id>('')
  /** Goods that the backend has refused. */
  const invalidGoodsList = ref<string[]>([])
  const suppliers = useSupplierOptions(true)
  const usualDiscount = () => Number(supplier.value?.discount) || 100
  /** What all lines got last; a new record each time. Pieces that were scanned before get it too, when they are known. */
  let discountOfAll = { discount: 100 as number | string }

  const editor = useEditor<PurchaseLine, { supplier?: SupplierOption }>({
    visible,
    name: '采购单',
    draft: 'purchaseDraftOrder',
    kept: () => ({ supplier: supplier.value }),
    restored(draft) {
      supplier.value = draft.supplier?.id ? draft.supplier : undefined
      // Older drafts hold quantities as they were typed.
      editor.update((line) => withAmounts({ ...line, quantity: Number(line.quantity) || 1 }))
    },
    opened() {
      const remembered = userSetting<SupplierOption>('purchaseList.supplier')
      if (remembered?.id) supplier.value ??= remembered
      if (supplier.value) asked = refreshSupplier().finally(() => (asked = undefined))
    },
    cleared() {
      accountId.value = ''
    },
    async scanned(code, isMeant) {
      const before = discountOfAll
      const found = await lookUpSku(code, storehouse.value)
      if (!found || !(await isMeant())) return false
      const discount = discountOfAll === before ? 100 : discountOfAll.discount
      const line = editor.find(found) ?? { ...found, ...pricedAt(found.factoryPrice, discount), quantity: 0 }
      editor.putScanned(withAmounts({ ...line, quantity: line.quantity + 1 }))
      tellCounted(found)
      return true
    }
  })
  const { lines } = editor

  let asked: Promise<void> | undefined
  /** The supplier's discount may have changed; prices that stand in the list stay. One that was deleted isn't chosen any more. */
  async function refreshSupplier() {
    const { id, text } = supplier.value!
    const isMeant = () => isSameId(supplier.value?.id, id)
    const reply = await answerTo(getSupplier({ id }))
    if (!reply || !isMeant()) return
    const { objSupplier: found } = reply
    if (found?.id) {
      const discount = Number(found.discount) || undefined
      supplier.value = { ...supplier.value!, text: found.supplierName, discount }
      return
    }
    // The backend may have refused for another reason: only the list says who is gone.
    const listed = await getRetailSupplierListSelect({ page: 1, searchKey: text, showDisable: 1 })
      .then(accepted)
      .catch(() => undefined)
    if (!isMeant()) return
    if (!listed || listed.optionList?.some((one) => isSameId(one.id, id)))
      return tellMissing('供应商折扣', refused(reply))
    supplier.value = undefined
    showText(`供应商“${text}”已删除，请重新选择`)
  }
  watch(
    visible,
    (isOpen) => {
      if (!isOpen) return
      invalidGoodsList.value = []
      storehouse.value =
        onlyStorehouse() ??
        storehouse.value ??
        rememberedStorehouse(userSetting<Partial<StorehouseOption>>('purchaseList.depot'))
    },
    { immediate: true }
  )

  const summary = computed(() => ({
    totalCount: sum(lines.value.map(({ quantity }) => quantity)).toNumber(),
    totalAmount: moneyText(sum(lines.value.map(({ amount }) => amount))),
    totalTrueAmount: moneyText(sum(lines.value.map(({ trueAmount }) => trueAmount)))
  }))
  /** For a list to choose from: what goes into the document is the id, whatever else an account brings. */
  const byId = ({ id, name }: SettlementAccount) => ({ id, name })
  const accounts = computed(() =>
    sortAccountList({ storeId: storehouse.value?.storeId, filterOptions: BALANCES }).map(byId)
  )

  function setDiscount(discount: number | string, isMeant = (_line: PurchaseLine) => true) {
    discountOfAll = { discount }
    editor.update((line) => (isMeant(line) ? withAmounts({ ...line, ...pricedAt(line.price, discount) }) : line))
  }

  const requestForm = () => {
    const { totalAmount, totalTrueAmount } = summary.value
    const { val: depotId = '', storeId = '' } = storehouse.value ?? {}
    return {
      order: JSON.stringify({
        alreadyPaid: paidAtOnce(totalTrueAmount),
        discount: 100,
        totalAmount,
        finalTotalAmount: totalTrueAmount,
        wipeZero: 0,
        otherCost: 0,
        handlerName: appStore.state.user.userLoginInfo?.userVO?.realName ?? '',
        state: 1,
        itemType: 1,
        businessTime: Date.now(),
        accountId: accountId.value,
        supplier: supplier.value,
        supplierId: supplier.value?.id,
        depot: storehouse.value,
        depotId,
        storeId,
        otherAccountItem: '',
        ordersSn: '',
        trueTotalAmount: totalTrueAmount
      }),
      goods: JSON.stringify(
        lines.value.map((line, showOrder) => ({
          amount: line.amount,
          color: line.colorId,
          discount: line.discount,
          goodsSn: line.goodsSn,
          packetNumber: line.packetNumber,
          price: line.price,
          quantity: line.quantity,
          remark: '',
          showOrder,
          size: line.sizeId,
          trueAmount: line.trueAmount,
          truePrice: line.truePrice
        }))
      ),
      isWin: true as const
    }
  }
  function whyNotSent() {
    if (!storehouse.value) return '请选择仓库'
    if (!supplier.value) return '请选择供应商'
    if (!lines.value.length) return '请选择商品'
    return accountId.value === '' ? '请选择结算账户' : ''
  }

  return {
    ...editor,
    supplier,
    suppliers,
    storehouse,
    accountId,
    accounts,
    /** Another warehouse has other accounts; the chosen one stays. */
    account: computed(() => appStore.state.user.accountList.map(byId).find(({ id }) => isSameId(id, accountId.value))),
    invalidGoodsList,
    summary,
    setDiscount: (discount: number) => setDiscount(discount),

    setOrderSupplier(id: Id) {
      const { text, discount } = (supplier.value = suppliers.supplierList.value.find((one) => isSameId(one.id, id))!)
      const fault = discountFault(String(usualDiscount()))
      if (fault) showText(fault)
      else setDiscount(usualDiscount(), ({ isAgreed }) => !isAgreed)
      remember('purchaseList.supplier', { id, text, discount, val: id })
    },
    saveStorehouseConfig: ({ text, val, onlyKey }: StorehouseOption) =>
      remember('purchaseList.depot', { text, val, onlyKey }),

    typePrice(line: PurchaseLine, field: 'price' | 'discount' | 'truePrice', text: string) {
      const isBelow = field === 'price' && Number(text) < 0
      if (isBelow) showText('采购价必须大于等于0')
      editor.put(withAmounts({ ...line, ...typedPrice(line, field, isBelow ? '0' : text) }))
    },
    setQuantity: (line: PurchaseLine, quantity: number) => editor.put(withAmounts({ ...line, quantity })),
    async setQuantities(quantity: number) {
      await editor.allScanned('请稍等...')
      editor.update((line) => withAmounts({ ...line, quantity }))
    },

    /** New lines are priced by the supplier's discount as it is now. */
    async mayPick() {
      const pending = asked
      if (pending) await whileBusy('请稍等...', () => pending)
      return editor.mayPick()
    },
    /** The picker's whole selection: what was in the list already keeps its prices. */
    afterSelectGoods(picked: PickedGoodsLine[]) {
      lines.value = picked.map((line) => {
        const before = editor.find(line)
        const price = before
          ? pick(before, ['price', 'discount', 'truePrice', 'isAgreed'])
          : { ...pricedAt(line.factoryPrice, usualDiscount()), packetNumber: 1 }
        const quantity = Number(line.quantity ?? before?.quantity ?? 1)
        return withAmounts({ ...withKey(line), ...price, quantity })
      })
    },

    submitPurchaseOrder: () =>
      editor.commit(async () => {
        const reason = whyNotSent()
        if (reason) showFail(reason)
        const about = lines.value.map(({ key }) => key)
        const toBook = {
          booking: 'purchase',
          recordId: editor.recordId(),
          about,
          amount: summary.value.totalTrueAmount
        } as const
        const reply = reason ? undefined : await bookOnce(toBook, () => confirmPurchase(requestForm()), refreshList)
        if (!reply) return false
        if (reply.statusCode === 1) {
          showSuccess('新增采购入库单成功')
          invalidGoodsList.value = []
          refreshList()
          return true
        }
        invalidGoodsList.value = refusedGoods(reply) ?? invalidGoodsList.value
        showFail(reply.content || '生成采购入库单失败')
        return false
      })
  }
}
