/* Pictures that may be wanted next are fetched ahead, a few at a time, so that the one on show comes first. */

const MOST = 3
const RETRY_AFTER = [2000, 4000, 8000]

const aborted = () => new DOMException('Aborted', 'AbortError')

let running = 0
const waiting: (() => void)[] = []
const turn = () => (running < MOST ? void running++ : new Promise<void>((resolve) => waiting.push(resolve)))
function free() {
  const next = waiting.shift()
  if (next) next()
  else running--
}

/** Settles with the work, or at once when it is called off. */
function unlessAborted(
  signal: AbortSignal | undefined,
  work: (done: () => void, fail: (error: Error) => void) => () => void
) {
  return new Promise<void>((resolve, reject) => {
    if (signal?.aborted) return reject(aborted())
    const stop = work(
      () => (signal?.removeEventListener('abort', leave), resolve()),
      (error) => (signal?.removeEventListener('abort', leave), reject(error))
    )
    const leave = () => {
      stop()
      reject(aborted())
    }
    signal?.addEventListener('abort', leave, { once: true })
  })
}
const load = (url: string, signal?: AbortSignal) =>
  unlessAborted(signal, (done, fail) => {
    const image = new Image()
    image.onload = done
    image.onerror = () => fail(new Error('image load failed'))
    image.src = url
    return () => {
      image.onload = image.onerror = null
      image.src = ''
    }
  })
const pause = (time: number, signal?: AbortSignal) =>
  unlessAborted(signal, (done) => {
    const timer = setTimeout(done, time)
    return () => clearTimeout(timer)
  })

/** Resolves once the picture is there. It keeps its place while it waits for another try. */
export async function preloadImage(url: string, signal?: AbortSignal) {
  if (!url) throw new Error('empty url')
  if (signal?.aborted) throw aborted()
  await turn()
  try {
    for (let attempt = 0; ; attempt++)
      try {
        await load(url, signal)
        return url
      } catch (error) {
        if (signal?.aborted || attempt === RETRY_AFTER.length) throw error
        await pause(RETRY_AFTER[attempt]!, signal)
      }
  } finally {
    free()
  }
}
