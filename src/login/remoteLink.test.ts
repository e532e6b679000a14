import { expect, test, vi } from 'vitest'
import { openRemoteLink } from './remoteLink'

test.each([
  ['https://shop.example/a?b=1', 'https://shop.example/a?b=1'],
  ['/help.html', `${location.origin}/help.html`],
  ['javascript:alert(1)', undefined],
  ['file:///etc/hosts', undefined],
  ['', undefined]
])('%s opens %s', (address, opened) => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  openRemoteLink(address)
  expect(open.mock.calls[0]?.[0]).toBe(opened)
})
