import { computed, ref } from 'vue'
import { isSameId } from '@/core/base/ids'
import { showFail } from '@/core/base/messages'
import { mainSaler, salerInfoOf, salersIn, type SelectedSaler, splitSalerRatesEvenly } from '@/core/trade/salerShares'
import { appStore } from '@/core/store'
import { companySetting } from '@/core/store/companySettings'
import { includeAuthority, mayOrTell } from '@/core/store/rights'
import type { Begun } from '../bundles/begun'
import { hasLeft, signedInSaler } from '@/terms/defaultSaler'

/** Who has sold: the first is the main salesperson. What the header says, found among those in service. */
export function useSalers({ header, panels }: Begun) {
  const salerSelectPopupVisible = ref(false)

  const modifySalerAuth = computed(() => includeAuthority('modifySaler'))
  const openSelectMultiSaler = computed(() => companySetting('saleMultiSelectSaler'))
  const allSalerList = computed(() =>
    appStore.state.saler.saleSalerList
      .filter(({ status }) => status === 1)
      .map((saler) => ({ ...saler, id: saler.val, name: saler.text }))
  )

  const selectedSalers = computed((): SelectedSaler[] => {
    const { saler, salerInfo } = header.orderDetail.value
    const named = salersIn(salerInfo)
    // Whether this user chooses several is their own matter: a colleague may have shared the sale.
    const wanted = openSelectMultiSaler.value ? named : mainSaler(named)
    if (!wanted.length && saler.id) wanted.push({ ...saler, rate: 100 })
    const known = allSalerList.value
    // Before the list is there, only who has left is known not to be in service.
    const inService = known.length
      ? wanted.flatMap((one) => {
          const found = known.find(({ id }) => isSameId(id, one.id))
          return found ? { id: found.id, name: found.name, rate: one.rate } : []
        })
      : wanted.filter(({ id }) => !hasLeft(id))
    if (inService.length) return inService.length < wanted.length ? splitSalerRatesEvenly(inService) : inService
    return [{ ...signedInSaler().saler, rate: 100 }]
  })

  function asShown() {
    const [{ id, name }] = selectedSalers.value as [SelectedSaler]
    return { saler: { id, name }, salerInfo: salerInfoOf(selectedSalers.value) }
  }
  /** Who stands in the form has sold it. What is sold or held without the form goes to whom the header names. */
  const ofForm = () => (panels.isFormShown.value ? asShown() : {})

  return {
    salerSelectPopupVisible,
    modifySalerAuth,
    openSelectMultiSaler,
    allSalerList,
    selectedSalers,
    openSelectSalerPopup() {
      if (mayOrTell('modifySaler', '您的权限不足，请联系贵公司负责人授权', showFail))
        salerSelectPopupVisible.value = true
    },
    /** What the picker confirms. */
    handleSelectSalerConfirm({ selectedSalers: chosen }: { selectedSalers: SelectedSaler[] }) {
      const [main] = chosen
      if (!main) return
      header.update({ saler: { id: main.id, name: main.name }, salerInfo: salerInfoOf(chosen) })
    },
    ofForm,
    /** For a sale without the form: several share it as they would there, without who has left since. */
    shareAsInForm() {
      if (salersIn(header.orderDetail.value.salerInfo).length > 1) header.update(asShown())
    }
  }
}
export type Salers = ReturnType<typeof useSalers>
