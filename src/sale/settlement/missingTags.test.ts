import { expect, test, vi } from 'vitest'
import { cartLine } from '@/test/carts'
import { missingTagsAccepted } from './missingTags'

test.each([
  ['返回补扫', [cartLine({})], false],
  ['返回检查', [], true]
])('%s: the tags that are read next are those of the pieces that are there', async (_button, missing, isEmpty) => {
  const makeUp = vi.fn()
  const rfid = { missingCodes: () => missing, isRoundEmpty: () => isEmpty, makeUp }
  expect(await missingTagsAccepted({ confirmed: async () => false }, rfid)).toBe(false)
  expect(makeUp).toHaveBeenLastCalledWith(true)
  expect(await missingTagsAccepted({ confirmed: async () => true }, rfid)).toBe(true)
  expect(makeUp).toHaveBeenLastCalledWith(false)
})

test('a sale that ends while this is asked leaves nothing to the next one', async () => {
  let makesUp = false
  const rfid = {
    missingCodes: () => [cartLine({})],
    isRoundEmpty: () => false,
    makeUp: (is: boolean) => void (makesUp = is)
  }
  // What the till does as it is cleared.
  const confirmed = async () => (makesUp = false)
  expect([await missingTagsAccepted({ confirmed }, rfid), makesUp]).toEqual([false, false])
})
