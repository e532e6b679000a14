import './app/polyfills'
import './app/earlyDatabase'
import './app/deviceFlags'
import './app/mouseAsFinger'
import './styles/base.css'
import type { MessageParams } from 'element-plus'
import { Lazyload } from 'vant'
import { createApp } from 'vue'
import App from './app/App.vue'
import { bootLoginReady } from './app/boot'
import { installEverywhere } from './app/everywhere'
import { authorityGuard, menuGuard } from './app/guard'
import { attachHeicRecoveryToLazyload, installHeicRecovery } from './app/heicRecovery'
import { loadPagesAhead } from './app/pagesAhead'
import { router } from './app/router'
import { explainMissingParts } from './app/updates/newBuild'
import { createMediaFactory } from './app/voice/mediaFactory'
import { reportError, reportErrorsOutside } from './core/base/log'
import { dayjs } from './core/base/time'
import { lhLib } from './core/lhLib'
import { waitForCompanySettings } from './core/session/settingsGate'
import { appStore, stateRestored } from './core/store'
import { hasAgreed } from './core/store/agreement'
import { createPlainScannerListener, createScannerListener, startScannerListener } from './devices/scanner/keyListener'

/** The desktop kit's message; it loads when it is first wanted. */
const desktopMessage = (options: MessageParams) =>
  import('./app/desktopMessage').then(({ ElMessage }) => ElMessage(options))

// What services, the native host and the desktop shell look for on the window.
window.mediaFactory = createMediaFactory()
window.dayjs = dayjs
window.getPrivacyStatus = hasAgreed
window.$message = desktopMessage

// Scanner guns are keyboards on a PC, so that a PC always has one.
if (window.isPC) {
  void import('./styles/pc.css')
  createScannerListener()
  appStore.commit('bluetooth/UPDATE_SCANNER_CONNECTION', true)
} else {
  createPlainScannerListener()
}
startScannerListener()

// The field that somebody writes in stays in sight when the keyboard takes half of the screen.
window.addEventListener('resize', () => {
  const field = document.activeElement
  if (field?.matches('input, textarea')) requestAnimationFrame(() => field.scrollIntoView({ block: 'nearest' }))
})

waitForCompanySettings()
const booted = bootLoginReady(router).catch((error: unknown) => console.error('[bootLoginReady]', error))
router.beforeEach(authorityGuard(booted))
router.beforeResolve(menuGuard)
explainMissingParts(router)
loadPagesAhead()
void stateRestored.then(() => appStore.dispatch('serverDomain/GetDomainList'))

installHeicRecovery()

const app = createApp(App)
app.config.globalProperties.$lh = lhLib
app.config.globalProperties.$message = desktopMessage as never
app.config.errorHandler = (error) => {
  console.error(error)
  reportError(error)
}
reportErrorsOutside()
installEverywhere(app)
  .use(Lazyload, { lazyComponent: true })
  .use(appStore as never)
  .use(router)
attachHeicRecoveryToLazyload(app)
app.mount('#app')
window.$store = appStore
