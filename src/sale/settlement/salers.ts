import { computed, ref } from 'vue'
import { isSameId } from '@/core/base/ids'
import { showFail } from '@/core/base/messages'
import { mainSaler, salerInfoOf, salersIn, type SelectedSaler, splitSalerRatesEvenly } from '@/core/trade/salerShares'
import { appStore } from '@/core/store'
import { companySetting } from '@/core/store/companySettings'
import { includeAuthority } from '@/core/store/rights'
import type { Begun } from '../bundles/begun'
import { isMultiSaler, signedInSaler } from '../defaultSaler'

/** Who has sold: the first is the main salesperson. What the header says, found among those in service. */
export function useSalers({ header, panels }: Begun) {
  const salerSelectPopupVisible = ref(false)
  /** As the picker has left it, for this form. */
  const switchedTo = ref<boolean>()

  const modifySalerAuth = computed(() => includeAuthority('modifySaler'))
  const openSelectMultiSaler = computed(() => companySetting('saleMultiSelectSaler'))
  /** The user's own switch; it counts only where the company allows several. */
  const multiSelectMode = computed(() => switchedTo.value ?? isMultiSaler('sale'))
  const isMultiSelect = computed(() => openSelectMultiSaler.value && multiSelectMode.value)
  const allSalerList = computed(() =>
    appStore.state.saler.saleSalerList
      .filter(({ status }) => Number(status) === 1)
      .map((saler) => ({ ...saler, id: saler.val, name: saler.text }))
  )

  const selectedSalers = computed((): SelectedSaler[] => {
    const { saler, salerInfo } = header.orderDetail.value
    const named = salersIn(salerInfo)
    const wanted = isMultiSelect.value ? named : mainSaler(named)
    if (!wanted.length && saler.id) wanted.push({ ...saler, rate: 100 })
    const known = allSalerList.value
    // Before the list is there, nobody can say who is in service.
    const inService = known.length
      ? wanted.flatMap((one) => {
          const found = known.find(({ id }) => isSameId(id, one.id))
          return found ? { id: found.id, name: found.name, rate: one.rate } : []
        })
      : wanted
    if (inService.length) return inService.length < wanted.length ? splitSalerRatesEvenly(inService) : inService
    return [{ ...signedInSaler().saler, rate: 100 }]
  })

  /** Who stands in the form has sold it. What is sold or held without the form goes to whom the header names. */
  function ofForm() {
    if (!panels.isFormShown.value) return {}
    const [{ id, name }] = selectedSalers.value as [SelectedSaler]
    return { saler: { id, name }, salerInfo: salerInfoOf(selectedSalers.value) }
  }

  return {
    salerSelectPopupVisible,
    modifySalerAuth,
    openSelectMultiSaler,
    multiSelectMode,
    isMultiSelect,
    allSalerList,
    selectedSalers,
    openSelectSalerPopup() {
      if (modifySalerAuth.value) salerSelectPopupVisible.value = true
      else showFail('您的权限不足，请联系贵公司负责人授权')
    },
    /** What the picker confirms. */
    handleSelectSalerConfirm({
      selectedSalers: chosen,
      multiSelectModeFlag
    }: {
      selectedSalers: SelectedSaler[]
      multiSelectModeFlag?: boolean
    }) {
      switchedTo.value = multiSelectModeFlag ?? switchedTo.value
      const [main] = chosen
      if (!main) return
      header.update({ saler: { id: main.id, name: main.name }, salerInfo: salerInfoOf(chosen) })
    },
    ofForm,
    /** The next form starts with the user's own switch. */
    forgetSwitch: () => void (switchedTo.value = undefined)
  }
}
export type Salers = ReturnType<typeof useSalers>
