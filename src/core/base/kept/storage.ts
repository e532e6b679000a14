import { fromJson } from '../text'
import { KeychainService } from './keychain'
import { copyToDisk } from './onDisk'
import { LAYER_KEYS, type RecordKey, type StoredKey } from './storedKeys'

/** Keys that the storage layer accepts, besides those of stored replies. */
export const keyMapList: Readonly<Record<string, string>> = Object.freeze(
  Object.fromEntries(Object.keys(LAYER_KEYS).map((key) => [key, key]))
)

/** Stored replies stand under this followed by their address. */
export const REQUEST_CACHE = 'request_url_cache_'
type ReplyKey = `${typeof REQUEST_CACHE}${string}`
const isReplyKey = (key: string) => key.includes(REQUEST_CACHE)
/** Forgets all kept replies: the next request for a list asks the backend again. */
export const deleteAllRequestCache = () =>
  Object.keys(localStorage)
    .filter(isReplyKey)
    .forEach((key) => localStorage.removeItem(key))

const admit = (key: unknown) => {
  if (typeof key === 'string' && keyMapList[key] !== key && !isReplyKey(key))
    throw new Error(`“${key}”不存在，请在 utils/lhLib/storage/keyMapList 中定义缓存key`)
}

const parsed = (text: string | null): unknown => {
  if (text === null) return undefined
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

/** Writes into local storage. When it is full, kept replies make room: they can be had again. */
export function writeText(key: string, text: string) {
  try {
    localStorage.setItem(key, text)
  } catch (failure) {
    if (isReplyKey(key)) throw failure
    deleteAllRequestCache()
    localStorage.setItem(key, text)
  }
}

interface Shelf {
  keys(): string[]
  read(key: string): string | null
  write(key: string, text: string): void
  drop(key: string): void
}

const webShelf = (area: () => typeof localStorage): Shelf => ({
  keys: () => Object.keys(area()),
  read: (key) => area().getItem(key),
  write: (key, text) => area().setItem(key, text),
  drop: (key) => area().removeItem(key)
})

const cookies = () =>
  document.cookie
    .split('; ')
    .filter(Boolean)
    .map((pair) => pair.split('=', 2) as [string, string])
const cookieShelf: Shelf = {
  keys: () => cookies().map(([name]) => decodeURIComponent(name)),
  read: (key) => {
    const found = cookies().find(([name]) => name === encodeURIComponent(key))
    return found ? decodeURIComponent(found[1]) : null
  },
  write: (key, text) => void (document.cookie = `${encodeURIComponent(key)}=${encodeURIComponent(text)}; path=/`),
  drop: (key) => void (document.cookie = `${encodeURIComponent(key)}=; expires=Thu, 01 Jan 1970 00:00:00 GMT; path=/`)
}

const onlyKeychain = (key: string): never => {
  admit(key)
  throw new Error('setObj 或 getObj 只能运用于 keyChainStorage 存储引擎')
}

const engine = (shelf: Shelf) => ({
  set(key: string, value?: unknown) {
    admit(key)
    if (value === undefined) shelf.drop(key)
    else shelf.write(key, JSON.stringify(value))
  },
  get<T = unknown>(key: string) {
    admit(key)
    return parsed(shelf.read(key)) as T | undefined
  },
  remove(key: string) {
    admit(key)
    shelf.drop(key)
  },
  clearAll: () => shelf.keys().forEach(shelf.drop),
  each: (callback: (value: unknown, key: string) => void) =>
    shelf.keys().forEach((key) => callback(parsed(shelf.read(key)), key)),
  setObj: onlyKeychain,
  getObj: onlyKeychain
})

const notForKeychain = (): never => {
  throw new Error('暂不支持该方法')
}
const admitted =
  <A extends [string, ...unknown[]], R>(operation: (...args: A) => R) =>
  (...args: A) => {
    admit(args[0])
    return operation(...args)
  }

/** This terminal's small data, kept as JSON text under the keys of keyMapList. */
export const Storage = {
  localStorage: engine({ ...webShelf(() => localStorage), write: writeText }),
  sessionStorage: engine(webShelf(() => sessionStorage)),
  cookieStorage: engine(cookieShelf),
  keyChainStorage: {
    set: admitted(KeychainService.setKeyChain),
    get: admitted(KeychainService.getKeyChain),
    setObj: admitted(KeychainService.setKeyChainObj),
    getObj: admitted(KeychainService.getKeyChainObj),
    remove: admitted(KeychainService.removeKeyChain),
    clearAll: notForKeychain,
    each: notForKeychain
  }
}

/** A JSON value of local storage; what can't be read counts as absent. */
export const readStored = <T>(key: StoredKey | ReplyKey) => fromJson<T>(localStorage.getItem(key))

/** Keeps a value in local storage; undefined removes it. A full storage throws. */
export function writeStored(key: StoredKey, value: unknown) {
  const text = value === undefined ? undefined : JSON.stringify(value)
  if (text === undefined) localStorage.removeItem(key)
  else writeText(key, text)
  copyToDisk(key, text)
}

/** Records that have a key of their own each, by what their keys end in; one that can't be read counts as absent. */
export const storedRecords = <T extends object>(beginning: RecordKey): [id: string, record: T][] =>
  Object.keys(localStorage).flatMap((key) => {
    const held = key.startsWith(beginning) ? readStored<T>(key as RecordKey) : undefined
    return held && typeof held === 'object' ? [[key.slice(beginning.length), held]] : []
  })

/** One key that holds a value for each user: drafts, switches, the cart's backup. */
export function perUser<T>(key: StoredKey, unreadable?: () => void) {
  const all = () => {
    const held = readStored<Record<string, T>>(key)
    if (held && typeof held === 'object') return held
    if (localStorage.getItem(key)) unreadable?.()
    return {}
  }
  return {
    get: (userId: number | string): T | undefined => all()[userId],
    set: (userId: number | string, value: T) => writeStored(key, { ...all(), [userId]: value }),
    remove(userId: number | string) {
      const { [userId]: _gone, ...others } = all()
      writeStored(key, others)
    }
  }
}
