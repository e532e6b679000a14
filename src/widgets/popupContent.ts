import { defineComponent, getCurrentInstance, isVNode, watch, type ComponentInternalInstance, type VNode } from 'vue'

type Drawn = ComponentInternalInstance & { render: unknown }

/** Every component in this part of a screen, the outer first: what it does to them is seen by the inner. */
function eachComponent({ component, children }: VNode, visit: (one: Drawn) => void) {
  if (component) {
    visit(component as Drawn)
    eachComponent(component.subTree, visit)
  } else if (Array.isArray(children)) for (const child of children) if (isVNode(child)) eachComponent(child, visit)
}

/**
 * What stands in a popup. Most are closed by what also clears their data, or brings the next: while they fade, they
 * go on saying what they said.
 */
export const PopupContent = defineComponent({
  props: { isClosing: Boolean },
  setup(props, { slots }) {
    const own = getCurrentInstance()!
    const held = new Map<Drawn, unknown>()
    const outdated = new Set<Drawn>()

    /** Whoever has to be drawn anew is drawn as before. */
    function hold(one: Drawn) {
      held.set(one, one.render)
      one.render = () => {
        outdated.add(one)
        return one.subTree
      }
    }
    function release() {
      for (const [one, render] of held) one.render = render
      held.clear()
    }
    function catchUp() {
      eachComponent(own.subTree, (one) => outdated.has(one) && one.update())
      outdated.clear()
    }
    watch(
      () => props.isClosing,
      (isClosing) => (isClosing ? eachComponent(own.vnode, hold) : release())
    )
    watch(
      () => props.isClosing,
      (isClosing) => isClosing || catchUp(),
      { flush: 'post' }
    )
    return () => slots.default?.()
  }
})
