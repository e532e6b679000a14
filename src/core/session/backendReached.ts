import { knock } from '@/api/session'
import { isRefusal, isSuccess } from '@/core/base/backend/reply'

/** A request may hang for long in a dead network, so the next one doesn't wait for it. */
const PAUSE = 5000

/** Resolves as soon as the backend itself answers again. */
export const backendReached = () =>
  new Promise<void>((resolve) => {
    const ask = () =>
      void knock()
        .then(isSuccess, isRefusal)
        .then((answers) => answers && reached())
    const asking = setInterval(ask, PAUSE)
    window.addEventListener('online', ask)
    function reached() {
      clearInterval(asking)
      window.removeEventListener('online', ask)
      resolve()
    }
  })
