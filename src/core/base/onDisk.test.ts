import { IDBFactory, IDBKeyRange } from 'fake-indexeddb'
import { expect, test, vi } from 'vitest'
test('a database that stops answering is waited for once', async () => {
  vi.stubGlobal('indexedDB', new IDBFactory())
  vi.stubGlobal('IDBKeyRange', IDBKeyRange)
  const { copyToDisk, isOnDisk, putBack } = await import('./onDisk')
  await putBack()
  const timed = async () => {
    copyToDisk('sent:1', '{}')
    const t = performance.now()
    await isOnDisk()
    return Math.round(performance.now() - t)
  }
  expect(await timed()).toBeLessThan(50)
  const { openPersistDb } = await import('./database')
  const db = (await openPersistDb())!
  const silent = { objectStore: () => ({ put: () => ({}) }) }
  vi.spyOn(db, 'transaction').mockReturnValue(silent as never)
  await new Promise((r) => setTimeout(r, 50))
  const after = [await timed(), await timed(), await timed()]
  expect(after[0]).toBeGreaterThan(400)
  expect(after[1]).toBeLessThan(50)
})
