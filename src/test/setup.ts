import { beforeEach } from 'vitest'

// There is no server behind the page: what a test doesn't answer itself gets no reply.
window.happyDOM.settings.fetch.interceptor = {
  beforeAsyncRequest: async ({ request }: { request: Request }) =>
    request.url.startsWith(location.origin) ? Response.error() : undefined
}

// Tests run as on a PC without a desktop shell, on an empty device.
beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
  window.isPC = false
  window.isIpad = false
})
