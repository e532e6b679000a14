import { answerOf, inTime, LIMITS } from './answers'
import { Platform } from './platform'

interface KeychainPlugin {
  set(
    done: (result: string) => void,
    failed: (error: unknown) => void,
    key: string,
    value: string,
    touch: boolean
  ): void
  get(done: (result: string) => void, failed: (error: unknown) => void, key: string, prompt: string): void
  remove(done: (result: string) => void, failed: (error: unknown) => void, key: string): void
}

let ready = false

const withPlugin = (
  call: (plugin: KeychainPlugin, done: (result: string) => void, failed: (e: unknown) => void) => void
) =>
  answerOf<string>((done, failed) => {
    if (!ready) return failed(new Error('设备还未准备好'))
    const plugin = window.Keychain as KeychainPlugin | undefined
    if (!plugin) return failed(new Error('无法使用KeyChain插件'))
    call(plugin, done, failed)
  }, LIMITS.credentials)

const write = (key: string, value: unknown) =>
  withPlugin((plugin, done, failed) => plugin.set(done, failed, key, String(value), false))
const read = (key: string) => withPlugin((plugin, done, failed) => plugin.get(done, failed, key, 'TouchID Message'))

/** The native keychain; usable once the container has reported that it is ready. */
export const KeychainService = {
  onDeviceReady: () => void (ready = true),
  setKeyChain: write,
  getKeyChain: read,
  setKeyChainObj: write,
  getKeyChainObj: read,
  removeKeyChain: (key: string) => withPlugin((plugin, done, failed) => plugin.remove(done, failed, key))
}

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

const credential = (key: string) => ({
  async get() {
    try {
      // Each start waits for this, and a locked store may never answer.
      return (await inTime(Promise.resolve(secureStore()?.get(key)), LIMITS.credentials)) || ''
    } catch {
      return ''
    }
  },
  async set(text: string) {
    try {
      await (text ? secureStore()?.set(key, text) : secureStore()?.remove(key))
    } catch {
      // Without a credential store there is no silent login; nothing else is lost.
    }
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
