import { expect, test, vi } from 'vitest'
import { deleteAllCookies } from './clearing'

test('cookies go, in the desktop shell also those that the page does not see', () => {
  const clearCookies = vi.fn()
  vi.stubGlobal('clearCookies', clearCookies)
  document.cookie = 'a=1; path=/'
  document.cookie = 'b=2; path=/'
  deleteAllCookies()
  expect([document.cookie, clearCookies.mock.calls.length]).toEqual(['', 0])
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('ShopTillShell')
  deleteAllCookies()
  expect(clearCookies).toHaveBeenCalledOnce()
})
