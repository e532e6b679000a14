import type { App } from 'vue'
import { listenToDigits } from '@/core/base/input/endNumber'
import { listenToTab } from '@/core/base/input/reachedByTab'
import { hideSavedLogins } from '@/core/base/input/savedLogins'
import { listenToTaps } from '@/core/base/input/secondTap'
import { listenToPresses } from '@/core/base/input/selectText'
import { keepTapsInPlace } from '@/core/base/input/tapInPlace'
import { listenToWriting } from '@/core/base/input/typedAhead'
import { listenToTypedNumbers } from '@/core/base/input/typedNumbers'
import { isPC } from '@/core/base/platform'
import { wakeVoices } from '@/devices/sound'
import { listenToFieldFrames } from '@/widgets/fieldFrames'
import LhPopup from '@/widgets/LhPopup.vue'
import { listenToPopupKeys } from '@/widgets/popupKeys'
import { showMore, showScrollTip, touch } from './directives'

/** What every template may use without importing it; the widget kits' tags besides. */
export function installEverywhere(app: App) {
  // Before those who lead it on.
  listenToTab()
  listenToPopupKeys()
  // The first of those about taps: the second half of a double one is nobody else's business.
  listenToTaps()
  keepTapsInPlace()
  listenToPresses()
  listenToDigits()
  listenToWriting()
  listenToTypedNumbers()
  hideSavedLogins()
  if (isPC()) document.addEventListener('click', wakeVoices, { capture: true, once: true })
  listenToFieldFrames()
  return app
    .directive('show-more', showMore)
    .directive('show-scroll-tip', showScrollTip)
    .directive('touch', touch)
    .component('lh-popup', LhPopup)
}

declare module 'vue' {
  interface GlobalComponents {
    LhPopup: typeof LhPopup
  }
  interface GlobalDirectives {
    vShowMore: typeof showMore
    vShowScrollTip: typeof showScrollTip
    vTouch: typeof touch
  }
}
