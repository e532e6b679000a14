import { onScopeDispose, ref, watch } from 'vue'
import { remoteJsonConfig } from '@/core/base/backend/remoteConfig'
import { nativeFunction } from '@/core/base/host/plugins'
import { readStored } from '@/core/base/kept/storage'
import { inContainer } from '@/core/base/platform'
import { ServerConfig } from '@/core/base/serverConfig'
import { dayjs } from '@/core/base/time'
import { keepText } from '@/core/store/keepText'
import { countDown } from './countDown'

interface Advertisement {
  imgUrl?: string
  /** First and last day. */
  beginTime?: string
  endTime?: string
  link?: { linkUrl?: string }
}

/** How many ads may still show until this time. */
interface Allowance {
  time: number
  count: number
}
const DAY = 86_400_000
const keepAllowance = (allowance: Allowance) => keepText('adLastTime', JSON.stringify(allowance))

const runsAt = (now: number, { beginTime, endTime }: Advertisement) =>
  dayjs(beginTime).startOf('day').isBefore(now) && dayjs(endTime).endOf('day').isAfter(now)

/** The ad of this start of the app: at most one a day, and none on a device's first start. */
export function useLaunchAd() {
  /** The ad that shows. */
  const adLaunchObj = ref<Advertisement>()
  const adTimer = ref(3)
  const pictureLoaded = ref(false)

  const started = Date.now()
  const before = readStored<Allowance>('adLastTime')
  const allowance = before && started <= before.time ? before : { time: started + DAY, count: 1 }
  keepAllowance(allowance)

  async function fetchAd() {
    const ad = await remoteJsonConfig<Advertisement>('ADPAGEJSON').catch(() => undefined)
    if (ad?.imgUrl && runsAt(started, ad)) adLaunchObj.value = ad
  }
  // By now the start has shown its first-run pictures, if it had to.
  if (!readStored('splashScreen')) keepText('splashScreen', 'true')
  else if (allowance.count > 0) void fetchAd()

  let stopCountdown: (() => void) | undefined
  function closeAdPage() {
    stopCountdown?.()
    adLaunchObj.value = undefined
    keepAllowance({ ...allowance, count: allowance.count - 1 })
  }

  // A tablet's native host covers the app with a picture of its own until it is ready; a PC has none.
  const hostReady = () => !inContainer() || ServerConfig.deviceready
  watch(hostReady, (ready) => ready && nativeFunction('navigator.splashscreen.hide')?.(), { immediate: true })
  watch(
    () => pictureLoaded.value && hostReady(),
    (seen) => {
      if (seen) stopCountdown = countDown(adTimer.value, (left) => (adTimer.value = left), closeAdPage)
    }
  )
  onScopeDispose(() => stopCountdown?.())

  return { adLaunchObj, adTimer, pictureLoaded, closeAdPage }
}
