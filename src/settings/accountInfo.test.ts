import { beforeEach, expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/base/backend/request'
import { appStore } from '@/core/store'
import { useAccountForm } from './useAccountForm'
import { useCompanyForm } from './useCompanyForm'
import { useIndustryForm } from './useIndustryForm'

vi.mock('@/core/base/backend/request', async (original) => ({ ...(await original<object>()), httpRequest: vi.fn() }))

/** Replies by the last part of the path. */
let backend: Record<string, unknown>
const sent = (name: string) =>
  vi.mocked(httpRequest).mock.calls.flatMap(([{ url, data }]) => (url.includes(`/${name}.`) ? [data as string] : []))

beforeEach(() => {
  backend = {}
  vi.mocked(httpRequest)
    .mockReset()
    .mockImplementation(async ({ url }) => (backend[/(\w+)\.ac/.exec(url)![1]!] ?? { statusCode: 0 }) as never)
  appStore.commit('user/SET_USER_LOGIN_INFO', {
    userVO: { id: 1, cid: 9 },
    accessResource: ['userManView', 'systemConfigEdit']
  })
})

test('an account is saved once it is there, whole, and under a name that nobody has', async () => {
  const { form, edit, lastLoginTime } = useAccountForm()
  edit()
  expect(await form.save()).toBe(false)

  backend.pubUserGet = {
    user: { id: 1, userName: 'lin', realName: '林', status: 1 },
    storeUser: { storeId: 2 },
    userRoles: [{ roleId: 3 }, {}, { roleId: 4 }]
  }
  backend.pubUserListJSONWithStore = {
    rows: [
      { realName: '林', lastLoginTime: 5 },
      { realName: '林', lastLoginTime: 6 },
      { realName: '林一', lastLoginTime: 7 }
    ]
  }
  edit()
  await vi.waitFor(() => expect(lastLoginTime.value).toBe(6))

  form.record!.userinfo.userName = 'wang'
  backend.userNameIsUnique = { isValid: false }
  backend.userUpdate = { statusCode: 1 }
  expect(await form.save()).toBe(false)
  expect(sent('userUpdate')).toEqual([])
  backend.userNameIsUnique = { isValid: true }
  expect(await form.save()).toBe(true)
  expect([...new URLSearchParams(sent('userUpdate')[0])]).toEqual([
    ['user', '{"id":1,"userName":"wang","realName":"林","status":1}'],
    ['storeUserJson', '{"storeId":2}'],
    ['roles[]', '3'],
    ['roles[]', '4']
  ])
  expect(sent('userNameIsUnique')).toHaveLength(2)
})

test('settings that another page has saved do not go back with the company', async () => {
  const company = (configValue: string) => ({
    statusCode: 1,
    object: { company: { comName: '青禾' }, companyConfigList: [{ configKey: 'fastPayment', configValue }] }
  })
  const { form, refresh, edit } = useCompanyForm(() => {})
  backend.getCompanyConfigJson = company('0')
  await refresh()
  backend.getCompanyConfigJson = company('1')
  edit()
  await vi.waitFor(() => expect(form.record).toBeDefined())
  await form.save()
  expect(new URLSearchParams(sent('saveCompanyConfig')[0]).get('companyConfig')).toContain('"configValue":"1"')
})

test('what is typed stands on the page until it is given up', async () => {
  const { form, shown, missing, refresh, edit } = useCompanyForm(() => {})
  expect(missing.value).toBe('loading')
  await refresh()
  expect(missing.value).toBe('failed')
  backend.getCompanyConfigJson = { statusCode: 1, object: { company: { comName: '青禾' }, companyConfigList: [] } }
  await refresh()
  expect(missing.value).toBeUndefined()

  const name = () => shown.value?.company.comName
  edit()
  await vi.waitFor(() => expect(form.record).toBeDefined())
  form.record!.company.comName = '青'
  expect(name()).toBe('青')
  form.visible = false
  expect(name()).toBe('青禾')
})

test.each([
  ['what the certificate says', { industryId: 2, industryAttributeId: 3 }, { name: '古着' }, 2, 3],
  ['the entry for its own words', { industryAttributeId: 3 }, { name: '古着' }, 17, 3],
  ['nothing', {}, undefined, undefined, undefined]
])(
  'the choice of an industry begins with %s',
  async (_, merchantVO, customizeIndustry, industryId, industryAttributeId) => {
    backend.getCertificateJSON = { statusCode: 1, object: { merchantVO } }
    backend.getIndustry = { statusCode: 1, object: { industry: [], industryAttribute: [], customizeIndustry } }
    const { form, loadCertificate, chooseIndustry } = useIndustryForm()
    await loadCertificate('青禾')
    chooseIndustry('青禾')
    await vi.waitFor(() => expect(form.record).toEqual({ companyName: '青禾', industryId, industryAttributeId }))
    backend.saveOrUpdateIndustryInfo = { statusCode: 1 }
    expect(await form.save()).toBe(Boolean(industryAttributeId))
  }
)
