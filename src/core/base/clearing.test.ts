import { expect, test, vi } from 'vitest'
import { deleteAllCookies, deleteAllRequestCache } from './clearing'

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

test('kept replies go, everything else stays', () => {
  Object.assign(localStorage, { 'request_url_cache_http://shop/a.ac': '1', request_url_cache_b: '2', lineEnName: 'c' })
  deleteAllRequestCache()
  expect(Object.keys(localStorage)).toEqual(['lineEnName'])
})
