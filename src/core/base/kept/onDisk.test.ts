import { IDBFactory, IDBKeyRange } from 'fake-indexeddb'
import { beforeEach, expect, test, vi } from 'vitest'

beforeEach(() => {
  vi.useRealTimers()
  vi.stubGlobal('indexedDB', new IDBFactory())
  vi.stubGlobal('IDBKeyRange', IDBKeyRange)
})

/** The app starts, with as much in local storage as the browser had taken to disk when it was killed. */
async function start(onDisk: Record<string, string> = { ...localStorage }) {
  vi.resetModules()
  localStorage.clear()
  Object.assign(localStorage, onDisk)
  const { allOnDisk, putBack } = await import('./onDisk')
  const { writeStored, writeText } = await import('./storage')
  const { openPersistDb } = await import('./database')
  return { allOnDisk, putBack: (keep = writeText) => putBack(keep), writeStored, db: await openPersistDb() }
}
const held = () => {
  const { diskStamp: _stamp, ...all } = { ...localStorage }
  return all
}

test('after a kill all is as it was last, also if it is killed again', async () => {
  const { putBack, writeStored, allOnDisk } = await start()
  await putBack()
  writeStored('sent:1', 1)
  writeStored('backupSaleOrder', 1)
  writeStored('isDeleteTips', 1)
  const early = { ...localStorage }
  writeStored('backupSaleOrder', 2)
  writeStored('sent:1', undefined)
  writeStored('sent:2', 2)
  writeStored('isDeleteTips', undefined)
  await allOnDisk()
  const now = { 'sent:2': '2', backupSaleOrder: '2' }

  await (await start()).putBack()
  expect(held()).toEqual(now)
  // Weeks later, and with a clock that is wrong: only what the database has is put back.
  for (const day of ['2027-03-01', '2020-01-01', '2027-03-01']) {
    vi.setSystemTime(day)
    await (await start(early)).putBack()
    expect(held()).toEqual({ ...now, isDeleteTips: '1' })
  }
  // What was removed is known for a day.
  vi.setSystemTime('2027-03-03')
  const { putBack: tidyUp, db } = await start()
  await tidyUp()
  await vi.waitFor(async () => {
    const keys = db!.transaction('kv').objectStore('kv').getAllKeys()
    await new Promise((resolve) => (keys.onsuccess = resolve))
    expect(keys.result).toHaveLength(2)
  })
})

test('what the database answers too late is not put back over new work', async () => {
  const before = await start({})
  await before.putBack()
  before.writeStored('backupSaleOrder', 1)
  await before.allOnDisk()

  const late = await start({})
  vi.useFakeTimers()
  vi.spyOn(late.db!, 'transaction').mockReturnValueOnce({ objectStore: () => ({ getAll: () => ({}) }) } as never)
  const started = late.putBack()
  await vi.advanceTimersByTimeAsync(3000)
  await started
  vi.useRealTimers()
  late.writeStored('purchaseDraftOrder', 2)
  await late.allOnDisk()
  await (await start()).putBack()
  expect(held()).toEqual({ purchaseDraftOrder: '2' })
})

test('what it answers late is put back, a payment also where somebody has begun the next sale meanwhile', async () => {
  const { db, putBack, writeStored } = await start({})
  vi.useFakeTimers()
  const result = [
    { key: 'backupSaleOrder', stamp: 1, text: '1' },
    { key: 'purchaseDraftOrder', stamp: 2, text: '2' },
    { key: 'sent:1', stamp: 3, text: '3' }
  ]
  const request = { result, onsuccess: () => {} }
  vi.spyOn(db!, 'transaction').mockReturnValueOnce({ objectStore: () => ({ getAll: () => request }) } as never)
  const started = putBack()
  await vi.advanceTimersByTimeAsync(3000)
  await started
  expect(held()).toEqual({})
  writeStored('backupSaleOrder', 'next')
  request.onsuccess()
  await vi.advanceTimersByTimeAsync(0)
  expect(held()).toEqual({ backupSaleOrder: '"next"', purchaseDraftOrder: '2', 'sent:1': '3' })
})

test('what a database has that opens late is put back, too', async () => {
  const before = await start()
  await before.putBack()
  before.writeStored('backupSaleOrder', 1)
  await before.allOnDisk()

  vi.resetModules()
  localStorage.clear()
  const { putBack } = await import('./onDisk')
  const open = indexedDB.open.bind(indexedDB)
  const request = {} as IDBOpenDBRequest
  vi.spyOn(indexedDB, 'open').mockReturnValueOnce(request)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const started = putBack((key, text) => void (localStorage[key] = text))
  await vi.advanceTimersByTimeAsync(3000)
  await started
  vi.useRealTimers()
  const opening = open('retailPersistFallback', 1)
  opening.onsuccess = () => request.onsuccess!.call(Object.assign(request, { result: opening.result }), {} as Event)
  await vi.waitFor(() => expect(held()).toEqual({ backupSaleOrder: '1' }))
})

test('removals make room, and what does not fit stops nothing', async () => {
  const { putBack, writeStored, allOnDisk } = await start()
  await putBack()
  writeStored('backupSaleOrder', 1)
  const early = { ...localStorage }
  writeStored('purchaseDraftOrder', 'huge')
  writeStored('transferDraftOrder', 2)
  writeStored('backupSaleOrder', undefined)
  await allOnDisk()

  await (
    await start(early)
  ).putBack((key, text) => {
    if (text.includes('huge') || localStorage.backupSaleOrder) throw new Error('full')
    localStorage.setItem(key, text)
  })
  expect(held()).toEqual({ transferDraftOrder: '2' })
})

test('a request waits for its note, but only once for a database that is silent', async () => {
  const { db, putBack, writeStored, allOnDisk } = await start()
  await putBack()
  const isWaited = async () => {
    writeStored('sent:1', {})
    return Promise.race([allOnDisk().then(() => false), new Promise((resolve) => setTimeout(resolve, 300, true))])
  }
  expect(await isWaited()).toBe(false)
  const silent = { objectStore: () => ({ put: () => ({}) }) } as unknown as IDBTransaction
  const transaction = vi.spyOn(db!, 'transaction').mockReturnValue(silent)
  await new Promise((resolve) => setTimeout(resolve))
  expect([await isWaited(), await isWaited()]).toEqual([true, true])
  await new Promise((resolve) => setTimeout(resolve, 300))
  expect(await isWaited()).toBe(false)
  transaction.mockRestore()
  silent.oncomplete?.({} as Event)
})

test('where the browser has closed its database, the note is on disk before its request all the same', async () => {
  const { db, putBack, writeStored, allOnDisk } = await start({})
  await putBack()
  db!.close()
  db!.onclose!(new Event('close'))
  writeStored('sent:1', 1)
  await allOnDisk()
  await (await start({})).putBack()
  expect(held()).toEqual({ 'sent:1': '1' })
})
