import { callInTime, LIMITS } from '../limits'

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
  callInTime<string>((done, failed) => {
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
