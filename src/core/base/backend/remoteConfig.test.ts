import { expect, test, vi } from 'vitest'
import { remoteJsonConfig } from './remoteConfig'
import { httpRequest } from './request'

vi.mock('./request', () => ({ httpRequest: vi.fn() }))

test.each([
  ['refuses', () => Promise.reject(new Error('no network'))],
  ['sends a page instead', async () => '<html>'],
  ['never answers', () => new Promise(() => {})]
])('a scanner that was known yesterday is known today, though the content host %s', async (_, fail) => {
  vi.useFakeTimers()
  const asked = vi.mocked(httpRequest)
  asked.mockResolvedValueOnce([{ name: 'SG20' }])
  await remoteJsonConfig('BLEDEVICESJSON')
  asked.mockImplementationOnce(fail as never)
  const list = remoteJsonConfig('BLEDEVICESJSON')
  await vi.advanceTimersByTimeAsync(5000)
  expect(await list).toEqual([{ name: 'SG20' }])
  vi.useRealTimers()
})
