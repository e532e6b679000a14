import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'

/**
 * What the backend knows instead of the typed password. Login, registration, the refund check and balance
 * passwords all use it: a deployment whose backend expects another digest changes it here.
 */
export const passwordDigest = (password: string) => bytesToHex(sha256(utf8ToBytes(password))).toUpperCase()
