import type { App } from 'vue'
import LhPopup from '@/widgets/lh-popup.vue'
import { showMore, showScrollTip } from './directives'

/** What every template may use without importing it; the widget kits' tags besides. */
export const installEverywhere = (app: App) =>
  app.directive('show-more', showMore).directive('show-scroll-tip', showScrollTip).component('lh-popup', LhPopup)

declare module 'vue' {
  interface GlobalComponents {
    LhPopup: typeof LhPopup
  }
  interface GlobalDirectives {
    vShowMore: typeof showMore
    vShowScrollTip: typeof showScrollTip
  }
}
