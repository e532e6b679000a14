import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/base/backend/request'
import { appStore } from '@/core/store'
import { useReceiptForm } from './useReceiptForm'

vi.mock('@/core/base/backend/request', () => ({ httpRequest: vi.fn() }))

test('a choice of when to print that was refused is sent again with the next save', async () => {
  let refusesSetting = true
  const saved: unknown[] = []
  vi.mocked(httpRequest).mockImplementation(async ({ url, data }) => {
    if (url.includes('saveOrUpdateUserConfigNew')) {
      if (refusesSetting) return { statusCode: 0, content: '系统繁忙' }
      saved.push(JSON.parse((data as { configValue: string }).configValue))
    }
    return { statusCode: 1, object: {}, 'mobilePrintTemplate.21': [] } as never
  })
  appStore.commit('user/SET_USER_LOGIN_INFO', { userVO: { id: 1, cid: 9 } })
  appStore.commit('user/SET_USER_CONFIGS', [
    { configKey: 'retailCashierConfig', configValue: '{"showPrintPopup":"tip"}' }
  ])
  const { form, load } = useReceiptForm()
  await load()
  form.record!.cashierConfig.showPrintPopup = 'auto'
  await form.save()
  await flushPromises()
  refusesSetting = false
  await form.save()
  await flushPromises()
  expect(saved).toMatchObject([{ showPrintPopup: 'auto' }])
})
