import axios from 'axios'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { passwordDigest } from '@/core/base/backend/digest'
import { REMOTE_JSON } from '@/core/base/constants'
import { startSandbox } from './server.ts'

let sandbox: Awaited<ReturnType<typeof startSandbox>>
beforeAll(async () => {
  sandbox = await startSandbox({ middleware: (_, response) => response.end('<head></head>') })
})
afterAll(() => sandbox.close())

/** A browser profile: it keeps its cookies. */
function browser() {
  const jar = new Map<string, string>()
  const client = axios.create({ baseURL: sandbox.url, adapter: 'http', validateStatus: null })
  return async (path: string, body?: object) => {
    const Cookie = [...jar].map((pair) => pair.join('=')).join('; ')
    const reply = await client.request({ url: path, method: body ? 'post' : 'get', data: body, headers: { Cookie } })
    for (const cookie of reply.headers['set-cookie'] ?? []) {
      const [name = '', value = ''] = cookie.split(';')[0]!.split('=')
      jar.set(name, value)
    }
    return reply
  }
}

test('signing in with the code by SMS, in a shop of one’s own', async () => {
  const ask = browser()
  const whoAmI = () => ask('/is/admin/pubuser/getUserInfo.ac')
  expect((await ask('/?device=tablet')).data).toContain('<head><script src="/sandbox/device.js">')
  expect(await whoAmI()).toMatchObject({ status: 403, data: { statusCode: 1403, content: '登录已失效，请重新登录' } })

  const password = passwordDigest('Shop1234')
  const login = '/is/admin/login.ac?auto=true'
  expect((await ask(login, { userName: '13800000003', password: 'Shop1234' })).data.statusCode).toBe(0)
  expect((await ask(login, { userName: '13800000003', password })).data).toMatchObject({
    statusCode: 1800,
    object: { encryptVerifiedPhone: '138****0003' }
  })
  expect((await whoAmI()).status).toBe(403)
  expect((await ask('/is/admin/loginSecondVerify.ac', { smsCode: '000000' })).data.statusCode).toBe(0)
  expect((await ask('/is/admin/loginSecondVerify.ac', { smsCode: '246810' })).data.statusCode).toBe(1)
  expect((await whoAmI()).data.object.userVO.realName).toBe('王磊')

  await ask('/is/admin/system/companyConfig/saveCompanyConfigList.ac', [{ configKey: 'fastPayment', configValue: 0 }])
  expect(sandbox.shops.size).toBe(1)
  const other = browser()
  await other(login, { userName: '13800000001', password })
  await other('/is/admin/system/companyConfig/saveCompanyConfigList.ac', [{ configKey: 'fastPayment', configValue: 0 }])
  const [[mine] = [], [theirs] = []] = [...sandbox.shops.values()]
  // The stock keeper has no right to change it; the owner next door has, but only there.
  expect([mine?.settings.fastPayment, theirs?.settings.fastPayment]).toEqual(['1', '0'])

  await ask('/is/admin/loginOutJSON.ac')
  expect((await whoAmI()).status).toBe(403)
})

test('a shop may be grown before the app is opened', async () => {
  const ask = browser()
  await ask('/sandbox/grow?goods=100')
  expect((await ask('/sandbox/grow')).data.goods).toBe(100)
})

test('who keeps no cookies leaves no shop behind', async () => {
  const before = sandbox.shops.size
  const { status } = await browser()('/is/admin/pubuser/getUserInfo.ac')
  expect([status, sandbox.shops.size]).toEqual([403, before])
})

test('a reply that is lost breaks the connection, once', async () => {
  const ask = browser()
  await ask('/')
  const lost = { path: 'getUserInfo', lost: 'before' }
  await ask('/sandbox/desk/trouble', lost)
  await expect(ask('/is/admin/pubuser/getUserInfo.ac')).rejects.toThrow('aborted')
  expect((await ask('/is/admin/pubuser/getUserInfo.ac')).status).toBe(403)
})

test('every remote file that the app knows is there', async () => {
  const ask = browser()
  for (const { PROD_URL } of Object.values(REMOTE_JSON)) expect((await ask(`${PROD_URL}?1`)).status, PROD_URL).toBe(200)
})
