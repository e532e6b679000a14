import { expect, test, vi } from 'vitest'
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
