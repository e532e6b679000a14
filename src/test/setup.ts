import { beforeEach } from 'vitest'

// Tests run as on a PC without a desktop shell, on an empty device.
beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
  window.isPC = false
  window.isIpad = false
})
