import { beforeEach, vi } from 'vitest'

// There is no server behind the page: what a test doesn't answer itself gets no reply.
const { happyDOM } = window as never as { happyDOM: { settings: { fetch: { interceptor: object } } } }
happyDOM.settings.fetch.interceptor = {
  beforeAsyncRequest: async ({ request }: { request: Request }) =>
    request.url.startsWith(location.origin) ? Response.error() : undefined
}

// A second, as it is without this, is too short on a machine that has much else to do.
const { waitFor } = vi
vi.waitFor = (callback, options) => waitFor(callback, options ?? 30_000)

// Every test starts on an empty device, in a browser that is neither on a PC nor on an iPad.
beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
  window.isPC = false
  window.isIpad = false
})
