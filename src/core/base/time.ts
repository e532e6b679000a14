import dayjs from 'dayjs'
import 'dayjs/locale/zh-cn'
import relativeTime from 'dayjs/plugin/relativeTime'

dayjs.extend(relativeTime)
dayjs.locale('zh-cn')

export { dayjs }

/** "2024-03-05"; nothing for no time. */
export const dayText = (time?: dayjs.ConfigType) => (time ? dayjs(time).format('YYYY-MM-DD') : '')

/** "2024-03-05 08:04", as lists show it; nothing for no time. */
export const minuteText = (time?: dayjs.ConfigType) => (time ? dayjs(time).format('YYYY-MM-DD HH:mm') : '')

/** "2024-03-05 08:04:09"; nothing for no time. */
export const timeText = (time?: dayjs.ConfigType) => (time ? dayjs(time).format('YYYY-MM-DD HH:mm:ss') : '')

/** "2024年03月05日 08:04:09": how records of the remote log give the time. */
export const logTime = () => dayjs().format('YYYY年MM月DD日 HH:mm:ss')
