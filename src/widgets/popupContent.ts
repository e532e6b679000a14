import {
  defineComponent,
  getCurrentInstance,
  h,
  isVNode,
  watch,
  type ComponentInternalInstance,
  type FunctionalComponent,
  type VNode
} from 'vue'

/** Every component in this part of a screen, the outer first: what it does to them is seen by the inner. */
function eachComponent({ component, children }: VNode, visit: (one: ComponentInternalInstance) => void) {
  if (component) {
    visit(component)
    eachComponent(component.subTree, visit)
  } else if (Array.isArray(children)) for (const child of children) if (isVNode(child)) eachComponent(child, visit)
}

const Content: FunctionalComponent = (_, { slots }) => slots.default?.()

/**
 * What stands in a popup. Most are closed by what also clears their data, or brings the next: while they fade, they
 * go on saying what they said.
 */
export const PopupContent = defineComponent({
  props: { isClosing: Boolean },
  setup(props, { slots }) {
    const own = getCurrentInstance()!
    const held = new Map<ComponentInternalInstance, () => unknown>()
    const outdated = new Set<ComponentInternalInstance>()

    /** Whoever has to be drawn anew isn't drawn yet: nothing on the screen is touched. */
    function hold(one: ComponentInternalInstance) {
      held.set(one, one.effect.fn)
      one.effect.fn = () => outdated.add(one)
    }
    function release() {
      for (const [one, draw] of held) one.effect.fn = draw
      held.clear()
    }
    function catchUp() {
      eachComponent(own.subTree, (one) => outdated.has(one) && one.update())
      outdated.clear()
    }
    watch(
      () => props.isClosing,
      (isClosing) => (isClosing ? eachComponent(own.subTree, hold) : release())
    )
    watch(
      () => props.isClosing,
      (isClosing) => isClosing || catchUp(),
      { flush: 'post' }
    )
    // A list: it knows its place on the screen, which a component learns by being drawn.
    return () => [h(Content, null, slots)]
  }
})
