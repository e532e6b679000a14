import { expect, test, vi } from 'vitest'
import { StorageService } from './credentials'
import { deleteAllRequestCache, perUser, readStored, Storage, writeStored } from './storage'

const { localStorage: layer, sessionStorage: session, cookieStorage: cookies, keyChainStorage: keychain } = Storage

test('only keys of the table and kept replies are admitted', async () => {
  const refusal = '“backupSaleOrder”不存在，请在 utils/lhLib/storage/keyMapList 中定义缓存key'
  for (const refused of [
    () => layer.get('backupSaleOrder'),
    () => layer.set('backupSaleOrder', 1),
    () => session.remove('backupSaleOrder'),
    () => keychain.get('backupSaleOrder')
  ])
    expect(refused).toThrow(refusal)
  expect(() => layer.get('constructor')).toThrow('不存在')
  layer.set('old request_url_cache_ key', 1)
  expect(layer.get('old request_url_cache_ key')).toBe(1)

  expect(() => layer.setObj('orderQRcode')).toThrow('setObj 或 getObj 只能运用于 keyChainStorage 存储引擎')
  expect(() => keychain.clearAll()).toThrow('暂不支持该方法')
})

test.each([
  ['localStorage', layer],
  ['sessionStorage', session],
  ['cookieStorage', cookies]
])('%s keeps JSON text', (_, engine) => {
  engine.set('orderQRcode', [{ text: '码;=1' }])
  engine.set('splashScreen', true)
  expect(engine.get('orderQRcode')).toEqual([{ text: '码;=1' }])
  engine.set('splashScreen', undefined)
  expect(engine.get('splashScreen')).toBeUndefined()
  const seen: unknown[] = []
  engine.each((value, key) => seen.push([key, value]))
  expect(seen).toEqual([['orderQRcode', [{ text: '码;=1' }]]])
  engine.clearAll()
  expect(engine.get('orderQRcode')).toBeUndefined()
})

test('values that were written directly', () => {
  localStorage.setItem('priceVisible', 'true')
  localStorage.setItem('lastAccount', '{13800')
  expect([layer.get('priceVisible'), layer.get('lastAccount')]).toEqual([true, '{13800'])
  expect([readStored('priceVisible'), readStored('lastAccount'), readStored('adLastTime')]).toEqual([
    true,
    undefined,
    undefined
  ])
})

test('each user has their own value under a key', () => {
  writeStored('backupSaleOrder', 'damaged')
  const backups = perUser<string[]>('backupSaleOrder')
  expect(backups.get(1)).toBeUndefined()
  backups.set(1, ['a'])
  backups.set('2', ['b'])
  backups.remove(1)
  expect([backups.get(1), backups.get(2)]).toEqual([undefined, ['b']])
})

test('kept replies go, everything else stays', () => {
  Object.assign(localStorage, { 'request_url_cache_http://shop/a.ac': '1', request_url_cache_b: '2', lineEnName: 'c' })
  deleteAllRequestCache()
  expect(Object.keys(localStorage)).toEqual(['lineEnName'])
})

test('a draft that finds no room takes that of kept replies', () => {
  layer.set('request_url_cache_/colors', ['red'])
  const setItem = localStorage.setItem.bind(localStorage)
  vi.spyOn(localStorage, 'setItem').mockImplementation((key, text) => {
    if (localStorage.length) throw new DOMException('full', 'QuotaExceededError')
    setItem(key, text)
  })
  expect(() => layer.set('request_url_cache_/sizes', ['M'])).toThrow('full')
  expect(layer.get('request_url_cache_/colors')).toEqual(['red'])
  perUser('purchaseDraftOrder').set(1, 'draft')
  expect({ ...localStorage }).toEqual({ purchaseDraftOrder: '{"1":"draft"}' })
})

test('credentials live in the credential store of the platform; without one there are none', async () => {
  await StorageService.setPassword('DIGEST')
  await expect(StorageService.getPassword()).resolves.toBe('')

  const kept = new Map<string, string>()
  vi.stubGlobal('secureStore', {
    get: async (key: string) => kept.get(key),
    set: async (key: string, value: string) => kept.set(key, value),
    remove: async (key: string) => kept.delete(key)
  })
  await StorageService.setPassword('DIGEST')
  await expect(StorageService.getPassword()).resolves.toBe('DIGEST')
  await StorageService.setPassword('')
  expect([kept.size, localStorage.length]).toEqual([0, 0])

  // A credential store that can be read, but not written any more: what it holds was another user's.
  await StorageService.setPassword('OWNER')
  const broken = {
    ...(window as never as { secureStore: object }).secureStore,
    remove: () => Promise.reject(new Error())
  }
  vi.stubGlobal('secureStore', broken)
  await StorageService.setPassword('')
  expect(kept.get('password')).toBe('OWNER')
  await expect(StorageService.getPassword()).resolves.toBe('')
  await StorageService.setPassword('CASHIER')
  await expect(StorageService.getPassword()).resolves.toBe('CASHIER')

  vi.stubGlobal('secureStore', { get: () => Promise.reject(new Error('locked')) })
  await expect(StorageService.getPassword()).resolves.toBe('')

  vi.useFakeTimers()
  vi.stubGlobal('secureStore', { get: () => new Promise(() => {}) })
  const unanswered = StorageService.getPassword()
  await vi.advanceTimersByTimeAsync(5000)
  vi.useRealTimers()
  await expect(unanswered).resolves.toBe('')
})
