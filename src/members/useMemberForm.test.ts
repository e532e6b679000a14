import { expect, test, vi } from 'vitest'
import * as messages from '@/core/base/messages'
import type { RequestDescription } from '@/core/base/request'
import { signedIn } from '../../sandbox/backend.ts'
import { loadMember } from './loadMember'
import { useMemberForm } from './useMemberForm'

let backend: ReturnType<typeof signedIn>
vi.mock('@/core/base/request', async (original) => ({
  ...(await original<object>()),
  httpRequest: (request: RequestDescription) => backend.ask(request)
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
  const asked = vi.spyOn(messages, 'confirmed').mockResolvedValue(false)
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
