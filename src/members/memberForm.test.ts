import { expect, test } from 'vitest'
import { memberFault, memberPayload, memberToEdit, repetition, type MemberForm } from './memberForm'

const form = (more: Partial<MemberForm> = {}): MemberForm => ({ clientName: '王芳', birthdayValue: '', ...more })

test.each([
  [{ clientName: '' }, false, '姓名不能为空'],
  [{ clientName: '名'.repeat(31) }, false, '姓名不能超过30个字符'],
  [{ clientName: '名'.repeat(30) }, false, undefined],
  [{ cellphone: '12800000001' }, false, '手机号码格式不正确'],
  [{ cellphone: '138****0001' }, false, '手机号错误'],
  [{ cellphone: '' }, true, '客户手机号不允许为空'],
  [{ cellphone: '' }, false, undefined],
  [{ birthdayValue: '3月5日' }, false, '生日请填写年月日，如1990-03-05，且在最近100年内']
])('new: %o, phone needed: %s', (more, needsPhone, fault) => {
  expect(memberFault(form(more), needsPhone)).toBe(fault)
})

test.each([
  [{}, undefined],
  [{ remark: '喜欢亚麻' }, undefined],
  [{ clientName: '' }, '姓名不能为空'],
  [{ cellphone: '139****000' }, '手机号错误'],
  [{ cellphone: '' }, '客户手机号不允许为空'],
  [{ clientScore: '' }, '当前积分不能为空'],
  [{ clientScore: '0' }, undefined]
])('saved, then changed: %o', (changes, fault) => {
  const held = form({
    clientName: '名'.repeat(31),
    cellphone: '139****0001',
    clientScore: 120,
    birthdayValue: '1900-01-01'
  })
  expect(memberFault({ ...held, ...changes }, true, held)).toBe(fault)
})

const SETTINGS = '当前限制创建相同名称的客户'
test.each([
  // name taken, names may repeat, phone, phone taken
  [true, false, '13900000001', false, SETTINGS],
  [true, false, '', false, SETTINGS],
  [true, true, '', false, '请填写手机号以便区分'],
  [true, true, '139****0001', false, '是否保存？'],
  [true, true, '13900000001', true, '存在重复手机号客户'],
  [true, true, '13900000001', false, '是否保存？'],
  [false, false, '13900000001', true, '存在重复手机号客户'],
  [false, false, '13900000001', false, undefined]
])('name taken %s, may repeat %s, phone %s taken %s', (nameTaken, mayRepeatNames, cellphone, phoneTaken, words) => {
  const found = repetition(form({ cellphone }), { nameTaken, phoneTaken, mayRepeatNames })
  expect(found === undefined).toBe(words === undefined)
  if (found && words) expect(Object.values(found).join()).toContain(words)
  expect(Boolean(found && 'question' in found)).toBe(words === '是否保存？')
})

test('a new member is sent with a marketing record, without a level where levels give no discount', () => {
  const filled = form({ gender: 2, birthdayValue: '1990-03-05', clientLevelId: 3, discount: '85', clientScore: '' })
  const { clientVO, targetInfoDTO, clientTagRelationVOList } = memberPayload(filled, { hasLevel: false })
  const birthday = new Date(1990, 2, 5).toISOString()
  expect(clientVO).toEqual({ clientName: '王芳', gender: 2, birthday, discount: 85 })
  expect(targetInfoDTO).toEqual({
    birthday,
    cellphone: null,
    clientItem: null,
    clientName: '王芳',
    sys: 'is',
    clientId: null,
    smCall: '王芳女士'
  })
  expect(clientTagRelationVOList).toEqual([])
  expect(memberPayload(form(), { hasLevel: true }).clientVO).not.toHaveProperty('birthday')
})

test('an edited member goes back with all that the form doesn’t show', () => {
  const held = {
    id: 7,
    clientName: '王芳',
    score: 120,
    headImg: 'a.png',
    clientLevelId: 3,
    discount: 0,
    birthday: null
  }
  const { clientVO, targetInfoDTO, ...rest } = memberPayload(memberToEdit(held), {
    hasLevel: true,
    targetInfo: { sys: 'is', clientId: 7 }
  })
  // Nobody gets everything for nothing.
  expect(clientVO).toMatchObject({ ...held, birthday: '', discount: 100, clientScore: 120 })
  expect(targetInfoDTO).toMatchObject({ sys: 'is', clientId: 7, smCall: '王芳', birthday: '', clientItem: '' })
  expect(rest).toEqual({})
})
