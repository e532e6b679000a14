import { inTime, LIMITS } from '../limits'
import { KeychainService } from './keychain'
import { Platform } from '../platform'
import { readStored, writeStored } from './storage'

/** What the Android container and the desktop shell offer for credentials: encrypted, for this app alone. */
interface SecureStore {
  get(key: string): Promise<string | null | undefined>
  set(key: string, value: string): Promise<unknown>
  remove(key: string): Promise<unknown>
}

const secureStore = (): SecureStore | undefined =>
  Platform.isIOS()
    ? { get: KeychainService.getKeyChain, set: KeychainService.setKeyChain, remove: KeychainService.removeKeyChain }
    : (window.secureStore as SecureStore | undefined)

/** What the store could neither replace nor remove: it is somebody else's by now, and isn't used. */
const outdated = () => readStored<string[]>('outdatedCredentials') ?? []
function noteOutdated(key: string, isOutdated: boolean) {
  const others = outdated().filter((each) => each !== key)
  if (isOutdated === outdated().includes(key)) return
  const now = isOutdated ? [...others, key] : others
  writeStored('outdatedCredentials', now.length ? now : undefined)
}

const credential = (key: string) => ({
  async get() {
    if (outdated().includes(key)) return ''
    try {
      // Each start waits for this, and a locked store may never answer.
      return (await inTime(Promise.resolve(secureStore()?.get(key)), LIMITS.credentials)) || ''
    } catch {
      return ''
    }
  },
  async set(text: string) {
    const change = async () => (text ? secureStore()?.set(key, text) : secureStore()?.remove(key))
    // Without a credential store there is no silent login; nothing else is lost.
    const isChanged = await inTime(change(), LIMITS.credentials).then(
      () => true,
      () => false
    )
    noteOutdated(key, !isChanged)
  }
})

const account = credential('account')
const password = credential('password')

/** Account and password digest for the silent login at start; only ever in the platform's credential store. */
export const StorageService = {
  setAccount: account.set,
  getAccount: account.get,
  setPassword: password.set,
  getPassword: password.get
}
