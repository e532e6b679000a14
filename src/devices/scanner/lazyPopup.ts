import { type Component, defineAsyncComponent, defineComponent, onBeforeUnmount, shallowRef, watch } from 'vue'
import { reportError } from '@/core/base/log'
import { passOver } from '@/core/base/pages/parts'
import { useScanGun, useTypeAhead } from './receivers'

/** Ways in which pages hear that a popup of theirs is closed. */
const CLOSED = ['onUpdate:visible', 'onUpdate:show', 'onClose', 'onOnClose', 'onHandleClose']

/**
 * A popup that takes scanned codes, or keeps them from the page below, and whose file is loaded when it is first shown.
 * Who opens it and scans or types at once means the popup, however long that takes. One that can't be had closes, and
 * its next opening asks for it again.
 */
export function lazyPopup<T extends Component>(loader: () => Promise<{ default: T }>) {
  /** Set once the file has failed to come. */
  const again = shallowRef<() => void>()
  let isWanted = false

  const loadingComponent = defineComponent({
    inheritAttrs: false,
    setup(_, { attrs }) {
      // Written without a value, "show" is an empty text.
      const isOpen = () => ['visible', 'show'].every((name) => !(name in attrs) || attrs[name] === '' || attrs[name])
      const askAgain = () => {
        again.value?.()
        again.value = undefined
      }
      const want = (open: boolean) => {
        isWanted = open
        if (open) askAgain()
      }
      watch(isOpen, want, { immediate: true })
      const close = () => CLOSED.forEach((name) => (attrs[name] as ((isOpen: boolean) => void) | undefined)?.(false))
      watch(again, (hasFailed) => void (hasFailed && isOpen() && close()))
      useScanGun(() => {}, isOpen, { waits: () => true })
      useTypeAhead(isOpen)
      onBeforeUnmount(() => window.scannerListener?.tellTyped())
      return () => null
    }
  })

  return defineAsyncComponent({
    loader,
    loadingComponent,
    delay: 0,
    onError(error, retry) {
      reportError(error)
      if (!isWanted) passOver(error)
      again.value = retry
    }
  })
}
