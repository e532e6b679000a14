import { writeText } from '@/core/base/kept/storage'
import type { StoredKey } from '@/core/base/kept/storedKeys'

/** Keeps a copy of what the store holds on this device. Where there is no room for it, the store goes on without. */
export function keepText(key: StoredKey, text: string) {
  try {
    writeText(key, text)
  } catch (failure) {
    console.warn(`${key} was not kept`, failure)
  }
}
