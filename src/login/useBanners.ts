import { onMounted, ref } from 'vue'
import { remoteJsonConfig } from '@/core/base/backend/remoteConfig'
import { dayjs } from '@/core/base/time'
import shop from './pictures/banner.svg'
import customers from './pictures/banner-customers.svg'

export interface BannerEntry {
  id: number
  imageUrl: string
  activityName: string
  activityUrl: string
  isOpenLinkInApp?: boolean
  validityBeginTime?: string
  validityEndTime?: string
}
interface BannerFile {
  /** Seconds. */
  duration?: number
  bannerList?: (Omit<BannerEntry, 'id'> | null)[]
}

const builtIn: BannerEntry[] = [
  { id: 1, imageUrl: shop, activityName: '', activityUrl: '' },
  { id: 2, imageUrl: customers, activityName: '', activityUrl: '' }
]

/** The banners that run at this time, each known by its place in the file; the app's own when none does. */
export function bannersAt(now: number, bannerList: BannerFile['bannerList'] = []): BannerEntry[] {
  const running = bannerList.flatMap((banner, id) => {
    if (!banner) return []
    const { validityBeginTime: begin, validityEndTime: end } = banner
    const runs = (!begin || dayjs(begin).isBefore(now)) && (!end || dayjs(end).isAfter(now))
    return runs ? [{ ...banner, id }] : []
  })
  return running.length ? running : builtIn
}

/** What turns beside the login form, and how many milliseconds each banner stays. */
export function useBanners() {
  const bannerList = ref<BannerEntry[]>([])
  const duration = ref(2000)

  onMounted(async () => {
    const file = await remoteJsonConfig<BannerFile>('BANNERJSON').catch(() => undefined)
    if (file) duration.value = 1000 * Number(file.duration)
    bannerList.value = bannersAt(Date.now(), file?.bannerList)
  })

  return { bannerList, duration }
}
