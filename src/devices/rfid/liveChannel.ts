import { delay } from 'es-toolkit'
import { latest } from '@/core/base/latest'
import { showFail } from '@/core/base/messages'
import { fromJson } from '@/core/base/text'
import { getAssistantWsUrl } from './assistant'
import type { RfidLog } from './rfidLog'
import { parseTagPayload, type RfidTagItem } from './tagRows'

const OPENING = 2500
const PAUSE = 600
/** So many attempts until the cashier hears that tags will come late. */
const PATIENCE = 3

/** The stream on which the assistant tells each tag as it is read. */
export function useLiveChannel({
  receive,
  isReading,
  log
}: {
  receive: (tags: RfidTagItem[]) => void
  isReading: () => boolean
  log: RfidLog
}) {
  let socket: WebSocket | undefined
  let frames = 0
  const newest = latest()

  function close() {
    const old = socket
    socket = undefined
    old?.close()
  }

  /** One attempt to connect. */
  const open = () =>
    new Promise<boolean>((answer) => {
      close()
      try {
        const fresh = (socket = new WebSocket(getAssistantWsUrl()))
        const timer = setTimeout(() => fresh.close(), OPENING)
        fresh.onopen = () => {
          clearTimeout(timer)
          answer(true)
        }
        fresh.onclose = () => {
          clearTimeout(timer)
          if (socket === fresh) socket = undefined
          answer(false)
        }
        fresh.onerror = () => {
          if (socket === fresh) log('live-ws', { ok: false, errKind: 'error' })
        }
        fresh.onmessage = ({ data }) => {
          if (socket !== fresh) return
          frames++
          const tags = parseTagPayload(fromJson(String(data)))
          if (tags.length) receive(tags)
        }
      } catch (error) {
        log('live-ws', { ok: false, errMsg: error })
        answer(false)
      }
    })

  return {
    close,
    frames: () => frames,
    /** Before the reader starts, so that no tag is missed. */
    async preconnect() {
      frames = 0
      const ok = await open()
      log('live-ws', { ok, stage: 'preconnect' })
      return ok
    },
    /** For as long as the round lasts. An assistant that breaks off may come back. */
    async keepOpen() {
      const isNewest = newest()
      let wasOpen = Boolean(socket)
      for (let attempt = 1; isNewest() && isReading(); await delay(PAUSE)) {
        if (socket) continue
        const ok = await open()
        if (!isNewest() || !isReading()) break
        log('live-ws', { ok, attempt, ...(ok ? {} : { errKind: wasOpen ? 'closed-reconnect' : 'open-timeout' }) })
        if (!wasOpen && !ok && attempt === PATIENCE)
          showFail('扫描实时通道未连上，商品可能无法即时入单，请重试扫码或检查助手', 3500)
        wasOpen ||= ok
        attempt = ok ? 1 : attempt + 1
      }
      if (isNewest()) close()
    }
  }
}
