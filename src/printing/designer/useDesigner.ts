import { computed, reactive, ref, shallowRef } from 'vue'
import type { CanvasElement } from '@/core/trade/labels/canvas'
import * as change from '@/core/trade/labels/elements'
import { begin, canGo, go, record } from '@/core/trade/labels/history'
import { heightOfText } from '../labelTemplates/drawing'

type Elements = change.Elements
type Change = (elements: Elements) => Elements
export type DataType = 'system' | 'fixed'
export type Designer = ReturnType<typeof useDesigner>

/** Whether several elements can be chosen: who likes that keeps it from one label to the next. */
const isMultiple = ref(false)

/** The elements of a label, which of them are chosen, and what has been done to them. */
export function useDesigner() {
  const elements = shallowRef<Elements>([])
  const history = shallowRef(begin(elements.value))

  const selectElements = computed(() => elements.value.filter(({ selected }) => selected))
  /** The panel shows one element, or none. */
  const currentSelectElement = computed(() => (selectElements.value.length === 1 ? selectElements.value[0] : undefined))
  /** Which kind of content the panel offers, where the user wants another than the element has. */
  const wanted = shallowRef<{ id?: number; type: DataType }>()
  const changeDataType = (type: DataType) => void (wanted.value = { id: currentSelectElement.value?.id, type })
  const currentDataType = computed((): DataType => {
    const { id, param, paramList } = currentSelectElement.value ?? {}
    if (wanted.value && wanted.value.id === id) return wanted.value.type
    return param || paramList?.length ? 'system' : 'fixed'
  })

  /** Belongs to the present state: undoing goes past it. */
  const edit = (next: Change) => void (elements.value = next(elements.value))
  /** A step to undo; none when nothing changes. */
  function operate(next: Change, before = elements.value) {
    edit(next)
    if (elements.value !== before) history.value = record(history.value, before, elements.value)
  }
  function travel(step: 1 | -1) {
    wanted.value = undefined
    history.value = go(history.value, elements.value, step)
    elements.value = history.value.states[history.value.current]!
  }
  /** A choice of elements; the panel begins anew. */
  function select(next: Change) {
    wanted.value = undefined
    edit(next)
  }

  /** The text that the panel showed last: by its size the size of all chosen texts is reckoned. */
  let lastText: number | undefined
  function noteText() {
    if (currentSelectElement.value?.type === 'text') lastText = currentSelectElement.value.id
  }
  function enlarge(step: 1 | -1) {
    if (!selectElements.value.length) return
    const texts = selectElements.value.filter(({ type }) => type === 'text')
    const { textSize = 1 } = texts.find(({ id }) => id === lastText) ?? texts[0] ?? {}
    operate((list) => change.enlarge(list, step, textSize, heightOfText))
  }

  return reactive({
    elements,
    isMultiple,
    selectElements,
    currentSelectElement,
    currentDataType,
    canUndo: computed(() => canGo(history.value, -1)),
    canRedo: computed(() => canGo(history.value, 1)),
    edit,
    operate,
    select,
    enlarge,
    undo: () => travel(-1),
    redo: () => travel(1),
    changeDataType,

    begin(list: Elements) {
      elements.value = list
      history.value = begin(list)
    },
    add(kind: keyof typeof change.FRESH, more: Partial<CanvasElement> = {}) {
      operate((list) => change.add(list, { ...change.FRESH[kind], ...more }, Date.now()))
      // A text is mostly there for goods data, though it has none yet.
      if (kind === 'text') changeDataType('system')
      noteText()
    },
    toggleSelected(id: number) {
      select((list) => (isMultiple.value ? change.toggle(list, id) : change.selectOnly(list, id)))
      noteText()
    },
    /** What the panel changes of the element that it shows. */
    editElement(next: (element: CanvasElement) => CanvasElement) {
      const shown = currentSelectElement.value
      edit((list) =>
        list.map((element) => (element === shown ? change.measured(next(element), heightOfText) : element))
      )
    }
  })
}
