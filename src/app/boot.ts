import { delay } from 'es-toolkit'
import { nextTick } from 'vue'
import type { Router } from 'vue-router'
import { LIMITS } from '@/core/base/limits'
import { DialogBackStack } from '@/core/base/pages/dialogStack'
import { on } from '@/core/base/events'
import { whileBusy } from '@/core/base/messages'
import { goBack } from '@/core/base/pages/navigation'
import { putBack } from '@/core/base/kept/onDisk'
import { inContainer, isIpad } from '@/core/base/platform'
import { nativeFunction } from '@/core/base/host/plugins'
import { ServerConfig } from '@/core/base/serverConfig'
import { writeText } from '@/core/base/kept/storage'
import { catchUp } from '@/core/session/afterLogin'
import { signInSilently } from '@/core/session/signInSilently'
import { useLogin } from '@/core/session/useLogin'
import { appStore } from '@/core/store'
import { waitStoreDiskHydration } from '@/core/store/persistence'
import { initDeviceOnce } from '@/devices/start'

interface NativeHandlers {
  onDeviceReady: () => void
  onBackKeyDown: () => void
}

/** The native host's events count from when the page has loaded; the host repeats "deviceready" for who comes late. */
const PageReadyHooks = {
  onPageLoadReady({ onDeviceReady, onBackKeyDown }: NativeHandlers) {
    const connect = () => {
      document.addEventListener('deviceready', onDeviceReady)
      document.addEventListener('backbutton', onBackKeyDown)
    }
    if (document.readyState === 'complete') connect()
    else window.addEventListener('load', connect)
  }
}

/** Drop-downs close by Esc, before the popup that they stand in. */
function closeDropDown() {
  const field = document.querySelector('[role=combobox][aria-expanded=true]')
  field?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', code: 'Escape', bubbles: true }))
  return Boolean(field)
}

/** Resolves when a login of the last run is alive again, or known to be none. */
export async function bootLoginReady(router: Router) {
  on('loginSet', async () => {
    if (ServerConfig.rfidDeviceEnabled) await (await import('@/devices/rfid/reportQueue')).drainRfidReportQueue()
  })
  await putBack(writeText)
  await waitStoreDiskHydration()
  const hadLogin = Boolean(appStore.state.user.userLoginInfo)

  const hostReady = new Promise<void>((resolve) =>
    PageReadyHooks.onPageLoadReady({
      onDeviceReady() {
        if (isIpad()) {
          nativeFunction('StatusBar.backgroundColorByHexString')?.('#0099FF')
          nativeFunction('StatusBar.overlaysWebView')?.(false)
        }
        ServerConfig.deviceready = true
        initDeviceOnce(hadLogin)
        resolve()
      },
      onBackKeyDown() {
        if (closeDropDown() || DialogBackStack.popDialogHandler()) return
        if (router.currentRoute.value.name === 'Login' || /login/i.test(location.href))
          nativeFunction('navigator.app.exitApp')?.()
        else goBack()
      }
    })
  )
  if (!hadLogin) return

  try {
    await whileBusy('', async () => {
      // The credential store is one of the host's plugins.
      if (inContainer()) await Promise.race([hostReady, delay(LIMITS.host)])
      await signInSilently()
    })
    await nextTick()
    void useLogin().afterLogin()
  } catch (failure) {
    console.error(failure)
    void catchUp()
  }
}
