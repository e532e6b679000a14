import { onBeforeUnmount, onMounted, type Ref } from 'vue'

/** As soon as an element of this component has its size, and whenever that changes: also where its page is shown again. */
export function onResized(element: Readonly<Ref<HTMLElement | null>>, look: (size: DOMRectReadOnly) => void) {
  const observer = new ResizeObserver(([entry]) => look(entry!.contentRect))
  onMounted(() => observer.observe(element.value!))
  onBeforeUnmount(() => observer.disconnect())
}
