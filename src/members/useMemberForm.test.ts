import { expect, test, vi } from 'vitest'
import type { MemberSavePayload } from '@/api/members'
import type { RequestDescription } from '@/core/base/backend/request'
import { confirmed, showAlert } from '@/core/base/messages'
import { signedIn } from '../../sandbox/backend.ts'
import { useMemberDetail } from './detail/useMemberDetail'
import { loadMember } from './loadMember'
import { useMemberForm } from './useMemberForm'

let backend: ReturnType<typeof signedIn>
vi.mock('@/core/base/backend/request', async (original) => ({
  ...(await original<object>()),
  httpRequest: (request: RequestDescription) => backend.ask(request)
}))
vi.mock('@/core/base/messages', async (original) => ({
  ...(await original<object>()),
  showAlert: vi.fn(),
  confirmed: vi.fn()
}))

test('what a member has won while the form was open stays with them', async () => {
  backend = signedIn()
  const member = backend.shop.members.find(({ clientLevelId, points }) => clientLevelId && points)!
  const form = useMemberForm(() => {})
  await form.open(await loadMember(member.id), {})
  const points = member.points + 500
  const { id: clientLevelId } = backend.shop.memberLevels.find(({ id }) => id !== member.clientLevelId)!
  Object.assign(member, { points, clientLevelId, address: '人民路 8 号' })

  expect(form.isUnchanged()).toBe(true)
  form.record.value!.remark = '喜欢亚麻'
  expect(form.isUnchanged()).toBe(false)
  expect(await form.saveClientInfo()).toMatchObject({ statusCode: 1 })
  expect(member).toMatchObject({ remark: '喜欢亚麻', points, clientLevelId, address: '人民路 8 号' })

  // What was changed by hand holds.
  await form.open(await loadMember(member.id), {})
  Object.assign(form.record.value!, { clientScore: '7', remark: '' })
  member.points += 100
  await form.saveClientInfo()
  expect(member).toMatchObject({ remark: '', points: 7 })

  // Without its record nothing is sent.
  form.record.value!.remark = '新'
  backend.makeTrouble({ path: 'clientGet', refusal: 'rights' })
  expect(await form.saveClientInfo()).toBeUndefined()
  expect(member.remark).toBe('')
})

test('a new member gets the first level, also where it was refused at first; without one only if the cashier agrees', async () => {
  backend = signedIn()
  const asked = vi.mocked(confirmed).mockResolvedValue(false)
  const first = backend.shop.memberLevels.find(({ isDefault }) => isDefault)!.id
  const add = async (clientName: string, refusals: number) => {
    localStorage.clear()
    backend.makeTrouble({ path: 'allClientLevel', refusal: 'deleted', times: refusals })
    const form = useMemberForm(() => {})
    await form.open()
    Object.assign(form.record.value!, { clientName, cellphone: '' })
    await form.saveClientInfo()
    return backend.shop.members.find((member) => member.clientName === clientName)
  }
  // With nothing kept, each try asks twice.
  expect(await add('周小满', 2)).toMatchObject({ clientLevelId: first })
  expect(asked).not.toHaveBeenCalled()
  expect(await add('周小雪', 4)).toBeUndefined()
  expect(asked.mock.lastCall![0].message).toContain('新会员将没有等级')
})

test('who has a level keeps it, though nobody knows what levels there are', async () => {
  backend = signedIn()
  localStorage.clear()
  const member = backend.shop.members.find(({ clientLevelId }) => clientLevelId)!
  const { clientLevelId } = member
  const sent: object[] = []
  const { ask } = backend
  backend.ask = (request) => {
    if (request.url.includes('newClientBaseInfoEdit')) sent.push((request.data as MemberSavePayload).clientVO)
    return ask(request)
  }
  const form = useMemberForm(() => {})
  for (const path of ['allClientLevel', 'getClientLevelBaseConfigInfo']) {
    backend.makeTrouble({ path, refusal: 'deleted', times: 2 })
    await form.open(await loadMember(member.id), {})
    form.record.value!.remark = path
    await form.saveClientInfo()
    expect(sent.pop()).toMatchObject({ clientLevelId, remark: path })
  }
})

test('whoever shares a name or a phone number can be edited; asked is only about one that is typed', async () => {
  backend = signedIn()
  const [one, other, third] = backend.shop.members
  Object.assign(other!, { clientName: one!.clientName, cellphone: one!.cellphone })
  const form = useMemberForm(() => {})
  await form.open(await loadMember(other!.id), {})
  form.record.value!.remark = '喜欢亚麻'
  expect(await form.saveClientInfo()).toMatchObject({ statusCode: 1 })
  expect(other!.remark).toBe('喜欢亚麻')
  form.record.value!.clientName = third!.clientName
  expect(await form.saveClientInfo()).toBeUndefined()
  expect(other!.clientName).toBe(one!.clientName)
})

test('a name that somebody else has can be saved as soon as the company allows it, without a new start', async () => {
  backend = signedIn()
  const { clientName } = backend.shop.members[0]!
  const form = useMemberForm(() => {})
  await form.open()
  Object.assign(form.record.value!, { clientName, cellphone: '13700001111' })
  vi.mocked(confirmed).mockResolvedValue(true)
  expect(await form.saveClientInfo()).toBeUndefined()
  backend.shop.settings.clientRepeatableName = '1'
  expect(await form.saveClientInfo()).toMatchObject({ statusCode: 1 })
})

test('a new member whose answer was lost may exist: nothing is sent again unasked', async () => {
  backend = signedIn()
  const { members } = backend.shop
  const before = members.length
  const form = useMemberForm(() => {})
  await form.open()
  form.record.value!.clientName = '钱多多'
  backend.makeTrouble({ path: 'newClientBaseInfoAdd', lost: 'after' })
  await expect(form.saveClientInfo()).rejects.toThrow()
  expect(showAlert).toHaveBeenLastCalledWith(expect.stringContaining('会员可能已经新增'))

  form.record.value!.clientName = '钱多'
  vi.mocked(confirmed).mockResolvedValueOnce(false).mockResolvedValueOnce(true)
  expect(await form.saveClientInfo()).toBeUndefined()
  expect(confirmed).toHaveBeenLastCalledWith(expect.objectContaining({ message: expect.stringContaining('钱多多') }))
  expect(members).toHaveLength(before + 1)
  expect(await form.saveClientInfo()).toMatchObject({ statusCode: 1 })
  expect(members).toHaveLength(before + 2)
})

test('what marketing knew of a member some time ago isn’t saved over what it knows now', async () => {
  backend = signedIn()
  const asked = vi.mocked(confirmed).mockResolvedValue(false)
  const detail = useMemberDetail(backend.shop.members[0]!.id)
  await detail.loadTarget()
  expect(await detail.mayEdit()).toBe(true)
  asked.mockClear()
  backend.makeTrouble({ path: 'targetInfo', refusal: 'deleted', times: 2 })
  await detail.loadTarget()
  expect(await detail.mayEdit()).toBe(false)
  expect(asked).toHaveBeenCalledOnce()
})

test('what 保存 refuses as empty is marked, and no field that a member was saved without', async () => {
  backend = signedIn()
  const form = useMemberForm(() => {})
  const missing = () => (['clientName', 'cellphone'] as const).filter(form.isMissing)
  await form.open()
  expect(missing()).toEqual([])
  await form.saveClientInfo()
  expect(missing()).toEqual(['clientName', 'cellphone'])

  const member = backend.shop.members[0]!
  await form.open({ ...(await loadMember(member.id)), cellphone: '' }, {})
  form.record.value!.clientName = ''
  await form.saveClientInfo()
  expect(missing()).toEqual(['clientName'])
})
