import { flushPromises, mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { reactive } from 'vue'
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
