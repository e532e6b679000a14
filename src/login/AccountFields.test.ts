import { flushPromises, mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { reactive } from 'vue'
import { emit } from '@/core/base/events'
import { showAlert } from '@/core/base/messages'
import AccountFields from './AccountFields.vue'

test('Enter signs nobody in while a message lies over the form', async () => {
  const form = reactive({ userName: '13800000002', password: 'saved' })
  const fields = mount(AccountFields, { props: { form } })
  const pressEnter = () => fields.get('form').trigger('keydown', { key: 'Enter' })
  showAlert('登录已失效')
  await flushPromises()
  await pressEnter()
  expect(fields.emitted('on-submit')).toBeUndefined()

  document.querySelector<HTMLElement>('.van-dialog__confirm')!.click()
  await flushPromises()
  await pressEnter()
  expect(fields.emitted('on-submit')).toHaveLength(1)
})

test.each([
  ['the last cashier’s account', '', '13800000001'],
  ['none that was typed', '13800000003', '13800000003']
])('a saved login that is picked below the password replaces %s', async (_, typed, signsIn) => {
  const form = reactive({ userName: '13800000002', password: '' })
  const [account, password] = mount(AccountFields, { props: { form } }).findAll('input')
  if (typed) await account!.setValue(typed)
  await password!.trigger('click')
  // The browser leaves an account that is there.
  if (!account!.element.value) await account!.setValue('13800000001')
  await password!.setValue('saved')
  expect(form).toEqual({ userName: signsIn, password: 'saved' })
  expect(account!.element.value).toBe(signsIn)
})

test.each(['input', 'focusout'])('the last one’s account is back after %s', async (event) => {
  const form = reactive({ userName: '13800000002', password: '' })
  const [account, password] = mount(AccountFields, { props: { form } }).findAll('input')
  await password!.trigger('click')
  expect(account!.element.value).toBe('')
  await password!.trigger(event)
  expect(account!.element.value).toBe('13800000002')
})

test('whoever was refused types the next password at once; whoever gets in, or gets no answer, keeps theirs', async () => {
  const form = reactive({ userName: '13800000002', password: 'wrong' })
  const fields = mount(AccountFields, { props: { form, loading: true }, attachTo: document.body })
  await flushPromises()
  const password = fields.findAll('input')[1]!.element
  const focusAfter = async (left: string) => {
    password.blur()
    await fields.setProps({ loading: true })
    form.password = left
    await fields.setProps({ loading: false })
    return document.activeElement === password
  }
  expect(await focusAfter('')).toBe(true)
  expect(await focusAfter('kept')).toBe(false)

  emit('sessionLost')
  expect(document.activeElement).toBe(password)
  fields.unmount()
})
