import { computed, ref, shallowRef } from 'vue'
import { dropSecondTap } from '@/core/base/input/secondTap'
import { typedAhead } from '@/core/base/input/typedAhead'
import { showText } from '@/core/base/messages'

/** What stands beside the cart. */
export const RIGHT_CONTENT_TYPE = { GOODS: 'goods', FORM: 'form', DRAFT: 'draft' } as const
export type RightContentType = (typeof RIGHT_CONTENT_TYPE)[keyof typeof RIGHT_CONTENT_TYPE]

/** What to do with goods that are scanned or tapped while the sale form is open. */
export const CLOSE_FORM_FIRST = '请先取消收银，再添加商品'

const { GOODS, FORM } = RIGHT_CONTENT_TYPE

export function usePanels() {
  const mainContentType = ref<RightContentType>(GOODS)
  const locks = shallowRef<{ reason: string; endsSale: () => boolean }[]>([])
  /** Why the sale can't be changed now: it is being booked, held or paid. */
  const busyWith = computed(() => locks.value.at(-1)?.reason ?? '')
  const codelessType = ref<'cash' | 'codeless'>('cash')
  const codelessVisible = ref(false)
  /** The member picker, the form for a new member, and the code by which customers join. */
  const memberPickerVisible = ref(false)
  const memberEditVisible = ref(false)
  const memberSignUpVisible = ref(false)

  /** True when the sale may be changed; otherwise the cashier is told why not. */
  function mayChange(inForm = '请先取消收银 或 挂单') {
    const refusal = busyWith.value || (mainContentType.value === FORM ? inForm : '')
    if (refusal) showText(refusal)
    return !refusal
  }

  return {
    memberPickerVisible,
    memberEditVisible,
    memberSignUpVisible,
    toggleMemberPicker: () => void (mayChange() && (memberPickerVisible.value = !memberPickerVisible.value)),
    codelessType,
    codelessVisible,
    /** The keypad for goods without a code: "cash" may be paid at once, "codeless" goes with others. */
    openCodeless(type: 'cash' | 'codeless') {
      codelessType.value = type
      codelessVisible.value = true
    },
    mainContentType,
    /** While the form is opening: without its first digit, an amount would be another one. */
    typedEarly: typedAhead(),
    isFormShown: computed(() => mainContentType.value === FORM),
    /** Asking for the panel on show goes back to the goods. */
    switchMainContent(type: RightContentType) {
      dropSecondTap()
      mainContentType.value = mainContentType.value === type ? GOODS : type
    },
    busyWith,
    /** The sale at the till is being booked or held: what is scanned meanwhile is the next customer's. */
    isEnding: () => locks.value.some(({ endsSale }) => endsSale()),
    mayChange,
    /** Nobody changes the sale until the returned function is called, and those of all others who have locked it. */
    lock(reason: string, { endsSale = (): boolean => false } = {}) {
      const mine = { reason, endsSale }
      locks.value = [...locks.value, mine]
      return () => void (locks.value = locks.value.filter((lock) => lock !== mine))
    }
  }
}
export type Panels = ReturnType<typeof usePanels>
