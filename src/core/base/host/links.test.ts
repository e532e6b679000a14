import { beforeEach, expect, test, vi } from 'vitest'
import { ServerConfig } from '../serverConfig'
import { openLink } from './links'

const ADDRESS = 'https://item.taobao.com/1'
const open = vi.fn()
const start = vi.fn()
const set = vi.fn(() => ({ start }))

const onDevice = (platformId: string) => {
  vi.stubGlobal('cordova', { platformId, InAppBrowser: { open } })
  vi.stubGlobal('startApp', { set })
}
beforeEach(() => {
  for (const mock of [open, start, set]) mock.mockClear()
  ServerConfig.commonConfig = {
    startAppRule: [{ containsString: 'taobao.com', appType: 'taobao', component: 'taobao://', uri: 'app://shop' }]
  }
})

test.each([
  ['https://shop.example/a?b=1', 'https://shop.example/a?b=1'],
  ['/help.html', `${location.origin}/help.html`],
  ['javascript:alert(1)', undefined],
  ['file:///etc/hosts', undefined],
  ['taobao://item', undefined],
  ['', undefined]
])('%s opens %s', (address, opened) => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  openLink(address)
  openLink(address, true)
  expect(open.mock.calls.map(([page]) => page)).toEqual(opened ? [opened, opened] : [])
})

test('inside the app, in the dress of the platform', () => {
  onDevice('ios')
  openLink('', true)
  openLink(ADDRESS, true, { toolbarcolor: '#000000', isdefaultgobackbutton: true })
  expect(open.mock.calls).toEqual([
    [ADDRESS, '_blank', expect.stringMatching(/^location=no,.*,toolbarcolor=#000000,isdefaultgobackbutton=yes$/)]
  ])
  onDevice('android')
  openLink(ADDRESS, true)
  expect(open).toHaveBeenLastCalledWith(ADDRESS, '_blank', expect.stringMatching(/^location=yes,/))
})

test('an address that belongs to another app opens there, or in the browser if that fails', () => {
  onDevice('ios')
  openLink(ADDRESS)
  expect(set).toHaveBeenLastCalledWith('taobao://item.taobao.com/1')
  expect(open).not.toHaveBeenCalled()
  start.mock.lastCall![1]()
  expect(open).toHaveBeenLastCalledWith(ADDRESS, '_system', undefined)

  onDevice('android')
  openLink(ADDRESS)
  expect(set).toHaveBeenLastCalledWith(
    expect.objectContaining({ component: 'taobao://', uri: 'app://shop' }),
    expect.anything()
  )
})

test.each(['ios', 'android', 'harmony'])('%s: without a rule the browser takes the address', (platformId) => {
  onDevice(platformId)
  openLink('https://help.example/1')
  ServerConfig.commonConfig = {}
  openLink(ADDRESS)
  expect(set).not.toHaveBeenCalled()
  expect(open.mock.calls.map(([address]) => address)).toEqual(['https://help.example/1', ADDRESS])
})
