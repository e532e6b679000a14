import { type Component, defineAsyncComponent, defineComponent } from 'vue'
import { useScanGun } from './receivers'

const Loading = defineComponent({
  inheritAttrs: false,
  setup(_, { attrs }) {
    const isWanted = () => ['visible', 'show'].every((name) => !(name in attrs) || Boolean(attrs[name]))
    useScanGun(() => {}, isWanted, { waits: () => true })
    return () => null
  }
})

/**
 * A popup that takes scanned codes, or keeps them from the page below, and whose file is loaded when it is first shown.
 * Who opens it and scans at once means the popup, however long that takes.
 */
export const lazyPopup = <T extends Component>(loader: () => Promise<{ default: T }>) =>
  defineAsyncComponent({ loader, loadingComponent: Loading, delay: 0 })
