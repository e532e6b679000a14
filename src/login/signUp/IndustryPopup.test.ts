import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import * as messages from '@/core/base/messages'
import IndustryPopup from './IndustryPopup.vue'

vi.mock('@/core/base/backend/remoteConfig', () => ({ remoteJsonConfig: async () => ({}) }))

const industryList = [
  { id: 7, name: '服装鞋帽' },
  { id: 8, name: '其他' }
]
const choice = { industryAttributeId: 2, industryId: 7, industry: '服装鞋帽' }

test.each<[password: string, industries: string[], own: string, refusal: string, left: string, chosen?: object]>([
  ['', [], '', '请设置您新账号的密码', ''],
  ['Ab_1 5678', ['服装鞋帽'], '', '密码长度8-20位，请重新输入', ''],
  ['Abcd_12345678901234567', ['服装鞋帽'], '', '密码长度8-20位，请重新输入', ''],
  ['Abcd1234', ['服装鞋帽'], '', '请设置大小写字母+数字+特殊字符组合的密码', ''],
  ['Abcd_123', [], '', '请选择您的行业，以便我们提供更优质的服务', 'Abcd_123'],
  ['Abcd_123', ['其他'], '古', '其他行业名称长度不少于2位', 'Abcd_123'],
  ['Abcd_123', ['其他', '服装鞋帽'], '', '', 'Abcd_123', choice],
  ['Abcd_123', ['其他'], '古着', '', 'Abcd_123', { industryId: 8, industry: '其他', customizeIndustry: '古着' }]
])('password "%s", industry %j %s: %s', async (password, industries, own, refusal, left, chosen) => {
  const said = vi.spyOn(messages, 'showText').mockImplementation(() => {})
  const popup = mount(IndustryPopup, { props: { visible: true, industryList }, attachTo: document.body })
  const field = popup.find('input')
  await field.setValue(password)
  const button = (name: string) => popup.findAll('button').find((one) => one.text() === name)!
  for (const name of industries) await button(name).trigger('click')
  if (own) await popup.findAll('input')[1]!.setValue(own)
  await button('完成注册').trigger('click')

  expect(said.mock.calls).toEqual(refusal ? [[refusal]] : [])
  expect(field.element.value).toBe(left)
  expect(document.activeElement === field.element).toBe(!left)
  expect(popup.emitted('handleRegister')).toEqual(chosen && [[{ password, ...choice, ...chosen }]])
  popup.unmount()
})
