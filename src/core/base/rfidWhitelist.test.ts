import axios from 'axios'
import { beforeEach, expect, test } from 'vitest'
import { isRfidWhitelisted, refreshRfidWhitelist } from './rfidWhitelist'
import { ServerConfig } from './serverConfig'

let addresses: string[]
let answer: () => unknown
axios.defaults.adapter = async (config) => {
  if (config.url!.includes('/logstores/')) return { data: '', status: 200, statusText: '', headers: {}, config }
  addresses.push(config.url!)
  return { data: answer(), status: 200, statusText: '', headers: {}, config }
}

beforeEach(() => {
  addresses = []
  window.isPC = true
  ServerConfig.rfidWhitelistUrl.prod = 'http://files/list.json?v=1'
})

test('companies on the list have RFID, on PCs only', async () => {
  answer = () => ({ prodEnvList: ' 1001 ,, 1002 ' })
  await expect(refreshRfidWhitelist()).resolves.toMatchObject({ ok: true, record: { devEnvList: '' } })
  expect(addresses).toEqual([expect.stringMatching(/^http:\/\/files\/list\.json\?v=1&t=\d+$/)])
  expect([1001, '1002', 100, '', undefined].map(isRfidWhitelisted)).toEqual([true, true, false, false, false])

  window.isPC = false
  await expect(refreshRfidWhitelist()).resolves.toMatchObject({ ok: false, errKind: 'not_pc' })
  expect([addresses.length, isRfidWhitelisted(1001)]).toEqual([1, false])
})

test('a failed refresh leaves the last good copy; a list without the field empties it', async () => {
  answer = () => ({ prodEnvList: '1001' })
  await refreshRfidWhitelist()
  for (const bad of ['<html>', null, {}]) {
    answer = () => bad
    await expect(refreshRfidWhitelist()).resolves.toMatchObject({
      errKind: 'request_failed',
      message: '响应缺少 devEnvList/prodEnvList 字段'
    })
  }
  answer = () => {
    throw new Error('timeout')
  }
  await expect(refreshRfidWhitelist()).resolves.toMatchObject({ errKind: 'request_failed', message: 'timeout' })
  expect(isRfidWhitelisted(1001)).toBe(true)

  answer = () => ({ devEnvList: '1001' })
  await refreshRfidWhitelist()
  expect(isRfidWhitelisted(1001)).toBe(false)
})
