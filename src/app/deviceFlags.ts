import { isIpad, isPC } from '@/core/base/platform'

// Imported before everything else: other modules read the flags while they load.
window.isIpad = isIpad()
window.isPC = isPC()
