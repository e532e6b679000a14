import { readStored } from '@/core/base/kept/storage'
import { keepText } from './keepText'

/* Whether the user has agreed to the privacy terms. Where the device has no room to keep that, it holds for this run. */

let agreedNow: boolean | undefined

export function setAgreed(agreed: boolean) {
  agreedNow = agreed
  keepText('privacyAgree', String(agreed))
}
export const hasAgreed = () => agreedNow ?? readStored<boolean>('privacyAgree') ?? false
