import { delay, Semaphore } from 'es-toolkit'

/* Pictures that may be wanted next are fetched ahead, a few at a time, so that the one on show comes first. */

const places = new Semaphore(3)
const RETRY_AFTER = [2000, 4000, 8000]

const aborted = () => new DOMException('Aborted', 'AbortError')

async function load(url: string, signal?: AbortSignal) {
  const image = new Image()
  try {
    await new Promise((resolve, reject) => {
      image.onload = resolve
      image.onerror = () => reject(new Error('image load failed'))
      signal?.addEventListener('abort', reject, { once: true })
      image.src = url
    })
  } finally {
    if (signal?.aborted) image.src = ''
  }
}

/** Resolves once the picture is there. It keeps its place while it waits for another try. */
export async function preloadImage(url: string, signal?: AbortSignal) {
  if (!url) throw new Error('empty url')
  if (signal?.aborted) throw aborted()
  await places.acquire()
  try {
    for (let attempt = 0; !signal?.aborted; attempt++)
      try {
        await load(url, signal)
        return url
      } catch (error) {
        if (signal?.aborted) break
        if (attempt === RETRY_AFTER.length) throw error
        await delay(RETRY_AFTER[attempt]!, { signal }).catch(() => {})
      }
    throw aborted()
  } finally {
    places.release()
  }
}
