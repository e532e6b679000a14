import { storeModule } from './typed'

/** A QR code that the sale form shows, as an image's source. */
export const qrcode = storeModule(() => ({ imgData: '' }), {})
