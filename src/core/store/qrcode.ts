import { storeModule } from './typed'

/** An image text that the sale form shows. */
export const qrcode = storeModule(() => ({ imgData: '' }), {})
