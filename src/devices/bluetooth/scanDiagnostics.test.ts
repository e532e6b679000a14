import { expect, test, vi } from 'vitest'
import { createScanDiagnostics } from './scanDiagnostics'

test('the console stays readable, and the summary has it all', () => {
  const write = vi.spyOn(console, 'info').mockImplementation(() => {})
  const diagnostics = createScanDiagnostics(1)
  for (let times = 0; times < 20; times++) diagnostics.onRawDevice({ address: 'A' })
  expect(write).toHaveBeenCalledOnce()
  for (let gun = 0; gun < 20; gun++) diagnostics.onRawDevice({ id: `${gun}` })
  expect(write).toHaveBeenCalledTimes(14)
  diagnostics.summary()
  expect(write.mock.lastCall![2]).toMatchObject({
    nativeCallbacks: 40,
    uniquePeripherals: 21,
    repeatCallbacksFromSamePeripheral: 19
  })
})
